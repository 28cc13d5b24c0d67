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
    static void bind(Binding<RewardIcon>& b) {
        b.members({BOUND(icon_), BOUND(longLabel_), BOUND(shortLabel_), BOUND(fragmentIcon_)});
        b.embeds<control::FragmentIcon>();
    }
    void onLayoutLoaded() { initWidget(fragmentIcon_); }
    void setLooted(const pb::entity::common::Looted& loot);

private:
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> longLabel_;
    Owned<engine::TextLabel> shortLabel_;
    Owned<control::FragmentIcon> fragmentIcon_;
};

/// Row with the rewards for one day and a button to accept them.
class RewardBar : public LayoutWidget<RewardBar, engine::Layer> {
public:
    static constexpr auto kClass = "panel::login_reward::RewardBar";
    static void bind(Binding<RewardBar>& b) {
        b.members({BOUND(acceptButton_), BOUND(acceptIcon_), BOUND(acceptedIcon_), BOUND(item1_), BOUND(item2_),
                   BOUND(item3_), BOUND(item4_), BOUND(item5_)});
        b.handlers({{"onAcceptButtonClicked", &RewardBar::accept}});
        b.embeds<RewardIcon, control::Buttons<kPopupControls>>();
    }
    std::function<void()> acceptCallback;

    void onLayoutLoaded();
    void setReward(const pb::entity::game::reward_data::RewardLogin_Rewards& rewards);

private:
    void accept();
    void setStatus(int status);
    Owned<engine::Node> acceptButton_;
    Owned<engine::Node> acceptIcon_;
    Owned<engine::Node> acceptedIcon_;
    Owned<RewardIcon> item1_, item2_, item3_, item4_, item5_;
};

/// View of the popup. The buttons that accept rewards don't send a request, because the server has already awarded the
/// rewards. These buttons only update the display.
class LoginRewardUi : public message_box::PopupWithMessageBoxes<LoginRewardUi> {
public:
    static constexpr auto kClass = "panel::login_reward::LoginRewardUi";
    static constexpr auto kLayout = "interface/%s/login_reward_panel/login_reward_ui";
    static void bind(Binding<LoginRewardUi>& b) {
        b.members({BOUND(rewardBar1_), BOUND(rewardBar2_), BOUND(rewardBar3_), BOUND(rewardBar4_), BOUND(rewardBar5_),
                   BOUND(rewardBar6_), BOUND(rewardBar7_)});
        b.embeds<RewardBar>();
    }
    void onLayoutLoaded();
    void setRewards(const pb::entity::game::reward_data::RewardLogin& rewards);
    /// Returns whether there is a reward that the player can accept. If not, a tap anywhere closes the popup.
    bool isWaiting() const { return isWaiting_; }

private:
    void onEnterAnimationFinished() override;
    void onAccepted();
    void scheduledClose(float) { closeWithReason(0); }
    Owned<RewardBar> rewardBar1_, rewardBar2_, rewardBar3_, rewardBar4_, rewardBar5_, rewardBar6_, rewardBar7_;
    bool isWaiting_ = false;
};

class LoginRewardPanel : public control::popup_panel::DefaultPanel<LoginRewardUi, kPopups> {
public:
    using DefaultPanel::init;
    bool init(const std::shared_ptr<const pb::entity::game::reward_data::RewardLogin>& reward);
    bool onTouchBegan(const engine::Touch& touch) override;
};

}  // namespace qorv::panel::login_reward
