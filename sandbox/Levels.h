// The levels of the campaign, and how far a player has come.
#pragma once
#include <vector>

#include "Entity/Game/CampaignData/Campaign.pb.h"
#include "sandbox/Possessions.h"

namespace sandbox {

inline constexpr unsigned kMainCampaign = 20001;
inline constexpr unsigned kFirstLevel = 21001, kSecondLevel = 21002;  // a new player is led through them

/// One level with all that there is of it.
struct LevelPlace {
    const qorv::pb::entity::game::campaign_data::Chapter::Information* chapterRow = nullptr;
    const qorv::pb::entity::game::campaign_data::Level::Information* row = nullptr;
    qorv::pb::entity::game::campaign_data::Chapter* chapter = nullptr;
    qorv::pb::entity::game::campaign_data::Level* level = nullptr;  // null while it is closed

    explicit operator bool() const { return row && level; }
};
LevelPlace findLevel(Player& player, const Tables& tables, unsigned levelClassId);

bool isWon(const Player& player, unsigned levelClassId);
/// A conditional level waits beside the next one.
std::vector<unsigned> levelsAfter(const Tables& tables, unsigned levelClassId);
/// True when it has opened a chapter, too.
bool openLevel(Player& player, const Tables& tables, unsigned levelClassId);

}  // namespace sandbox
