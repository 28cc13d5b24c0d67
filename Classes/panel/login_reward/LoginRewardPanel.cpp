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
    const auto look = control::findDisplayData(loot);
    if (!look) LOG_WARNING("Can't find information for loot type:%d class id:%u", kind, loot.item_class_id());

    const bool isFragment = look && look->isFragment;
    icon_->setVisible(look && !isFragment);
    fragmentIcon_->setVisible(isFragment);
    if (isFragment) fragmentIcon_->setIconAndQuality(look->picture.first.get(), look->quality);
    if (look && !isFragment) control::showPicture(icon_.get(), look->picture);

    if (kind == HERO || kind == EQUIPMENT || kind == SKILL) return playTimeline("icon");
    const bool isCoin = kind == ITEM && loot.item_class_id() == kCoin;
    setLabel((isCoin ? longLabel_ : shortLabel_).get(), loot.quantity(), isCoin ? "" : "x");
    playTimeline(isCoin ? "icon_long_label" : "icon_short_label");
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
    int shown = 0;
    for (RewardIcon* const icon : {item1_.get(), item2_.get(), item3_.get(), item4_.get(), item5_.get()}) {
        icon->setVisible(shown < rewards.loots_size());
        if (shown < rewards.loots_size()) icon->setLooted(rewards.loots(shown++));
    }
    setStatus(rewards.status());
}

void RewardBar::setStatus(int status) {
    playTimeline(status == RewardLogin::UNAVAILABLE ? "normal" : "highlight");
    acceptButton_->setVisible(status == RewardLogin::AVAILABLE);
    acceptIcon_->setVisible(status == RewardLogin::AVAILABLE);
    acceptedIcon_->setVisible(status == RewardLogin::TAKEN);
}

void RewardBar::accept() {
    setStatus(RewardLogin::TAKEN);
    safeCallFunction(acceptCallback);
}

// --- LoginRewardUi

void LoginRewardUi::onLayoutLoaded() {
    for (auto* const bar :
         {&rewardBar1_, &rewardBar2_, &rewardBar3_, &rewardBar4_, &rewardBar5_, &rewardBar6_, &rewardBar7_}) {
        initWidget(*bar);
        (*bar)->acceptCallback = [this] { onAccepted(); };
    }
}

void LoginRewardUi::setRewards(const RewardLogin& rewards) {
    int day = 0;
    for (const auto* const bar :
         {&rewardBar1_, &rewardBar2_, &rewardBar3_, &rewardBar4_, &rewardBar5_, &rewardBar6_, &rewardBar7_})
        if (day < rewards.rewards_for_days_size()) (*bar)->setReward(rewards.rewards_for_days(day++));
    isWaiting_ = std::any_of(rewards.rewards_for_days().begin(), rewards.rewards_for_days().begin() + day,
                             [](const auto& one) { return one.status() == RewardLogin::AVAILABLE; });
}

void LoginRewardUi::onEnterAnimationFinished() { SoundManager::instance().playUiEffect(SoundManager::kGain); }

void LoginRewardUi::onAccepted() {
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
    if (!view()->isWaiting() && view()->isPopupOpen()) view()->closeWithReason(0);
    return true;
}

}  // namespace qorv::panel::login_reward
