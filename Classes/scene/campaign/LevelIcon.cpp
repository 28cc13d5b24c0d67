#include "scene/campaign/LevelIcon.h"

#include <algorithm>

#include "Entity/Game/CampaignData/Level.pb.h"
#include "campaign_data/CampaignData.h"
#include "control/AtlasNumber.h"
#include "control/DisplayData.h"
#include "utility/CustomShaderManager.h"
#include "utility/Labels.h"
#include "utility/Logger.h"
#include "utility/SoundManager.h"

namespace qorv::scene::campaign {

using namespace pb::entity::game::campaign_data;
using utility::SoundManager;

namespace {
// The first three timelines are for stages with small monsters, large monsters and bosses.
constexpr const char* kButtonTimelines[] = {"normal", "elite", "boss", "disabled"};
// Indexed by `BattleButtonType`.
constexpr const char* kSweepButtonTimelines[] = {"disabled", "normal", "no_tokens", "no_energy", "no_times"};
constexpr unsigned kMaxStars = 3;
constexpr SweepButtonState kNoSweep;
}  // namespace

LAYOUT_CLASS(BattleButton, kButtonTimelines);
LAYOUT_CLASS(ClearButton, kSweepButtonTimelines);
LAYOUT_CLASS(RewardItemIcon);
LAYOUT_CLASS(IconBackground, kButtonTimelines);
LAYOUT_CLASS(LevelIcon, "normal", "highlight", "normal_from_highlight", "disable");

// --- Buttons, reward icons and frames

void BattleButton::setAppearance(int levelType, bool enabled) {
    isEnabled_ = enabled;
    const int monsterType = std::clamp<int>(levelType, Level::SMALLMONSTER, Level::BOSS);
    playTimeline(enabled ? kButtonTimelines[monsterType - Level::SMALLMONSTER] : "disabled");
}

void BattleButton::onClicked() {
    if (!isEnabled_) return;
    SoundManager::instance().playUiEffect(SoundManager::kButton);
    safeCallFunction(clickCallback);
}

void ClearButton::onLayoutLoaded() {
    countLabel_ = control::addNumberLabel(*normalFontNode_, "font/num_16.plist");
    setSweepState(kNoSweep);
}

void ClearButton::setSweepState(const SweepButtonState& sweepState) {
    sweepState_ = sweepState;
    playTimeline(kSweepButtonTimelines[int(sweepState.type)]);
    countLabel_->setText(std::to_string(sweepState.count));
}

void ClearButton::onClicked() {
    if (sweepState_.type == BattleButtonType::kNone) return;
    SoundManager::instance().playUiEffect(SoundManager::kButton);
    safeCallFunction(clickCallback);
}

void RewardItemIcon::onLayoutLoaded() {
    nameFont_ = nameLabel_->font();
    initWidget(qualityIcon_);
    initWidget(fragmentIcon_);
}

void RewardItemIcon::setLooted(const Looted& reward) {
    constexpr float kMaxNameHeight = 28;  // height of two lines of text
    reward_ = reward;
    auto displayData = control::findDisplayData(reward);
    if (!displayData) {
        LOG_WARNING("Unknown looted type:%d", int(reward.looted_type()));
        displayData.emplace();
    }
    setTextWithinHeight(kMaxNameHeight, nameLabel_.get(), nameFont_.get(), displayData->name);
    icon_->setVisible(displayData->picture.first && !displayData->isFragment);
    fragmentIcon_->setVisible(displayData->isFragment);
    qualityIcon_->showQuality(displayData->quality);
    if (displayData->isFragment)
        fragmentIcon_->setIconAndQuality(displayData->picture.first.get(), displayData->quality);
    else
        control::showPicture(icon_.get(), displayData->picture);
}

/// Shows the frame for the stage's type. Large monsters and bosses have a special frame; all other types, such as
/// treasures and doors, have the normal one.
void IconBackground::setAppearance(int levelType, bool enabled) {
    const bool hasSpecialFrame = levelType == Level::LARGEMONSTER || levelType == Level::BOSS;
    const int frameType = hasSpecialFrame ? levelType : Level::SMALLMONSTER;
    playTimeline(enabled ? kButtonTimelines[frameType - Level::SMALLMONSTER] : "disabled");
}

// --- LevelIcon

void LevelIcon::onLayoutLoaded() {
    initWidget(rewardItemIcon1_);
    initWidget(rewardItemIcon2_);
    initWidget(starRating_);
    initWidget(clearButton_);
    informationRootNode_->scaleChangedCallback = [this](int) { updateWidth(); };
    battleButton_->clickCallback = [this] {
        constexpr bool kIsSweep = false;
        safeCallFunction(battleCallback, level_, kIsSweep);
    };
    clearButton_->clickCallback = [this] {
        constexpr bool kIsSweep = true;
        refresh();  // the player's energy may have recovered since the last update
        safeCallFunction(battleCallback, level_, kIsSweep);
    };
    for (RewardItemIcon* const icon : {rewardItemIcon1_.get(), rewardItemIcon2_.get()})
        icon->clickCallback = [this](const auto& reward) { safeCallFunction(rewardItemClickedCallback, reward); };
    const LevelRef noLevel;
    setLevelIcon(noLevel);
}

void LevelIcon::setLevelIcon(const LevelRef& level) {
    level_ = level;
    areRewardsLoaded_ = false;
    const auto information = level.levelClassId != 0 ? level.information() : nullptr;
    const Information& row = information ? *information : Information::default_instance();
    const bool isTrialLevel = row.conditional_type() != 0;
    levelType_ = row.level_type();
    titleLabel_->setText(row.title());
    setLabel(energyConsumptionLabel_.get(), row.energy_consumption());
    setLabel(playTimesLabel_.get(), 0);
    setLabel(maxPlayTimesLabel_.get(), row.challenge_threshold());
    starRating_->setRating(0);
    const bool hasPicture = row.avatar_class_id() != 0;
    if (hasPicture)
        control::showPicture(avatar_.get(), utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(
                                                row.avatar_class_id(), asset_mgr::HeroAvatar::kBattle));
    else
        avatar_->setFrame(nullptr);
    limitedLabel_->setVisible(isTrialLevel);
    if (isTrialLevel) limitedLabel_->playTimeline(std::to_string(row.conditional_type()));
    timesRootNode_->setVisible(!isTrialLevel);
    setEnabled(false);
    updateWidth();
}

void LevelIcon::refresh() {
    const auto* const progress = level_.progress();
    const auto row = progress ? level_.information() : nullptr;
    if (!row) return;
    if (row->challenge_threshold() < progress->times)
        LOG_INFO("play times(%u) MUST SMALL then Maximum(%u)!", progress->times, row->challenge_threshold());
    const bool isUnlocked = progress->state == campaign_data::kUnlockedState;
    setEnabled(isUnlocked);
    starRating_->setRating(progress->rating);
    setLabel(playTimesLabel_.get(), progress->times);
    const bool canBeSwept = isUnlocked && progress->rating == kMaxStars;
    clearButton_->setSweepState(canBeSwept ? level_.battleButtonStatus() : kNoSweep);
}

void LevelIcon::setEnabled(bool enabled) {
    const bool staysExpanded = enabled && state() == kHighlight;
    if (!staysExpanded) setState(enabled ? kNormal : kDisabled);
    backgroundTopFrame_->setAppearance(levelType_, enabled);
    backgroundBottomFrame_->setAppearance(levelType_, enabled);
    battleButton_->setAppearance(levelType_, enabled);
    clearButton_->setSweepState(kNoSweep);  // `refresh` enables the button if the stage can be auto-completed
    utility::setGray(*avatar_, !enabled);
}

// --- Expanding and collapsing

const char* LevelIcon::timelineFor(State oldState, State newState) const {
    const bool isCollapsing = oldState == kHighlight && newState == kNormal;
    return isCollapsing ? "normal_from_highlight" : StripIcon::timelineFor(oldState, newState);
}

void LevelIcon::toggle() {
    // Load the rewards when the icon expands for the first time: most icons stay collapsed.
    const auto row = level_.information();
    if (row && !areRewardsLoaded_) {
        areRewardsLoaded_ = true;
        showRewards(*row);
    }
    const bool isExpanded = state() == kHighlight;
    setState(isExpanded ? kNormal : kHighlight);
}

void LevelIcon::showRewards(const Information& row) {
    setLabel(experienceLabel_.get(), row.reward_hero_experience());
    setLabelForNumber(coinLabel_.get(), row.reward_coin());
    int index = 0;
    for (RewardItemIcon* const icon : {rewardItemIcon1_.get(), rewardItemIcon2_.get()}) {
        const bool hasReward = index < row.reward_stuff_size();
        icon->setVisible(hasReward);
        if (hasReward) icon->setLooted(row.reward_stuff(index));
        ++index;
    }
}

/// Adapts the icon's width to its visible parts. The list then moves the icons that follow.
void LevelIcon::updateWidth() {
    const engine::Rect iconBounds = iconRootNode_->boundingBox();
    const engine::Rect informationBounds = informationRootNode_->boundingBox();
    const float leftEdge = std::min(iconBounds.origin.x, informationBounds.origin.x);
    const float rightEdge = std::max(iconBounds.right(), informationBounds.right());
    setContentSize({rightEdge - leftEdge, contentSize().height});
}

}  // namespace qorv::scene::campaign
