// Reference to a campaign stage (level), with functions that determine what the player can currently do there.
#pragma once
#include <cstdint>
#include <memory>

namespace qorv::pb::entity::game::campaign_data {
class Level_Information;
}

namespace qorv::campaign_data {
struct LevelData;

/// Determines what happens when the player taps a stage's sweep button. A sweep repeats the stage without showing the
/// battles.
enum class BattleButtonType { kNone, kSweep, kBuyTokens, kRecoverEnergy, kReset };

/// State of a stage's sweep button. `count` is the number of sweeps, or the number of sweep tokens to buy.
struct SweepButtonState {
    BattleButtonType type = BattleButtonType::kNone;
    unsigned count = 0;
    friend bool operator==(const SweepButtonState&, const SweepButtonState&) = default;
};

struct SweepConditions {
    unsigned energy = 0;
    unsigned energyPerSweep = 0;  // energy for one sweep; 0 is treated as 1
    unsigned remainingAttempts = 0;
    unsigned sweepTokens = 0;
    /// Whether the stage belongs to a campaign in the activity hub. In such a stage, each tap on the sweep button
    /// starts only one sweep.
    bool isTrialLevel = false;
};
SweepButtonState sweepButtonStateOf(const SweepConditions& conditions);

struct LevelRef {
    std::uint32_t campaignClassId = 0;
    std::uint32_t chapterIndex = 0;  // zero-based position of the chapter in the campaign
    std::uint32_t levelClassId = 0;

    /// Returns null if the game's tables don't contain the stage.
    std::shared_ptr<const pb::entity::game::campaign_data::Level_Information> information() const;
    /// Returns null if the server hasn't sent the player's progress yet. The result is valid until the progress
    /// changes.
    const LevelData* progress() const;
    /// Returns whether the stage's table data and the player's progress are available. If not, logs which of them is
    /// missing.
    bool exists() const;

    // The following functions depend on the player's energy, items and remaining attempts, so their results change over
    // time. For a stage that doesn't exist, they return 0 and `BattleButtonType::kNone`.
    unsigned remainingAttempts() const;
    /// Returns what the sweep button currently does.
    SweepButtonState battleButtonStatus() const;
};

}  // namespace qorv::campaign_data
