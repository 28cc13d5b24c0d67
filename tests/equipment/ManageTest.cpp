// Tests for the equipment scene: its tabs, the buttons in its rows, and assembling or selling fragments.
#include "Contract/Game/UserData/ItemSellInput.pb.h"
#include "equipment/EquipmentScene.h"
#include "mission/MissionFlow.h"
#include "scene/enhance/EnhanceScene.h"
#include "scene/town/TownScene.h"

using namespace qorv;
using pb::contract::game::user_data::ItemSellInput;

namespace {

constexpr const char *kSellPath = "UserData/ItemSell", *kAssemblePath = "UserData/EquipmentSynthesis";

using ManageScene = InEquipmentScene;

TEST_F(ManageScene, EachTabListsItsOwnCategory) {
    giveEquipment({kBronze, kDawnSword, kJerkin});
    setFragments({{kBronze, 5}, {kBow, 12}, {kDawnArmour, 49}});
    enter();
    saveScreenshot("weapons");
    EXPECT_EQ(visibleTextsFromTop({"青铜剑", "晨曦长剑", "皮甲"}), (std::vector<std::string>{"晨曦长剑", "青铜剑"}));
    openTab("防具");
    saveScreenshot("armour");
    EXPECT_TRUE(sees("皮甲"));
    EXPECT_FALSE(sees("青铜剑"));
    openTab("饰品");
    saveScreenshot("accessories");
    EXPECT_TRUE(sees("还没有饰品。"));
    openTab("碎片");
    saveScreenshot("fragments");
    EXPECT_FALSE(sees("还没有饰品。"));
    EXPECT_EQ(visibleTextsFromTop({"青铜剑", "鹰羽弓", "晨曦战甲"}),
              (std::vector<std::string>{"青铜剑", "晨曦战甲", "鹰羽弓"}))
        << "fragments that can be assembled must come first, then the best quality";
}

TEST_F(ManageScene, LastTappedTabIsShown) {
    giveEquipment({kJerkin});
    enter();
    EXPECT_TRUE(sees("还没有武器。"));
    play(2.5);
    tapInstantly(centerOfText("饰品"));
    playWithoutWaiting(0.05);
    tapInstantly(centerOfText("防具"));
    play(1);
    EXPECT_TRUE(sees("皮甲"));
    EXPECT_FALSE(sees("还没有饰品。"));
    EXPECT_FALSE(sees("还没有武器。"));
}

TEST_F(ManageScene, KeepsTabAndScrollPositionAfterEnhancing) {
    giveEquipment({kJerkin, kJerkin, kJerkin, kDawnArmour, kJerkin, kJerkin, kJerkin, kJerkin});
    enter();
    openTab("防具");
    const float initialPosition = scrollPosition();
    drag({200, 60}, {200, 180});
    const float oldPosition = scrollPosition();
    EXPECT_GT(oldPosition, initialPosition + 50);
    tap("强化");
    ASSERT_TRUE(playUntil([] { return scene<scene::enhance::Scene>() != nullptr; }));
    play(1);
    tap(kBackButton);
    ASSERT_TRUE(playUntil([] { return scene<Manage>() != nullptr; }));
    play(1);
    saveScreenshot("armour-again");
    EXPECT_EQ(scrollPosition(), oldPosition);
    EXPECT_TRUE(sees("皮甲"));
    EXPECT_FALSE(sees("还没有武器。")) << "the weapons tab must not be shown";
    tap(kBackButton);
    ASSERT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
    enter();
    EXPECT_TRUE(sees("还没有武器。"));
}

TEST_F(ManageScene, AssemblesFragmentsIntoEquipment) {
    setFragments({{kDagger, 65}, {kBronze, 5}, {kStaff, 2}});
    enter();
    openTab("碎片");
    EXPECT_TRUE(sees("65/30"));
    tap("影牙");
    play(0.5);
    saveScreenshot("fragment");
    tap("合成");
    ASSERT_TRUE(waitFor("收下"));
    play(1);
    saveScreenshot("assembled");
    tap("收下");
    play(1);
    EXPECT_TRUE(sees("35/30")) << "the row must stay in place and show the remaining fragments";

    tap(assembleButton("青铜剑"));
    ASSERT_TRUE(waitFor("收下"));
    play(1);
    tap("收下");
    play(1);
    EXPECT_FALSE(sees("青铜剑"));
    tap(assembleButton("橡木法杖"));
    EXPECT_EQ(support::server().countRequests(kAssemblePath), 2u)
        << "two of ten fragments are not enough to assemble the staff";
    constexpr engine::Point kCloseDetails{455, 285};
    tap(kCloseDetails);
    openTab("武器");
    EXPECT_TRUE(sees("影牙"));
    EXPECT_TRUE(sees("青铜剑"));
}

TEST_F(ManageScene, TabChangeKeepsRetryBoxOfFailedRequest) {
    giveEquipment({kJerkin});
    setFragments({{kBronze, 5}});
    // Switch to a tab with equipment (armour), then to an empty one (accessories).
    for (const char* const tab : {"防具", "饰品"}) {
        enter();
        openTab("碎片");
        const engine::Point button = assembleButton("青铜剑");
        support::server().setNextError(kAssemblePath, 9, "服务器正忙");
        tapInstantly(centerOfText(tab));
        playWithoutWaiting(0.05);
        tapInstantly(button);  // the old list is still sliding out, so its button still works
        play(3);
        saveScreenshot(std::string("retry-") + tab);
        EXPECT_TRUE(sees("服务器正忙")) << tab;
    }
    tap("重试");
    EXPECT_TRUE(waitFor("收下"));
}

TEST_F(ManageScene, SellsSelectedNumberOfFragments) {
    setFragments({{kDagger, 12}, {kBronze, 1}});
    enter();
    openTab("碎片");
    const unsigned oldCoins = coins();
    tap(sellButton("影牙"));
    play(0.5);
    saveScreenshot("how-many");
    tap("取消");
    play(0.5);
    EXPECT_EQ(support::server().countRequests(kSellPath), 0u);

    tap(sellButton("影牙"));
    play(0.5);
    support::server().setNextError(kSellPath, 9, "服务器正忙");
    tap("确定");
    ASSERT_TRUE(waitFor("服务器正忙"));
    tap("重试");
    ASSERT_TRUE(waitFor("获得 80 金币。"));
    saveScreenshot("sold");
    const auto input = support::server().lastRequest<ItemSellInput>(kSellPath);
    const auto& saleData = input.data();
    EXPECT_EQ(saleData.item_class_id(), kDagger);
    EXPECT_EQ(saleData.item_count(), 1u);
    EXPECT_FALSE(saleData.has_item_type());
    EXPECT_EQ(coins(), oldCoins + 80);
    play(2.5);
    EXPECT_TRUE(sees("11/30"));

    tap(sellButton("青铜剑"));
    play(0.5);
    tap("确定");
    ASSERT_TRUE(waitFor("获得 20 金币。"));
    EXPECT_FALSE(sees("青铜剑"));
}

TEST_F(ManageScene, TutorialLeadsFromTownToEnhancement) {
    giveEquipment({kDawnSword}, 150);
    giveEquipment({kBronze, kJerkin});
    mission::MissionFlow::instance().put(
        std::make_shared<mission::EnableFeature>(pb::entity::game::event_data::EQUIPMENT_UPGRADE), true);
    screen = nullptr;
    engine::Director::instance().replace(createNode<scene::town::Scene>(scene::town::ViewOption::kPlain));
    ASSERT_TRUE(waitFor("装备可以强化了。点击“装备”。"));
    tap("装备");
    ASSERT_TRUE(waitFor("点击“强化”，让这件武器更强。"));
    play(1);
    saveScreenshot("lesson");
    tap(kBackButton);
    constexpr engine::Point kArmourTab{112, 248}, kEnhanceButton{398, 52};
    tap(kArmourTab);  // ignored: the player can't open another tab during the tutorial
    tap("青铜剑");
    EXPECT_TRUE(scene<Manage>());
    EXPECT_TRUE(sees("青铜剑"));
    tap("强化");
    ASSERT_TRUE(waitFor("每次强化都会让炉火升温。点击“强化”试试。"));
    play(1);
    saveScreenshot("lesson-forge");
    tap(kEnhanceButton);  // tapped by position, because the scene's title has the same text
    ASSERT_TRUE(waitFor("点击任意处继续"));
    EXPECT_GT(user_data::PlayerData::instance().equipmentForId(2)->message().level(), 1u);
}

TEST_F(ManageScene, TutorialDoesNotBlockPlayerWithoutWeapon) {
    giveEquipment({kJerkin});
    enter(routes::toEquipmentTutorial);
    play(3);
    openTab("防具");
    tap("皮甲");
    play(0.6);
    EXPECT_TRUE(sees("获取途径"));
}

}  // namespace
