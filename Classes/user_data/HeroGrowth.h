// What experience would make of a hero.
#pragma once
#include <cstdint>

namespace qorv::pb::entity::game::user_data {
class HeroUpgrade_Information;
}
namespace qorv::user_data {

class HeroData;

/// His level, and how far he is in it, foretold under both caps: that of all heroes, and that of the player's level.
/// Whoever reaches one stands there with a full bar, and the rest is lost.
class HeroGrowth {
public:
    explicit HeroGrowth(const HeroData& hero);

    std::uint32_t level() const { return level_; }
    std::uint64_t experience() const { return experience_; }
    /// From this level to the next; 0 where the table ends.
    std::uint64_t needed() const { return needed_; }
    /// Of the way to the next level.
    float percent() const { return needed_ != 0 ? float(double(experience_) / double(needed_) * 100) : 100; }

    bool canGrow() const { return level_ < cap_ && needed_ != 0; }
    void gain(std::uint64_t experience);

private:
    std::uint64_t neededAt(std::uint32_t level) const;

    const pb::entity::game::user_data::HeroUpgrade_Information* table_;  // of his quality; null when there is none
    std::uint32_t level_, cap_;
    std::uint64_t experience_, needed_;
};

}  // namespace qorv::user_data
