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

constexpr float kFullPercent = 100;

/// Returns the progress towards the next level, in percent. `missingExperience` is the experience still needed to reach
/// it. Returns 100 if there is no next level.
float levelProgressPercent(std::uint64_t experience, std::uint64_t missingExperience) {
    const float requiredExperience = float(experience) + float(missingExperience);
    return requiredExperience > 0 ? float(experience) / requiredExperience * kFullPercent : kFullPercent;
}

}  // namespace

// --- HeroGrowthItem

void HeroGrowthItem::onLayoutLoaded(std::function<void()> finishedCallback) {
    finishedCallback_ = std::move(finishedCallback);
    initWidget(levelLabel_, control::LevelLabel::kNormal, MiscConfig::instance()->maxHeroLevel());
    initWidget(surmountRating_);
    bar_ = control::replaceByProgressBar(progressBar_.get());
}

bool HeroGrowthItem::setHeroExperience(const Result_HeroExperience& experience, bool isAnimated) {
    const auto hero = user_data::PlayerData::instance().heroForId(experience.hero_id());
    setVisible(hero != nullptr);
    if (!hero) return false;

    mode_ = kHeroGrowth;
    isAnimated_ = isAnimated;
    control::showPicture(icon_.get(), control::displayDataOf(hero->information(), HeroAvatar::kList).picture);
    surmountRating_->setRating(hero->message().surmount_level());

    const std::uint32_t maxLevel = MiscConfig::instance()->maxHeroLevel();
    const std::uint32_t oldLevel = std::min(experience.level_from(), maxLevel);
    const std::uint32_t newLevel = std::clamp(experience.level_to(), oldLevel, maxLevel);
    wasAtMaxLevel_ = oldLevel == maxLevel;
    hasGainedLevel_ = newLevel > oldLevel;
    levelLabel_->setLevel(newLevel);
    setLabel(expIncrementLabel_.get(), wasAtMaxLevel_ ? 0 : experience.delta());
    if (wasAtMaxLevel_) {
        initBar(kFullPercent, kFullPercent);
    } else {
        const float oldPercent =
            levelProgressPercent(experience.experiences_from(), experience.experiences_from_capacity());
        const float newPercent =
            levelProgressPercent(experience.experiences_to(), experience.experiences_to_capacity());
        initBar(oldPercent, newPercent, newLevel - oldLevel);
    }
    return true;
}

void HeroGrowthItem::setHeroDamage(const Result_HeroDamage& damage, std::uint32_t maxDamage, bool isAnimated) {
    setVisible(true);
    mode_ = kDamage;
    isAnimated_ = isAnimated;
    control::showPicture(icon_.get(), utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(
                                          damage.avatar_class_id(), HeroAvatar::kList));
    surmountRating_->setRating(damage.surmount_level());
    setLabel(damageLabel_.get(), damage.damage_cause());
    const float percentOfMaxDamage = maxDamage > 0 ? float(damage.damage_cause()) / float(maxDamage) * kFullPercent : 0;
    initBar(/*oldPercent=*/0, percentOfMaxDamage);
}

void HeroGrowthItem::initBar(float oldPercent, float newPercent, unsigned gainedLevels) {
    targetPercent_ = newPercent;
    // For each gained level, the bar fills up once and starts again at 0.
    const float growth = newPercent - oldPercent + float(gainedLevels) * kFullPercent;
    remainingPercent_ = isAnimated_ ? std::max(0.0f, growth) : 0;
    displayedPercent_ = remainingPercent_ > 0 ? oldPercent : newPercent;
    bar_->setPercentage(displayedPercent_);
}

void HeroGrowthItem::onEnter() {
    LayoutWidget::onEnter();
    // Animations only start in `onEnterTransitionFinished`, so that the player sees them from the beginning.
    if (!isVisible() || isAnimated_ || isFinished_) return;
    const char* timeline = "enter_no_ani";
    if (wasAtMaxLevel_ || hasGainedLevel_) timeline = "level_up_no_ani";
    if (mode_ == kDamage) timeline = "damage_no_ani";
    playTimeline(timeline, [this] { finish(); });
}

