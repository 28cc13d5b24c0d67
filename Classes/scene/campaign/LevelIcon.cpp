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
constexpr const char* kButtonLooks[] = {"normal", "elite", "boss", "disabled"};
constexpr const char* kOfferLooks[] = {"disabled", "normal", "no_tokens", "no_energy", "no_times"};
constexpr unsigned kAllStars = 3;
}  // namespace

LAYOUT_CLASS(BattleButton, kButtonLooks);
LAYOUT_CLASS(ClearButton, kOfferLooks);
LAYOUT_CLASS(RewardItemIcon);
LAYOUT_CLASS(IconBackground, kButtonLooks);
LAYOUT_CLASS(LevelIcon, "normal", "highlight", "normal_from_highlight", "disable");

// --- Buttons, reward icons and frames

void BattleButton::setLook(int levelType, bool enabled) {
    enabled_ = enabled;
    playTimeline(enabled ? kButtonLooks[std::clamp<int>(levelType, Level::SMALLMONSTER, Level::BOSS) - 1] : "disabled");
}

void BattleButton::onClicked() {
    if (!enabled_) return;
    SoundManager::instance().playUiEffect(SoundManager::kButton);
    safeCallFunction(clickCallback);
}

void ClearButton::onLayoutLoaded() {
    countLabel_ = control::addNumberLabel(*normalFontNode_, "font/num_16.plist");
    setOffer({});
}

void ClearButton::setOffer(const SweepOffer& offer) {
    offer_ = offer;
    playTimeline(kOfferLooks[int(offer.type)]);
    countLabel_->setText(std::to_string(offer.count));
}

void ClearButton::onClicked() {
    if (offer_.type == BattleButtonType::kNone) return;
    SoundManager::instance().playUiEffect(SoundManager::kButton);
    safeCallFunction(clickCallback);
}

void RewardItemIcon::onLayoutLoaded() {
    nameFont_ = nameLabel_->font();
    initWidget(qualityIcon_);
    initWidget(fragmentIcon_);
}

void RewardItemIcon::setLooted(const Looted& reward) {
    constexpr float kTallestName = 28;  // height of two lines of text
    looted_ = reward;
    auto look = control::findDisplayData(reward);
    if (!look) {
        LOG_WARNING("Unknown looted type:%d", int(reward.looted_type()));
        look.emplace();
    }
    setTextWithin(kTallestName, nameLabel_.get(), nameFont_.get(), look->name);
    icon_->setVisible(look->picture.first && !look->isFragment);
    fragmentIcon_->setVisible(look->isFragment);
    qualityIcon_->showQuality(look->quality);
    if (look->isFragment)
        fragmentIcon_->setIconAndQuality(look->picture.first.get(), look->quality);
    else
        control::showPicture(icon_.get(), look->picture);
}

/// Only stages with large monsters or bosses have a special frame. All other types of stages, such as treasures and
/// doors, have the normal one.
void IconBackground::setLook(int levelType, bool enabled) {
    const bool isGuarded = levelType == Level::LARGEMONSTER || levelType == Level::BOSS;
    playTimeline(!enabled ? "disabled" : kButtonLooks[isGuarded ? levelType - 1 : 0]);
}

// --- LevelIcon

void LevelIcon::onLayoutLoaded() {
    initWidget(rewardItemIcon1_);
    initWidget(rewardItemIcon2_);
    initWidget(starRating_);
    initWidget(clearButton_);
    informationRootNode_->scaleChangedCallback = [this](int) { updateWidth(); };
    battleButton_->clickCallback = [this] { safeCallFunction(battleCallback, level_, false); };
    clearButton_->clickCallback = [this] {
        refresh();  // the player's energy may have recovered since the last update
        safeCallFunction(battleCallback, level_, true);
    };
    for (const auto* icon : {&rewardItemIcon1_, &rewardItemIcon2_})
        (*icon)->clickCallback = [this](const auto& reward) { safeCallFunction(rewardItemClickedCallback, reward); };
    setLevelIcon({});
}

void LevelIcon::setLevelIcon(const LevelRef& level) {
    level_ = level;
    rewardsShown_ = false;
    const auto found = level.levelClassId != 0 ? level.information() : nullptr;
    const Information& row = found ? *found : Information::default_instance();
    const bool isConditional = row.conditional_type() != 0;
    levelType_ = row.level_type();
    titleLabel_->setText(row.title());
    setLabel(energyConsumptionLabel_.get(), row.energy_consumption());
    setLabel(playTimesLabel_.get(), 0);
    setLabel(maxPlayTimesLabel_.get(), row.challenge_threshold());
    starRating_->setRating(0);
    if (row.avatar_class_id() != 0)
        control::showPicture(avatar_.get(), utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(
                                                row.avatar_class_id(), asset_mgr::HeroAvatar::kBattle));
    else
        avatar_->setFrame(nullptr);
    limitedLabel_->setVisible(isConditional);
    if (isConditional) limitedLabel_->playTimeline(std::to_string(row.conditional_type()));
    timesRootNode_->setVisible(!isConditional);
    setEnabled(false);
    updateWidth();
}

void LevelIcon::refresh() {
    const auto* const progress = level_.progress();
    const auto row = progress ? level_.information() : nullptr;
    if (!row) return;
    if (row->challenge_threshold() < progress->times)
        LOG_INFO("play times(%u) MUST SMALL then Maximum(%u)!", progress->times, row->challenge_threshold());
    const bool isOpen = progress->state == campaign_data::kNormalState;
    setEnabled(isOpen);
    starRating_->setRating(progress->rating);
    setLabel(playTimesLabel_.get(), progress->times);
    clearButton_->setOffer(isOpen && progress->rating == kAllStars ? level_.battleButtonStatus() : SweepOffer());
}

void LevelIcon::setEnabled(bool enabled) {
    if (!enabled || state() != kHighlight) setState(enabled ? kNormal : kDisabled);
    backgroundTopFrame_->setLook(levelType_, enabled);
    backgroundBottomFrame_->setLook(levelType_, enabled);
    battleButton_->setLook(levelType_, enabled);
    clearButton_->setOffer({});
    utility::setGray(*avatar_, !enabled);
}

// --- Expanding and collapsing

const char* LevelIcon::timelineFor(State before, State now) const {
    return before == kHighlight && now == kNormal ? "normal_from_highlight" : StripIcon::timelineFor(before, now);
}

void LevelIcon::toggle() {
    if (const auto row = level_.information(); row && !std::exchange(rewardsShown_, true)) showRewards(*row);
    setState(state() == kHighlight ? kNormal : kHighlight);
}

void LevelIcon::showRewards(const Information& row) {
    setLabel(experienceLabel_.get(), row.reward_hero_experience());
    setLabelForNumber(coinLabel_.get(), row.reward_coin());
    int place = 0;
    for (const auto* icon : {&rewardItemIcon1_, &rewardItemIcon2_}) {
        const bool isThere = place < row.reward_stuff_size();
        (*icon)->setVisible(isThere);
        if (isThere) (*icon)->setLooted(row.reward_stuff(place));
        ++place;
    }
}

void LevelIcon::updateWidth() {
    const engine::Rect card = iconRootNode_->boundingBox(), information = informationRootNode_->boundingBox();
    const float left = std::min(card.origin.x, information.origin.x);
    setContentSize({std::max(card.right(), information.right()) - left, contentSize().height});
}

}  // namespace qorv::scene::campaign
