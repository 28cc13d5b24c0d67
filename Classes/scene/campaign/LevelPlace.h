// A level of a campaign, and what the player can do there.
#pragma once
#include <cstdint>
#include <memory>

namespace qorv::campaign_data {
struct LevelData;
}
namespace qorv::pb::entity::game::campaign_data {
class Level_Information;
}

namespace qorv::scene::campaign {

/// What a level's sweep button does.
enum class BattleButtonType { kNone, kSweep, kBuyTokens, kRecoverEnergy, kReset };

/// That, and for how many sweeps.
struct SweepOffer {
    BattleButtonType type = BattleButtonType::kNone;
    unsigned count = 0;
    friend bool operator==(const SweepOffer&, const SweepOffer&) = default;
};

struct SweepConditions {
    unsigned energy = 0;
    unsigned cost = 0;  // in energy, of one battle; 0 counts as 1
    unsigned triesLeft = 0;
    unsigned tokens = 0;
    bool isConditional = false;  // such a level is swept once at a time
};
SweepOffer sweepOffer(const SweepConditions& conditions);

struct LevelPlace {
    std::uint32_t campaignClassId = 0;
    std::uint32_t chapterIndex = 0;  // in the campaign
    std::uint32_t levelClassId = 0;

    /// Empty for one that the tables lack.
    std::shared_ptr<const pb::entity::game::campaign_data::Level_Information> information() const;
    /// Null before the server has told of it. Valid until the progress changes.
    const campaign_data::LevelData* progress() const;
    /// Whether both are there; else the log tells what is not.
    bool exists() const;

    // They change with time and with each purchase. For a level that does not exist there is nothing.
    unsigned triesLeft() const;
    /// What its sweep button does now.
    SweepOffer battleButtonStatus() const;
};

}  // namespace qorv::scene::campaign
