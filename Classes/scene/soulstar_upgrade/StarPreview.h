// Calculates the level and the points that a soul star will have after a sacrifice. The points are added one by one, so
// that the screen can show how they increase.
#pragma once
#include "user_data/ItemData.h"

namespace qorv::scene::soulstar_upgrade {

class StarPreview {
public:
    /// Resets the preview to the star's current values and discards points that haven't been added yet.
    void show(const user_data::SoulStarData& star);
    /// Returns whether the star's own values have changed since `show()`.
    bool isOutdated(const user_data::SoulStarData& star) const;
    /// Adds points to the preview, unless the star already has the maximum level. The points don't appear immediately:
    /// `advance` adds all pending points within one second.
    void addPoint(std::uint32_t points);
    /// Adds pending points. Call it once per frame. Returns whether the values changed.
    bool advance(float seconds, const user_data::SoulStarData& star);

    std::uint32_t level() const { return level_; }
    std::uint32_t count() const { return count_; }
    std::uint32_t required() const { return required_; }
    float percent() const { return float(count_) / float(required_) * 100; }

private:
    std::uint32_t initialLevel_ = 0, initialCount_ = 0;
    std::uint32_t level_ = 0, count_ = 0, required_ = 0, pending_ = 0;
    float secondsPerPoint_ = 0, elapsed_ = 0;
};

}  // namespace qorv::scene::soulstar_upgrade
