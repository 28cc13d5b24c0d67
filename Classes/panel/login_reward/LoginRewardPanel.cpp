#include "panel/login_reward/LoginRewardPanel.h"

#include <algorithm>

#include "Entity/Game/RewardData/RewardLogin.pb.h"
#include "control/DisplayData.h"
#include "user_data/ItemData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv::panel::login_reward {

LAYOUT_CLASS(LoginRewardUi);
LAYOUT_CLASS(RewardBar, "normal", "highlight");
LAYOUT_CLASS(RewardIcon, "icon", "icon_short_label", "icon_long_label");

using pb::entity::common::Looted;
using pb::entity::game::reward_data::RewardLogin;
using pb::entity::game::reward_data::RewardLogin_Rewards;
using utility::SoundManager;

void RewardIcon::setLooted(const Looted& loot) {
    using namespace pb::entity::common;
    const int kind = loot.looted_type();
    const auto displayData = control::findDisplayData(loot);
    if (!displayData) LOG_WARNING("Can't find information for loot type:%d class id:%u", kind, loot.item_class_id());

    const bool isFragment = displayData && displayData->isFragment;
    const bool isWholeItem = displayData && !isFragment;
    fragmentIcon_->setVisible(isFragment);
    icon_->setVisible(isWholeItem);
    if (isFragment) fragmentIcon_->setIconAndQuality(displayData->picture.first.get(), displayData->quality);
    if (isWholeItem) control::showPicture(icon_.get(), displayData->picture);

    // Show no quantity for heroes, equipment and skills, because it is always 1.
    if (kind == HERO || kind == EQUIPMENT || kind == SKILL) return playTimeline("icon");
    const bool isCoin = kind == ITEM && loot.item_class_id() == kCoin;
    if (isCoin) {
        setLabel(longLabel_.get(), loot.quantity());
        playTimeline("icon_long_label");
    } else {
        setLabel(shortLabel_.get(), loot.quantity(), "x");
        playTimeline("icon_short_label");
    }
}

// --- RewardBar

void RewardBar::onLayoutLoaded() {
    for (RewardIcon* const icon : {item1_.get(), item2_.get(), item3_.get(), item4_.get(), item5_.get()}) {
        icon->onLayoutLoaded();
        icon->setVisible(false);
    }
    setStatus(RewardLogin::UNAVAILABLE);
}

void RewardBar::setReward(const RewardLogin_Rewards& rewards) {
    int lootIndex = 0;
    for (RewardIcon* const icon : {item1_.get(), item2_.get(), item3_.get(), item4_.get(), item5_.get()}) {
        const bool hasLoot = lootIndex < rewards.loots_size();
        icon->setVisible(hasLoot);
        if (hasLoot) icon->setLooted(rewards.loots(lootIndex));
        ++lootIndex;
    }
    setStatus(rewards.status());
}

void RewardBar::setStatus(int status) {
    playTimeline(status == RewardLogin::UNAVAILABLE ? "normal" : "highlight");
    acceptButton_->setVisible(status == RewardLogin::AVAILABLE);
    acceptIcon_->setVisible(status == RewardLogin::AVAILABLE);
    acceptedIcon_->setVisible(status == RewardLogin::TAKEN);
}

void RewardBar::acceptRewards() {
    // Only update the display: the server has already awarded the rewards.
    setStatus(RewardLogin::TAKEN);
    safeCallFunction(acceptCallback);
}

// --- LoginRewardUi

void LoginRewardUi::onLayoutLoaded() {
    for (auto* const bar :
         {&rewardBar1_, &rewardBar2_, &rewardBar3_, &rewardBar4_, &rewardBar5_, &rewardBar6_, &rewardBar7_}) {
        initWidget(*bar);
        (*bar)->acceptCallback = [this] { onRewardsAccepted(); };
    }
}

void LoginRewardUi::setRewards(const RewardLogin& rewards) {
    hasAvailableReward_ = false;
    int dayIndex = 0;
    for (const auto* const bar :
         {&rewardBar1_, &rewardBar2_, &rewardBar3_, &rewardBar4_, &rewardBar5_, &rewardBar6_, &rewardBar7_}) {
        if (dayIndex == rewards.rewards_for_days_size()) break;
        const RewardLogin_Rewards& rewardsOfDay = rewards.rewards_for_days(dayIndex);
        (*bar)->setReward(rewardsOfDay);
        if (rewardsOfDay.status() == RewardLogin::AVAILABLE) hasAvailableReward_ = true;
        ++dayIndex;
    }
}

void LoginRewardUi::onEnterAnimationFinished() { SoundManager::instance().playUiEffect(SoundManager::kGain); }

void LoginRewardUi::onRewardsAccepted() {
    constexpr float kSecondsShown = 1;
    showNotification(utility::localizedString("REWARD_TAKEN"));
    scheduleOnce(&LoginRewardUi::scheduledClose, kSecondsShown);
}

bool LoginRewardPanel::init(const std::shared_ptr<const RewardLogin>& reward) {
    if (!DefaultPanel::init()) return false;
    view()->setRewards(*reward);
    return true;
}

bool LoginRewardPanel::onTouchBegan(const engine::Touch&) {
    // If there is a reward to claim, the player must tap its button. Otherwise, a tap anywhere closes the popup.
    if (!view()->hasAvailableReward() && view()->isPopupOpen()) view()->closeWithReason(Ui::kAnyReason);
    return true;
}

}  // namespace qorv::panel::login_reward
