// Calculates the level and the points that a soul star will have after a sacrifice. The points are added one by one, so
// that the screen can show how they increase.
#pragma once
#include "user_data/ItemData.h"

namespace qorv::scene::soulstar_upgrade {

class StarPreview {
public:
    /// Resets the preview to the star's current values. Discards all added points, including those still being
    /// animated.
    void reset(const user_data::SoulStarData& star);
    /// Adds points to the preview, unless the star is already at the maximum level. The points don't appear
    /// immediately: `animatePoints` applies all of them within one second.
    void addPoint(std::uint32_t points);
    /// Advances the animation by `seconds`, the time since the last frame. Returns whether the displayed values have
    /// changed.
    bool animatePoints(float seconds, const user_data::SoulStarData& star);

    std::uint32_t level() const { return level_; }
    /// Returns the points gained since the star reached its current level.
    std::uint32_t points() const { return points_; }
    /// Returns the points needed to advance from the current level to the next one.
    std::uint32_t requiredPoints() const { return requiredPoints_; }
    float percent() const { return float(points_) / float(requiredPoints_) * 100; }

private:
    void levelUp(const user_data::SoulStarData& star);

    std::uint32_t level_ = 0, points_ = 0, requiredPoints_ = 0;
    std::uint32_t pointsToAnimate_ = 0;  // points that aren't included in the displayed values yet
    float secondsPerPoint_ = 0;          // interval at which the points appear
    float elapsedSeconds_ = 0;           // since the last point appeared
};

}  // namespace qorv::scene::soulstar_upgrade
