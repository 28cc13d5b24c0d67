#pragma once
#include <cstdint>

namespace qorv::user_data {

class HeroData;

/// Previews how a hero would level up by gaining experience. The hero can't exceed the game's maximum level or the
/// player's level. At this limit, the experience bar is full, and additional experience is lost.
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
    /// Returns the total experience needed to complete a level, or 0 if the experience table doesn't contain it.
    std::uint64_t experienceToCompleteLevel(std::uint32_t level) const;

    int quality_;  // selects the experience table
    std::uint32_t level_, maxLevel_;
    std::uint64_t experience_;                 // gained since the hero reached the current level
    std::uint64_t experienceToNextLevel_ = 0;  // total needed to complete the current level; 0 at the highest level
};

}  // namespace qorv::user_data
