#pragma once
#include <cstdint>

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
    /// Returns the progress towards the next level, in percent.
    float progressPercent() const {
        if (experienceToNextLevel_ == 0) return 100;
        return float(double(experience_) / double(experienceToNextLevel_) * 100);
    }

    bool isBelowMaxLevel() const { return level_ < maxLevel_ && experienceToNextLevel_ != 0; }
    void addExperience(std::uint64_t experience);

private:
    /// Returns the experience needed to get from the start of a level to the next one, or 0 if the experience table
    /// doesn't contain the level.
    std::uint64_t experienceToLeave(std::uint32_t level) const;

    int quality_;  // selects the experience table
    std::uint32_t level_, maxLevel_;
    std::uint64_t experience_;                 // gained since the start of the level
    std::uint64_t experienceToNextLevel_ = 0;  // needed since the start of the level; 0 if there is no next level
};

}  // namespace qorv::user_data
