// Stages of the main campaign (called levels in the code), and the player's progress in them.
#pragma once
#include <vector>

#include "Entity/Game/CampaignData/Campaign.pb.h"
#include "sandbox/Battles.h"
#include "sandbox/Inventory.h"

namespace sandbox {

inline constexpr unsigned kMainCampaign = 20001;
inline constexpr unsigned kFirstLevel = 21001, kSecondLevel = 21002;  // the two tutorial stages

/// A stage of the main campaign: its rows in the tables, and the player's progress in it.
struct LevelRef {
    const qorv::pb::entity::game::campaign_data::Chapter::Information* chapterRow = nullptr;
    const qorv::pb::entity::game::campaign_data::Level::Information* row = nullptr;
    qorv::pb::entity::game::campaign_data::Chapter* chapter = nullptr;
    qorv::pb::entity::game::campaign_data::Level* level = nullptr;  // null while the stage is locked

    explicit operator bool() const { return row && level; }
};
LevelRef findLevel(Player& player, const Tables& tables, unsigned levelClassId);

bool isLevelWon(const Player& player, unsigned levelClassId);
/// Returns the stages that a victory in this one unlocks: the next stage, and possibly a trial (an optional stage).
std::vector<unsigned> levelsUnlockedBy(const Tables& tables, unsigned levelClassId);
/// Unlocks a stage. Returns whether this also unlocks its chapter.
bool unlockLevel(Player& player, const Tables& tables, unsigned levelClassId);

// --- Stage costs and rewards, for all campaigns

inline constexpr unsigned kAllStars = 3;  // needed to sweep (auto-complete) a stage

/// Returns the number of stars for a victory, from 1 to `kAllStars`.
unsigned starsForVictory(const qorv::pb::entity::game::battle_data::Replay& replay);

/// Takes energy from the player. Returns false and does nothing if the player doesn't have enough.
[[nodiscard]] bool consumeEnergy(Player& player, unsigned energy);
/// Returns the rewards for winning a stage. The first victory awards everything. Later victories award no diamonds and
/// only one of the stage's items, selected by `itemIndex` (modulo the number of items).
BattleRewards levelRewards(const qorv::pb::entity::game::campaign_data::Level_Information& row, bool isFirstVictory,
                           unsigned itemIndex);
BattleRewards sweepRewards(const CallContext& context,
                           const qorv::pb::entity::game::campaign_data::Level_Information& row, unsigned count);
/// Sweeps a stage: gives the player the rewards for `count` victories without a battle, and lists them in the response.
template <class Output>
void sweep(const CallContext& context, const qorv::pb::entity::game::campaign_data::Level_Information& row,
           unsigned count, Output& output) {
    qorv::pb::entity::game::battle_data::Result result;
    giveBattleRewards(context, sweepRewards(context, row, count), result, *output.mutable_events());
    auto& data = *output.mutable_data();
    data.set_challenge_times(count);
    *data.mutable_lottery_items() = result.items();
    *data.mutable_hero_updates() = result.hero_experiences();
    data.set_player_exps(result.experiences());
    data.set_gain_coin(result.coin());
}

}  // namespace sandbox
