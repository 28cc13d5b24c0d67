// Reference to a campaign stage (level), with functions that determine what the player can currently do there.
#pragma once
#include <cstdint>
#include <memory>

namespace qorv::pb::entity::game::campaign_data {
class Level_Information;
}

namespace qorv::campaign_data {
struct LevelData;

/// What happens when the player taps a stage's sweep button. A sweep (auto-complete) repeats a completed stage for its
/// rewards, without showing the battle.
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
    /// Whether the stage is part of a limited-time campaign. Each tap sweeps (auto-completes) such a stage only once.
    bool isTrialLevel = false;
};
SweepButtonState sweepButtonStateOf(const SweepConditions& conditions);

struct LevelRef {
    std::uint32_t campaignClassId = 0;
    std::uint32_t chapterIndex = 0;  // zero-based index of the chapter in the campaign
    std::uint32_t levelClassId = 0;

    /// Returns null if the game's tables don't contain the stage.
    std::shared_ptr<const pb::entity::game::campaign_data::Level_Information> information() const;
    /// Returns null if the server hasn't sent the player's progress yet. The result is valid until the progress
    /// changes.
    const LevelData* progress() const;
    /// Returns whether the stage's table data and the player's progress are available. If not, logs which of them is
    /// missing.
    bool exists() const;

    // These values change over time, because they depend on the player's energy, items and remaining attempts. If the
    // stage doesn't exist, they are 0 and `BattleButtonType::kNone`.
    unsigned remainingAttempts() const;
    /// Returns what the sweep button currently does.
    SweepButtonState battleButtonStatus() const;
};

}  // namespace qorv::campaign_data
