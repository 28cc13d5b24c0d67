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

constexpr const char* kUse = "UserData/ItemUse";
constexpr const char* kWaiting = "正在使用……";
constexpr std::uint32_t kGolden = 17014, kBronze = 17016, kGoldenKey = 17010;
constexpr double kShow = 2;  // length of the opening animation in seconds, rounded up

class OpeningBox : public Popups {
protected:
    OpeningBox() {
        change([](auto& player) {
            for (std::uint32_t item = kGoldenKey; item <= 17017; ++item) sandbox::giveItems(player, item, 5);
        });
    }
    void open(std::uint32_t chest, std::uint32_t count = 1) {
        panel->open(chest, count);
        add(panel);
    }
    const engine::Ref<OpeningBoxPanel> panel = createNode<OpeningBoxPanel>();
};

TEST_F(OpeningBox, ShowsLootAfterOpeningAnimation) {
    TalkingDataSdk::instance().init();
    analytics::forgetCalls();
    open(kGolden, 2);
    play(1);
    picture("chest-closed");
    EXPECT_EQ(server().countRequests(kUse), 1u);
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kGoldenKey), 3u);
    EXPECT_FALSE(sees(kWaiting));
    EXPECT_FALSE(sees("x4000"));
    play(0.35);
    picture("chest-open");
    play(kShow - 1);
    picture("chest-several");
    EXPECT_TRUE(sees("x4000"));
    EXPECT_TRUE(sees("圣酒"));
    EXPECT_THAT(analytics::calls(), testing::Contains("onUse 金宝箱 2"));
    tap("确定");
    play(0.5);
    EXPECT_EQ(closed, 11);

    open(kBronze);
    ASSERT_TRUE(waitFor("点击任意处继续"));
    picture("chest-one");
    tap(engine::Point{30, 200});
    play(0.5);
    EXPECT_EQ(closed, 11);
}

TEST_F(OpeningBox, ShowsWaitingBoxIfResponseIsSlow) {
    server().holdResponses(kUse);
    open(kBronze);
    pass(1);
    EXPECT_FALSE(sees(kWaiting));
    pass(kShow);
    EXPECT_TRUE(sees(kWaiting));
    server().releaseResponses(kUse);
    play(1);
    EXPECT_FALSE(sees(kWaiting));
    EXPECT_TRUE(sees("x1000"));
}

TEST_F(OpeningBox, RetrySkipsOpeningAnimation) {
    server().setNextError(kUse, 9, "服务器正忙");
    open(kBronze);
    play(1);
    EXPECT_FALSE(sees("服务器正忙"));
    play(kShow);
    EXPECT_TRUE(sees("服务器正忙"));
    server().holdResponses(kUse);
    press(middle("重试"));
    pass(0.5);
    EXPECT_TRUE(sees(kWaiting));
    server().releaseResponses(kUse);
    ASSERT_TRUE(waitFor("点击任意处继续"));
    EXPECT_TRUE(sees("x1000"));
    tap(engine::Point{30, 200});
    play(0.5);
    EXPECT_EQ(closed, 11);

    server().setNextError(kUse, 9, "服务器正忙");
    open(kBronze);
    play(kShow + 1);
    tap("取消");
    play(0.5);
    EXPECT_EQ(closed, 10);
}

TEST_F(OpeningBox, IgnoresResponseForPreviousChest) {
    server().holdResponses(kUse);
    open(kGolden);
    pass(0.5);
    panel->removeFromParent();
    open(kBronze);
    pass(0.5);
    server().releaseResponses(kUse);
    ASSERT_TRUE(waitFor("点击任意处继续"));
    EXPECT_TRUE(sees("x1000"));
    EXPECT_EQ(server().countRequests(kUse), 2u);
}

TEST_F(OpeningBox, StaysClosedWithoutItsKey) {
    change([](auto& player) { sandbox::giveItems(player, kBronze, 1); });
    open(kBronze, 6);
    play(kShow + 1);
    picture("chest-no-key");
    EXPECT_TRUE(sees("铜钥匙不足"));
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kBronze), 6u);
}

TEST_F(OpeningBox, EmptyChestClosesPopup) {
    server().setNextResponse(kUse, pb::contract::game::user_data::ItemUseOutput());
    open(kBronze);
    play(kShow + 1);
    EXPECT_EQ(closed, 11);
}

TEST_F(OpeningBox, UnknownChestSkipsOpeningAnimation) {
    server().holdResponses(kUse);
    open(17045);
    pass(0.5);
    EXPECT_TRUE(sees(kWaiting));
    server().releaseResponses(kUse);
    play(1);
    EXPECT_EQ(closed, 11);
}

}  // namespace
