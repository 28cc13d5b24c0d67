#pragma once
#include <cstdint>

namespace qorv::pb::entity::game::user_data {
class HeroUpgrade_Information;
}
namespace qorv::user_data {

class HeroData;

/// Calculates a preview of the level and experience that a hero reaches by gaining experience. The level is limited by
/// the maximum for all heroes and by the player's level. At the limit, the experience bar is full, and further
/// experience is lost.
class HeroGrowth {
public:
    explicit HeroGrowth(const HeroData& hero);

    std::uint32_t level() const { return level_; }
    std::uint64_t experience() const { return experience_; }
    /// Returns the experience needed to get from the start of the current level to the next one, or 0 if there is no
    /// next level.
    std::uint64_t needed() const { return needed_; }
    /// Returns the progress towards the next level, in percent.
    float percent() const { return needed_ != 0 ? float(double(experience_) / double(needed_) * 100) : 100; }

    bool canGrow() const { return level_ < cap_ && needed_ != 0; }
    void gain(std::uint64_t experience);

private:
    std::uint64_t neededAt(std::uint32_t level) const;

    /// Experience table for the hero's quality. Null if the game's tables don't contain it.
    const pb::entity::game::user_data::HeroUpgrade_Information* table_;
    std::uint32_t level_, cap_;
    std::uint64_t experience_, needed_;
};

}  // namespace qorv::user_data
