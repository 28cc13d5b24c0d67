#include "scene/soulstar_upgrade/StarPreview.h"

namespace qorv::scene::soulstar_upgrade {

using user_data::kMaxSoulStarLevel;

void StarPreview::reset(const user_data::SoulStarData& star) {
    initialLevel_ = star.message().level();
    initialPoints_ = star.message().count();
    level_ = initialLevel_;
    points_ = initialPoints_;
    requiredPoints_ = star.quantityRequiredForLevel(level_ + 1);
    pendingPoints_ = 0;
}

bool StarPreview::isOutdated(const user_data::SoulStarData& star) const {
    return star.message().level() != initialLevel_ || star.message().count() != initialPoints_;
}

void StarPreview::addPoint(std::uint32_t points) {
    if (level_ >= kMaxSoulStarLevel || points == 0) return;
    pendingPoints_ += points;
    secondsPerPoint_ = 1.0f / float(pendingPoints_);
    elapsedSeconds_ = 0;
}

bool StarPreview::applyPendingPoints(float seconds, const user_data::SoulStarData& star) {
    if (pendingPoints_ == 0) return false;
    elapsedSeconds_ += seconds;
    const std::uint32_t oldPendingPoints = pendingPoints_;
    while (elapsedSeconds_ > secondsPerPoint_ && pendingPoints_ != 0) {
        elapsedSeconds_ -= secondsPerPoint_;
        --pendingPoints_;
        ++points_;
        if (points_ >= requiredPoints_) levelUp(star);
    }
    return pendingPoints_ != oldPendingPoints;
}

void StarPreview::levelUp(const user_data::SoulStarData& star) {
    ++level_;
    points_ -= requiredPoints_;
    requiredPoints_ = star.quantityRequiredForLevel(level_ + 1);
    if (level_ >= kMaxSoulStarLevel) pendingPoints_ = 0;
}

}  // namespace qorv::scene::soulstar_upgrade
