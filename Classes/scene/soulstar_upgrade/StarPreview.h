// What a soul star will be after a sacrifice, shown while the points run in.
#pragma once
#include "user_data/ItemData.h"

namespace qorv::scene::soulstar_upgrade {

class StarPreview {
public:
    /// Begins with the truth, and forgets what was still to come.
    void show(const user_data::SoulStarData& star);
    /// All that is to come runs in within a second from now. The highest level takes nothing.
    void addPoint(std::uint32_t points);
    /// Whether anything has changed.
    bool advance(float seconds, const user_data::SoulStarData& star);

    std::uint32_t level() const { return level_; }
    std::uint32_t count() const { return count_; }
    std::uint32_t required() const { return required_; }
    float percent() const { return float(count_) / float(required_) * 100; }

private:
    std::uint32_t level_ = 0, count_ = 0, required_ = 0, pending_ = 0;
    float secondsPerPoint_ = 0, elapsed_ = 0;
};

}  // namespace qorv::scene::soulstar_upgrade
