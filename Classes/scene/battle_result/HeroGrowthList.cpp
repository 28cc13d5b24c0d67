#include "scene/battle_result/HeroGrowthList.h"

#include <cmath>

#include "Entity/Game/BattleData/Replay.pb.h"
#include "asset_mgr/MiscConfig.h"
#include "control/DisplayData.h"
#include "control/SpriteReplacements.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/ReplayData.h"
#include "utility/Labels.h"

namespace qorv::scene::battle_result {

using asset_mgr::HeroAvatar;
using asset_mgr::MiscConfig;
using pb::entity::game::battle_data::Result_HeroDamage;
using pb::entity::game::battle_data::Result_HeroExperience;

LAYOUT_CLASS(HeroGrowthItem, "enter", "enter_no_ani", "level_up", "level_up_no_ani", "damage", "damage_no_ani");
LAYOUT_CLASS(HeroGrowthListPanel);

namespace {

constexpr float kFull = 100;

/// Returns the progress towards the next level as a percentage. `missing` is the experience that is still needed.
/// Returns 100 if there is no next level.
float progress(std::uint64_t gained, std::uint64_t missing) {
    const float whole = float(gained) + float(missing);
    return whole > 0 ? float(gained) / whole * kFull : kFull;
}

}  // namespace

// --- HeroGrowthItem

void HeroGrowthItem::onLayoutLoaded(std::function<void()> finished) {
    finished_ = std::move(finished);
    initWidget(levelLabel_, control::LevelLabel::kNormal, MiscConfig::instance()->maxHeroLevel());
    initWidget(surmountRating_);
    bar_ = control::replaceByProgressBar(progressBar_.get());
}

bool HeroGrowthItem::setHeroExperience(const Result_HeroExperience& experience, bool animate) {
    const auto hero = user_data::PlayerData::instance().heroForId(experience.hero_id());
    setVisible(hero != nullptr);
    if (!hero) return false;

    mode_ = kHeroGrowth;
    animates_ = animate;
    control::showPicture(icon_.get(), control::displayDataOf(hero->information(), HeroAvatar::kList).picture);
    surmountRating_->setRating(hero->message().surmount_level());

    const std::uint32_t maximum = MiscConfig::instance()->maxHeroLevel();
    const std::uint32_t from = std::min(experience.level_from(), maximum);
    const std::uint32_t to = std::clamp(experience.level_to(), from, maximum);
    isAtMaximum_ = from == maximum;
    hasGainedLevel_ = to > from;
    levelLabel_->setLevel(to);
    setLabel(expIncrementLabel_.get(), isAtMaximum_ ? 0 : experience.delta());
    if (isAtMaximum_) {
        riseFromTo(kFull, kFull, 0);
    } else {
        riseFromTo(progress(experience.experiences_from(), experience.experiences_from_capacity()),
                   progress(experience.experiences_to(), experience.experiences_to_capacity()), to - from);
    }
    return true;
}

void HeroGrowthItem::setHeroDamage(const Result_HeroDamage& damage, std::uint32_t maximum, bool animate) {
    setVisible(true);
    mode_ = kDamage;
    animates_ = animate;
    control::showPicture(icon_.get(), utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(
                                          damage.avatar_class_id(), HeroAvatar::kList));
    surmountRating_->setRating(damage.surmount_level());
    setLabel(damageLabel_.get(), damage.damage_cause());
    riseFromTo(0, maximum > 0 ? float(damage.damage_cause()) / float(maximum) * kFull : 0, 0);
}

void HeroGrowthItem::riseFromTo(float from, float to, unsigned wholeBars) {
    target_ = to;
    remaining_ = animates_ ? std::max(0.0f, to - from + float(wholeBars) * kFull) : 0;
    percentage_ = remaining_ > 0 ? from : to;
    bar_->setPercentage(percentage_);
}

void HeroGrowthItem::onEnter() {
    LayoutWidget::onEnter();
    if (!isVisible() || animates_ || isFinished_) return;
    const bool celebrates = isAtMaximum_ || hasGainedLevel_;
    playTimeline(mode_ == kDamage ? "damage_no_ani"
                 : celebrates     ? "level_up_no_ani"
                                  : "enter_no_ani",
                 [this] { finish(); });
}

void HeroGrowthItem::onEnterTransitionFinished() {
    LayoutWidget::onEnterTransitionFinished();
    if (!isVisible() || !animates_ || isFinished_) return;
    if (mode_ == kHeroGrowth && isAtMaximum_) return playTimeline("level_up", [this] { finish(); });
    playTimeline(mode_ == kDamage ? "damage" : "enter", [this] {
        if (remaining_ > 0)
            schedule(&HeroGrowthItem::grow);
        else
            finish();
    });
}

void HeroGrowthItem::grow(float seconds) {
    constexpr float kSpeed = 100;  // percent per second
    const float step = std::min(seconds * kSpeed, remaining_);
    remaining_ -= step;
    percentage_ += step;
    while (percentage_ > kFull && hasGainedLevel_) percentage_ -= kFull;
    bar_->setPercentage(percentage_);
    if (remaining_ <= 0) onRisen();
}

void HeroGrowthItem::skip() {
    if (!animates_ || remaining_ <= 0) return;
    remaining_ = 0;
    percentage_ = target_;
    bar_->setPercentage(percentage_);
    onRisen();
}

void HeroGrowthItem::onRisen() {
    unschedule(&HeroGrowthItem::grow);
    if (hasGainedLevel_)
        playTimeline("level_up", [this] { finish(); });
    else
        finish();
}

void HeroGrowthItem::finish() {
    if (!std::exchange(isFinished_, true)) safeCallFunction(finished_);
}

// --- HeroGrowthListPanel

std::array<HeroGrowthItem*, 8> HeroGrowthListPanel::rows() const {
    return {item1_.get(), item2_.get(), item3_.get(), item4_.get(),
            item5_.get(), item6_.get(), item7_.get(), item8_.get()};
}

void HeroGrowthListPanel::onLayoutLoaded() {
    for (HeroGrowthItem* const row : rows()) row->onLayoutLoaded([this] { onRowFinished(); });
    growthTitle_->setVisible(true);
    damageTitle_->setVisible(false);
}

void HeroGrowthListPanel::setViewMode(ResultViewMode mode) {
    mode_ = mode;
    growthTitle_->setVisible(mode == kHeroGrowth);
    damageTitle_->setVisible(mode == kDamage);
}

void HeroGrowthListPanel::setBattleResult(const user_data::ReplayData& battle) {
    const auto& result = battle.replay->result();
    const bool animate = !battle.resultsShown;
    const std::uint32_t maximum = battle.maximumDamage();
    const auto& damages = battle.isSeenByDefender() ? result.defender_damage() : result.attacker_damage();

    pending_ = 0;
    int next = 0;
    const auto showNext = [&](HeroGrowthItem& row) {
        if (mode_ == kDamage) {
            if (next >= damages.size()) return false;
            row.setHeroDamage(damages[next++], maximum, animate);
            return true;
        }
        // Skip heroes that the player doesn't have, so that they don't leave empty rows.
        while (next < result.hero_experiences_size())
            if (row.setHeroExperience(result.hero_experiences(next++), animate)) return true;
        return false;
    };
    for (HeroGrowthItem* const row : rows()) {
        const bool used = showNext(*row);
        row->setVisible(used);
        pending_ += used;
    }
    isEmpty_ = pending_ == 0;
}

void HeroGrowthListPanel::onRowFinished() {
    if (pending_ > 0 && --pending_ == 0) safeCallFunction(finishedCallback);
}

void HeroGrowthListPanel::skip() {
    for (HeroGrowthItem* const row : rows())
        if (row->isVisible()) row->skip();
}

void HeroGrowthListPanel::onEnterTransitionFinished() {
    LayoutWidget::onEnterTransitionFinished();
    if (std::exchange(isEmpty_, false)) safeCallFunction(finishedCallback);
}

}  // namespace qorv::scene::battle_result
