// Tests for message boxes. Each box must report exactly one button press, and no box may remain on screen.
#include "Entity/Common/CommonTypes.pb.h"
#include "asset_mgr/Avatars.h"
#include "interface/Screen.h"
#include "user_data/PlayerData.h"

using namespace qorv;
using MessageBox = panel::message_box::MessageBoxWithButton;

namespace {

class MessageBoxes : public Interface {};

TEST_F(MessageBoxes, DoubleTapCallsCallbackOnce) {
    int callbackCalls = 0;
    auto* const box = screen->showQuestionMessageBox("要出售吗？");
    box->setButton(MessageBox::kOk, true, "出售");
    box->setButton(MessageBox::kCancel, true, "算了");
    box->setCallback([&](MessageBox::Buttons button) {
        EXPECT_EQ(button, MessageBox::kOk);
        ++callbackCalls;
    });
    play(0.3);
    saveScreenshot("box-question");
    const engine::Point buttonCenter = centerOfText("出售");
    tapInstantly(buttonCenter);
    tapInstantly(buttonCenter);
    EXPECT_EQ(callbackCalls, 1);
    play(0.3);
    EXPECT_FALSE(sees("要出售吗"));
}

TEST_F(MessageBoxes, ShrinksLongTextToFitAboveButtons) {
    const std::string sentence = "服务器正在维护，预计于今天下午三点整重新开放。";
    std::string longText;
    for (int i = 0; i < 8; ++i) longText += sentence;
    for (const std::string& text : {longText, sentence}) {
        screen->showRetryMessageBox(text, nullptr, true);
        play(0.3);
        const engine::TextLabel* const label = find(sentence);
        ASSERT_TRUE(label);
        EXPECT_GT(label->toWorldSpace({0, 0}).y, centerOfText("重试").y + 18);
        const bool isShrunk = label->font()->lineHeight() < engine::Font::load("", 13)->lineHeight();
        EXPECT_EQ(isShrunk, text == longText);
        screen->removeMessageBox();
        play(0.5);
    }
}

TEST_F(MessageBoxes, BlocksTouchesBelowUntilClosed) {
    screen->showWaitingMessageBox("请稍候……");
    play(0.3);
    saveScreenshot("box-waiting");
    tapInstantly({10, 10});
    EXPECT_EQ(screen->touches, 0);
    screen->removeMessageBox();
    tapInstantly({10, 10});
    EXPECT_EQ(screen->touches, 0) << "the box must block touches until it has closed";
    play(0.5);
    tapInstantly({10, 10});
    EXPECT_EQ(screen->touches, 1);
}

TEST_F(MessageBoxes, NotificationClosesAfterTimeoutOrTouch) {
    int closedNotifications = 0;
    screen->showWaitingMessageBox("请稍候……");
    screen->showNotification("已完成")->removedCallback = [&] { ++closedNotifications; };
    play(0.4);
    saveScreenshot("box-notification");
    EXPECT_FALSE(sees("请稍候")) << "a notification must replace a waiting box";
    play(2.2);
    EXPECT_FALSE(sees("已完成"));
    EXPECT_EQ(closedNotifications, 1);

    screen->showNotification("再一次")->removedCallback = [&] { ++closedNotifications; };
    play(0.4);
    tapInstantly({240, 100});
    tapInstantly({10, 10});
    EXPECT_EQ(screen->touches, 1) << "a notification must not block touches while it closes";
    play(3);
    EXPECT_EQ(closedNotifications, 2);
}

TEST_F(MessageBoxes, ClosingAllKeepsBoxesOpenedByCallbacks) {
    int notificationCount = 0;
    const std::function<void()> showNext = [&] {
        ++notificationCount;
        if (notificationCount == 10) return;
        screen->showNotification("第" + std::to_string(notificationCount) + "条")->removedCallback = showNext;
    };
    screen->showQuestionMessageBox("要出售吗？");
    showNext();
    screen->removeMessageBox();
    EXPECT_EQ(notificationCount, 2);
    play(0.4);
    EXPECT_FALSE(sees("要出售吗"));
    EXPECT_TRUE(sees("第2条"));
}

TEST_F(MessageBoxes, BoxClosedBeforeSceneStartsStaysHidden) {
    Owned<Screen> nextScreen = uniqued_from_object(createNode<Screen>());
    nextScreen->showWaitingMessageBox("请稍候……");
    nextScreen->removeMessageBox();
    engine::Director::instance().replace(nextScreen.get());
    play(0.2);
    EXPECT_FALSE(sees("请稍候"));
    tapInstantly({10, 10});
    EXPECT_EQ(nextScreen->touches, 1);
}

TEST_F(MessageBoxes, ReusedBoxDropsPreviousCallback) {
    screen->showConfirmMessageBox("第一")->setCallback([](auto) { FAIL(); });
    screen->removeMessageBox();
    play(0.5);
    screen->showConfirmMessageBox("第二");
    play(0.3);
    tapInstantly({240, 300});
    play(0.5);
    EXPECT_FALSE(sees("第二")) << "a button must close the box even without a callback";
}

TEST_F(MessageBoxes, ShowsTopUpGiftsBeforeFirstPayment) {
    user_data::schema::Player_Status status;
    status.set_is_first_time_charge(true);
    user_data::PlayerData::instance().updateWithStatus(status);
    screen->showNoEnoughMoneyMessageBox(pb::entity::common::DIAMOND);
    play(0.5);
    saveScreenshot("box-first-gifts");
    EXPECT_TRUE(sees("银铠统领"));
    tapInstantly(centerOfText("取消"));
    play(0.5);

    status.set_is_first_time_charge(false);
    user_data::PlayerData::instance().updateWithStatus(status);
    screen->showNoEnoughMoneyMessageBox(pb::entity::common::DIAMOND);
    play(0.3);
    EXPECT_FALSE(sees("银铠统领"));
    EXPECT_TRUE(sees("钻石不足"));
    screen->removeMessageBox();
    play(0.5);
    screen->showNoEnoughMoneyMessageBox(pb::entity::common::MONEY);
    EXPECT_EQ(screen->getMessageBoxFromContainer(), nullptr);
}

TEST_F(MessageBoxes, PurchaseBoxShowsPriceAndStock) {
    auto* const box = screen->showPurchaseConfirmMessageBox();
    auto* const icon = utility::Singleton<asset_mgr::ItemAvatarManager>::instance().avatarForId(17043, 0);
    box->setDisplayParam({.lootType = pb::entity::common::ITEM,
                          .name = "英雄召集令",
                          .stock = 3,
                          .icon = icon,
                          .purchaseCount = 2,
                          .price = 12800,
                          .quality = pb::entity::common::A,
                          .currencyType = pb::entity::common::DIAMOND});
    play(0.3);
    saveScreenshot("box-purchase");
    EXPECT_TRUE(sees("12,800"));
    EXPECT_TRUE(sees("已拥有：3"));
    box->setDisplayParam({.lootType = pb::entity::common::SOUL, .name = "英魂", .icon = icon});
    play(0.1);
    EXPECT_FALSE(sees("已拥有"));
}

}  // namespace