void HeroGrowthItem::onEnterTransitionFinished() {
    LayoutWidget::onEnterTransitionFinished();
    if (!isVisible() || !isAnimated_ || isFinished_) return;
    // A hero at the maximum level gains no experience, so there is no bar animation.
    if (mode_ == kHeroGrowth && wasAtMaxLevel_) return playTimeline("level_up", [this] { finish(); });
    playTimeline(mode_ == kDamage ? "damage" : "enter", [this] {
        if (remainingPercent_ > 0)
            schedule(&HeroGrowthItem::animateBar);
        else
            finish();
    });
}

void HeroGrowthItem::animateBar(float seconds) {
    constexpr float kPercentPerSecond = 100;
    const float step = std::min(seconds * kPercentPerSecond, remainingPercent_);
    remainingPercent_ -= step;
    displayedPercent_ += step;
    // Restart at 0 for each gained level. If the growth ends at exactly 100%, the hero has reached the maximum level,
    // so the bar stays full. Allow for rounding errors.
    constexpr float kRoundingError = 0.01f;
    while (hasGainedLevel_ && displayedPercent_ > kFullPercent + kRoundingError) displayedPercent_ -= kFullPercent;
    bar_->setPercentage(displayedPercent_);
    if (remainingPercent_ <= 0) onBarAnimationFinished();
}

void HeroGrowthItem::skip() {
    if (!isAnimated_ || remainingPercent_ <= 0) return;
    remainingPercent_ = 0;
    displayedPercent_ = targetPercent_;
    bar_->setPercentage(displayedPercent_);
    onBarAnimationFinished();
}

void HeroGrowthItem::onBarAnimationFinished() {
    unschedule(&HeroGrowthItem::animateBar);
    if (hasGainedLevel_)
        playTimeline("level_up", [this] { finish(); });
    else
        finish();
}

void HeroGrowthItem::finish() {
    const bool wasFinished = std::exchange(isFinished_, true);
    if (!wasFinished) safeCallFunction(finishedCallback_);
}

// --- HeroGrowthListPanel

std::array<HeroGrowthItem*, 8> HeroGrowthListPanel::items() const {
    return {item1_.get(), item2_.get(), item3_.get(), item4_.get(),
            item5_.get(), item6_.get(), item7_.get(), item8_.get()};
}

void HeroGrowthListPanel::onLayoutLoaded() {
    for (HeroGrowthItem* const item : items()) item->onLayoutLoaded([this] { onItemFinished(); });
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
    const bool isAnimated = !battle.resultsShown;
    const std::uint32_t maxDamage = battle.maximumDamage();
    const auto& damages = battle.isViewerDefender() ? result.defender_damage() : result.attacker_damage();

    unfinishedItemCount_ = 0;
    int nextHeroIndex = 0;
    // Shows the next hero in `item`. Returns false if all heroes are already shown.
    const auto showNextHero = [&](HeroGrowthItem& item) {
        if (mode_ == kDamage) {
            if (nextHeroIndex >= damages.size()) return false;
            item.setHeroDamage(damages[nextHeroIndex++], maxDamage, isAnimated);
            return true;
        }
        // Skip heroes that the player doesn't have, so that they don't leave empty rows.
        while (nextHeroIndex < result.hero_experiences_size()) {
            const auto& experience = result.hero_experiences(nextHeroIndex++);
            const bool ownsHero = item.setHeroExperience(experience, isAnimated);
            if (ownsHero) return true;
        }
        return false;
    };
    for (HeroGrowthItem* const item : items()) {
        const bool hasHero = showNextHero(*item);
        item->setVisible(hasHero);
        if (hasHero) ++unfinishedItemCount_;
    }
    mustReportEmptyList_ = unfinishedItemCount_ == 0;
}

void HeroGrowthListPanel::onItemFinished() {
    if (unfinishedItemCount_ == 0) return;
    --unfinishedItemCount_;
    if (unfinishedItemCount_ == 0) safeCallFunction(finishedCallback);
}

void HeroGrowthListPanel::skip() {
    for (HeroGrowthItem* const item : items())
        if (item->isVisible()) item->skip();
}

void HeroGrowthListPanel::onEnterTransitionFinished() {
    LayoutWidget::onEnterTransitionFinished();
    // An empty list has no items that could report the end of their animations, so report it here. Do this only once,
    // because this function is called again when the player returns from another scene.
    const bool mustReportEnd = std::exchange(mustReportEmptyList_, false);
    if (mustReportEnd) safeCallFunction(finishedCallback);
}

}  // namespace qorv::scene::battle_result
