// The levels of the campaign, and how far a player has come.
#pragma once
#include <vector>

#include "Entity/Game/CampaignData/Campaign.pb.h"
#include "sandbox/Battles.h"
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

// --- What a level takes and brings, in any campaign

inline constexpr unsigned kAllStars = 3;  // a level has to have them to be swept

bool takeEnergy(Player& player, unsigned energy);
/// The first victory brings all that the level can, later ones take turns.
Gains gainsOf(const qorv::pb::entity::game::campaign_data::Level_Information& row, bool isFirst, unsigned turn);
Gains gainsOfSweeps(const Session& session, const qorv::pb::entity::game::campaign_data::Level_Information& row,
                    unsigned count);
/// Gives and tells them.
template <class Output>
void sweep(const Session& session, const qorv::pb::entity::game::campaign_data::Level_Information& row, unsigned count,
           Output& output) {
    qorv::pb::entity::game::battle_data::Result result;
    reward(session, gainsOfSweeps(session, row, count), result, *output.mutable_events());
    auto& told = *output.mutable_data();
    told.set_challenge_times(count);
    *told.mutable_lottery_items() = result.items();
    *told.mutable_hero_updates() = result.hero_experiences();
    told.set_player_exps(result.experiences());
    told.set_gain_coin(result.coin());
}

}  // namespace sandbox
