// Tests for the popup that opens chests. Its animation and the server's response can finish in either order.
#include "Contract/Game/UserData/ItemUseOutput.pb.h"
#include "TalkingDataSdk.h"
#include "analytics/Record.h"
#include "panel/opening_box/OpeningBoxPanel.h"
#include "panels/Popups.h"

using namespace qorv;
using panel::opening_box::OpeningBoxPanel;
using support::server;
using user_data::PlayerData;

namespace {

// Drives the panel through different orders of events by holding, failing or replacing the
// sandbox's answer to the item request. `openChest()` returns without waiting, so each test
// decides how much of the animation has passed when it looks at the screen. Loot and errors stay
// hidden until the animation has ended, and the waiting text appears if the response is still
// missing then. A retry and an unknown chest go straight to the waiting text.
constexpr const char* kUseItem = "UserData/ItemUse";
constexpr const char* kWaitingText = "正在使用……";
constexpr std::uint32_t kGoldenChest = 17014, kBronzeChest = 17016, kGoldenKey = 17010;
constexpr std::uint32_t kLastChest = 17017;
constexpr double kAnimationSeconds = 2;  // length of the opening animation in seconds, rounded up

class OpeningBox : public Popups {
protected:
    OpeningBox() {
        changePlayer([](auto& player) {
            // Both ends are included, so the player gets 5 of each item from 17010 to 17017, keys
            // as well as chests.
            for (std::uint32_t itemClassId = kGoldenKey; itemClassId <= kLastChest; ++itemClassId)
                sandbox::giveItems(player, itemClassId, 5);
        });
    }
    void openChest(std::uint32_t chestClassId, std::uint32_t count = 1) {
        panel->open(chestClassId, count);
        startOpeningPopup(panel);
    }
    const engine::Ref<OpeningBoxPanel> panel = createNode<OpeningBoxPanel>();
};

TEST_F(OpeningBox, ShowsLootAfterOpeningAnimation) {
    TalkingDataSdk::instance().init();
    analytics::clearCalls();
    openChest(kGoldenChest, 2);
    play(1);
    saveScreenshot("chest-closed");
    // The response has already arrived, as the 5 - 2 = 3 remaining keys show, but the loot must
    // stay hidden while the animation runs.
    EXPECT_EQ(server().countRequests(kUseItem), 1u);
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kGoldenKey), 3u);
    EXPECT_FALSE(sees(kWaitingText));
    EXPECT_FALSE(sees("x4000"));
    play(0.35);
    saveScreenshot("chest-open");
    play(kAnimationSeconds - 1);
    saveScreenshot("chest-several");
    EXPECT_TRUE(sees("x4000"));
    EXPECT_TRUE(sees("圣酒"));
    EXPECT_THAT(analytics::calls(), testing::Contains("onUse 金宝箱 2"));
    tap("确定");
    play(0.5);
    EXPECT_EQ(closeReason, panel::opening_box::kOpened);

    openChest(kBronzeChest);
    ASSERT_TRUE(waitFor("点击任意处继续"));
    saveScreenshot("chest-one");
    tap(engine::Point{30, 200});
    play(0.5);
    EXPECT_EQ(closeReason, panel::opening_box::kOpened);
}

TEST_F(OpeningBox, ShowsWaitingBoxIfResponseIsSlow) {
    server().holdRequests(kUseItem);
    openChest(kBronzeChest);
    playWithoutWaiting(1);
    EXPECT_FALSE(sees(kWaitingText));
    // Now 1 + 2 = 3 seconds have passed, so the animation is over and only the held response is
    // missing.
    playWithoutWaiting(kAnimationSeconds);
    EXPECT_TRUE(sees(kWaitingText));
    server().releaseRequests(kUseItem);
    play(1);
    EXPECT_FALSE(sees(kWaitingText));
    EXPECT_TRUE(sees("x1000"));
}

TEST_F(OpeningBox, RetrySkipsOpeningAnimation) {
    server().setNextError(kUseItem, 9, "服务器正忙");
    openChest(kBronzeChest);
    play(1);
    EXPECT_FALSE(sees("服务器正忙"));
    play(kAnimationSeconds);
    EXPECT_TRUE(sees("服务器正忙"));
    // Holding the second response keeps the popup waiting. Its text is visible after 0.5 seconds,
    // which is too early if the animation were played again.
    server().holdRequests(kUseItem);
    tapInstantly(centerOfText("重试"));
    playWithoutWaiting(0.5);
    EXPECT_TRUE(sees(kWaitingText));
    server().releaseRequests(kUseItem);
    ASSERT_TRUE(waitFor("点击任意处继续"));
    EXPECT_TRUE(sees("x1000"));
    tap(engine::Point{30, 200});
    play(0.5);
    EXPECT_EQ(closeReason, panel::opening_box::kOpened);

    server().setNextError(kUseItem, 9, "服务器正忙");
    openChest(kBronzeChest);
    play(kAnimationSeconds + 1);
    tap("取消");
    play(0.5);
    EXPECT_EQ(closeReason, panel::opening_box::kCancelled);
}

TEST_F(OpeningBox, IgnoresResponseForPreviousChest) {
    server().holdRequests(kUseItem);
    openChest(kGoldenChest);
    playWithoutWaiting(0.5);
    panel->removeFromParent();
    openChest(kBronzeChest);
    playWithoutWaiting(0.5);
    // This releases the responses for both chests. The first one belongs to a popup that was
    // removed, so only the bronze chest's x1000 may appear.
    server().releaseRequests(kUseItem);
    ASSERT_TRUE(waitFor("点击任意处继续"));
    EXPECT_TRUE(sees("x1000"));
    EXPECT_EQ(server().countRequests(kUseItem), 2u);
}

TEST_F(OpeningBox, StaysClosedWithoutItsKey) {
    // One more chest makes 5 + 1 = 6, while the keys stay at 5. Opening 6 must fail as a whole, so
    // all 6 chests are still there at the end.
    changePlayer([](auto& player) { sandbox::giveItems(player, kBronzeChest, 1); });
    openChest(kBronzeChest, 6);
    play(kAnimationSeconds + 1);
    saveScreenshot("chest-no-key");
    EXPECT_TRUE(sees("铜钥匙不足"));
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kBronzeChest), 6u);
}

TEST_F(OpeningBox, EmptyChestClosesPopup) {
    // A default-constructed response contains no loot, so the popup must close without a tap.
    server().setNextResponse(kUseItem, pb::contract::game::user_data::ItemUseOutput());
    openChest(kBronzeChest);
    play(kAnimationSeconds + 1);
    EXPECT_EQ(closeReason, panel::opening_box::kOpened);
}

TEST_F(OpeningBox, UnknownChestSkipsOpeningAnimation) {
    server().holdRequests(kUseItem);
    constexpr std::uint32_t kUnknownChest = 17045;
    openChest(kUnknownChest);
    playWithoutWaiting(0.5);
    EXPECT_TRUE(sees(kWaitingText));
    server().releaseRequests(kUseItem);
    play(1);
    EXPECT_EQ(closeReason, panel::opening_box::kOpened);
}

}  // namespace
