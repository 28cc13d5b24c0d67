#include "scene/soulstar_upgrade/StarPreview.h"

namespace qorv::scene::soulstar_upgrade {

using user_data::kMaxSoulStarLevel;

void StarPreview::show(const user_data::SoulStarData& star) {
    level_ = initialLevel_ = star.message().level();
    count_ = initialCount_ = star.message().count();
    required_ = star.quantityRequiredForLevel(level_ + 1);
    pending_ = 0;
}

bool StarPreview::isOutdated(const user_data::SoulStarData& star) const {
    return star.message().level() != initialLevel_ || star.message().count() != initialCount_;
}

void StarPreview::addPoint(std::uint32_t points) {
    if (level_ >= kMaxSoulStarLevel || points == 0) return;
    pending_ += points;
    secondsPerPoint_ = 1.0f / float(pending_);
    elapsed_ = 0;
}

bool StarPreview::advance(float seconds, const user_data::SoulStarData& star) {
    if (pending_ == 0) return false;
    elapsed_ += seconds;
    const std::uint32_t before = pending_;
    while (elapsed_ > secondsPerPoint_ && pending_ != 0) {
        elapsed_ -= secondsPerPoint_;
        --pending_;
        if (++count_ < required_) continue;
        ++level_;
        count_ -= required_;
        required_ = star.quantityRequiredForLevel(level_ + 1);
        if (level_ >= kMaxSoulStarLevel) pending_ = 0;
    }
    return pending_ != before;
}

}  // namespace qorv::scene::soulstar_upgrade
