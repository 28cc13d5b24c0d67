// Popup with the login rewards for seven days. The player receives one day's rewards with each daily login.
#pragma once
#include <memory>

#include "control/Icons.h"
#include "panel/message_box/PopupWithMessageBoxes.h"

namespace qorv::pb::entity::game::reward_data {
class RewardLogin;
class RewardLogin_Rewards;
}  // namespace qorv::pb::entity::game::reward_data

namespace qorv::panel::login_reward {

/// Icon of one reward, with its quantity.
class RewardIcon : public LayoutWidget<RewardIcon> {
public:
    static constexpr auto kClass = "panel::login_reward::RewardIcon";
    static void bind(Binding<RewardIcon>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(longLabel_), LAYOUT_MEMBER(shortLabel_),
                         LAYOUT_MEMBER(fragmentIcon_)});
        binding.widgetClasses<control::FragmentIcon>();
    }
    void onLayoutLoaded() { initWidget(fragmentIcon_); }
    void setLooted(const pb::entity::common::Looted& loot);

private:
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> longLabel_;
    Owned<engine::TextLabel> shortLabel_;
    Owned<control::FragmentIcon> fragmentIcon_;
};

/// Row with the rewards for one day and a button to claim them.
class RewardBar : public LayoutWidget<RewardBar, engine::Layer> {
public:
    static constexpr auto kClass = "panel::login_reward::RewardBar";
    static void bind(Binding<RewardBar>& binding) {
        binding.members({LAYOUT_MEMBER(acceptButton_), LAYOUT_MEMBER(acceptIcon_), LAYOUT_MEMBER(acceptedIcon_),
                         LAYOUT_MEMBER(item1_), LAYOUT_MEMBER(item2_), LAYOUT_MEMBER(item3_), LAYOUT_MEMBER(item4_),
                         LAYOUT_MEMBER(item5_)});
        binding.handlers({{"onAcceptButtonClicked", &RewardBar::acceptRewards}});
        binding.widgetClasses<RewardIcon, control::Buttons<TouchPriority::kPopupControls>>();
    }
    std::function<void()> acceptCallback;

    void onLayoutLoaded();
    void setReward(const pb::entity::game::reward_data::RewardLogin_Rewards& rewards);

private:
    void acceptRewards();
    void setStatus(int status);
    Owned<engine::Node> acceptButton_;
    Owned<engine::Node> acceptIcon_;
    Owned<engine::Node> acceptedIcon_;
    Owned<RewardIcon> item1_, item2_, item3_, item4_, item5_;
};

/// View of the login reward popup. The buttons for claiming rewards only update the display. They send no request,
/// because the server has already awarded the rewards.
class LoginRewardUi : public message_box::PopupWithMessageBoxes<LoginRewardUi> {
public:
    static constexpr auto kClass = "panel::login_reward::LoginRewardUi";
    static constexpr auto kLayout = "interface/%s/login_reward_panel/login_reward_ui";
    static void bind(Binding<LoginRewardUi>& binding) {
        binding.members({LAYOUT_MEMBER(rewardBar1_), LAYOUT_MEMBER(rewardBar2_), LAYOUT_MEMBER(rewardBar3_),
                         LAYOUT_MEMBER(rewardBar4_), LAYOUT_MEMBER(rewardBar5_), LAYOUT_MEMBER(rewardBar6_),
                         LAYOUT_MEMBER(rewardBar7_)});
        binding.widgetClasses<RewardBar>();
    }
    void onLayoutLoaded();
    void setRewards(const pb::entity::game::reward_data::RewardLogin& rewards);
    /// Returns whether there is a reward to claim. If not, a tap anywhere closes the popup.
    bool hasAvailableReward() const { return hasAvailableReward_; }

private:
    void onEnterAnimationFinished() override;
    void onRewardsAccepted();
    void scheduledClose(float) { closeWithReason(kAnyReason); }
    Owned<RewardBar> rewardBar1_, rewardBar2_, rewardBar3_, rewardBar4_, rewardBar5_, rewardBar6_, rewardBar7_;
    bool hasAvailableReward_ = false;
};

class LoginRewardPanel : public control::popup_panel::DefaultPanel<LoginRewardUi, TouchPriority::kPopups> {
public:
    using DefaultPanel::init;
    bool init(const std::shared_ptr<const pb::entity::game::reward_data::RewardLogin>& reward);
    bool onTouchBegan(const engine::Touch& touch) override;
};

}  // namespace qorv::panel::login_reward
