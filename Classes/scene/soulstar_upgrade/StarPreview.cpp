#include "scene/soulstar_upgrade/StarPreview.h"

namespace qorv::scene::soulstar_upgrade {

using user_data::kMaxSoulStarLevel;

void StarPreview::reset(const user_data::SoulStarData& star) {
    level_ = star.message().level();
    points_ = star.message().count();
    requiredPoints_ = star.quantityRequiredForLevel(level_ + 1);
    pointsToAnimate_ = 0;
}

void StarPreview::addPoint(std::uint32_t points) {
    if (level_ >= kMaxSoulStarLevel || points == 0) return;
    pointsToAnimate_ += points;
    secondsPerPoint_ = 1.0f / float(pointsToAnimate_);  // all of them appear within one second
    elapsedSeconds_ = 0;
}

bool StarPreview::animatePoints(float seconds, const user_data::SoulStarData& star) {
    if (pointsToAnimate_ == 0) return false;
    elapsedSeconds_ += seconds;
    const std::uint32_t oldPointsToAnimate = pointsToAnimate_;
    while (elapsedSeconds_ > secondsPerPoint_ && pointsToAnimate_ != 0) {
        elapsedSeconds_ -= secondsPerPoint_;
        --pointsToAnimate_;
        ++points_;
        if (points_ >= requiredPoints_) levelUp(star);
    }
    return pointsToAnimate_ != oldPointsToAnimate;
}

void StarPreview::levelUp(const user_data::SoulStarData& star) {
    ++level_;
    points_ -= requiredPoints_;
    requiredPoints_ = star.quantityRequiredForLevel(level_ + 1);
    if (level_ >= kMaxSoulStarLevel) pointsToAnimate_ = 0;  // further points have no effect
}

}  // namespace qorv::scene::soulstar_upgrade
