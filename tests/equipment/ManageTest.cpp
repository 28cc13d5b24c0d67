// Tests for the equipment scene: its tabs, the buttons in its rows, and assembling or selling fragments.
#include "Contract/Game/UserData/ItemSellInput.pb.h"
#include "equipment/Depot.h"
#include "mission/MissionFlow.h"
#include "scene/enhance/EnhanceScene.h"
#include "scene/town/TownScene.h"

using namespace qorv;
using pb::contract::game::user_data::ItemSellInput;

namespace {

constexpr const char *kSell = "UserData/ItemSell", *kAssemble = "UserData/EquipmentSynthesis";

using ManageScene = Depot;

TEST_F(ManageScene, EachTabListsItsOwnCategory) {
    own({kBronze, kDawnSword, kJerkin});
    setFragments({{kBronze, 5}, {kBow, 12}, {kDawnArmour, 49}});
    enter();
    picture("weapons");
    EXPECT_EQ(order({"青铜剑", "晨曦长剑", "皮甲"}), (std::vector<std::string>{"晨曦长剑", "青铜剑"}));
    open("防具");
    picture("armour");
    EXPECT_TRUE(sees("皮甲"));
    EXPECT_FALSE(sees("青铜剑"));
    open("饰品");
    picture("accessories");
    EXPECT_TRUE(sees("还没有饰品。"));
    open("碎片");
    picture("fragments");
    EXPECT_FALSE(sees("还没有饰品。"));
    EXPECT_EQ(order({"青铜剑", "鹰羽弓", "晨曦战甲"}), (std::vector<std::string>{"青铜剑", "晨曦战甲", "鹰羽弓"}))
        << "fragments that can be assembled must come first, then the best quality";
}

TEST_F(ManageScene, LastTappedTabIsShown) {
    own({kJerkin});
    enter();
    EXPECT_TRUE(sees("还没有武器。"));
    play(2.5);
    press(middle("饰品"));
    pass(0.05);
    press(middle("防具"));
    play(1);
    EXPECT_TRUE(sees("皮甲"));
    EXPECT_FALSE(sees("还没有饰品。"));
    EXPECT_FALSE(sees("还没有武器。"));
}

TEST_F(ManageScene, KeepsTabAndScrollPositionAfterEnhancing) {
    own({kJerkin, kJerkin, kJerkin, kDawnArmour, kJerkin, kJerkin, kJerkin, kJerkin});
    enter();
    open("防具");
    const float top = offset();
    drag({200, 60}, {200, 180});
    const float place = offset();
    EXPECT_GT(place, top + 50);
    tap("强化");
    ASSERT_TRUE(playUntil([] { return scene<scene::enhance::Scene>() != nullptr; }));
    play(1);
    tap(kBack);
    ASSERT_TRUE(playUntil([] { return scene<Manage>() != nullptr; }));
    play(1);
    picture("armour-again");
    EXPECT_EQ(offset(), place);
    EXPECT_TRUE(sees("皮甲"));
    EXPECT_FALSE(sees("还没有武器。")) << "the weapons tab must not be shown";
    tap(kBack);
    ASSERT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
    enter();
    EXPECT_TRUE(sees("还没有武器。"));
}

TEST_F(ManageScene, AssemblesFragmentsIntoEquipment) {
    setFragments({{kDagger, 65}, {kBronze, 5}, {kStaff, 2}});
    enter();
    open("碎片");
    EXPECT_TRUE(sees("65/30"));
    tap("影牙");
    play(0.5);
    picture("fragment");
    tap("合成");
    ASSERT_TRUE(waitFor("收下"));
    play(1);
    picture("assembled");
    tap("收下");
    play(1);
    EXPECT_TRUE(sees("35/30")) << "the row must stay in place and show the remaining fragments";

    tap(engine::Point{392, middle("青铜剑").y});
    ASSERT_TRUE(waitFor("收下"));
    play(1);
    tap("收下");
    play(1);
    EXPECT_FALSE(sees("青铜剑"));
    tap(engine::Point{392, middle("橡木法杖").y});
    EXPECT_EQ(support::server().countRequests(kAssemble), 2u)
        << "two of ten fragments are not enough to assemble the staff";
    tap(engine::Point{455, 285});  // closes the popup with the fragment's details
    open("武器");
    EXPECT_TRUE(sees("影牙"));
    EXPECT_TRUE(sees("青铜剑"));
}

TEST_F(ManageScene, TabChangeKeepsRetryBoxOfFailedRequest) {
    own({kJerkin});
    setFragments({{kBronze, 5}});
    // The first tab contains a piece of equipment, and the second one is empty.
    for (const char* const next : {"防具", "饰品"}) {
        enter();
        open("碎片");
        const engine::Point assemble{392, middle("青铜剑").y};
        support::server().setNextError(kAssemble, 9, "服务器正忙");
        press(middle(next));
        pass(0.05);
        press(assemble);  // the list is still sliding out
        play(3);
        picture(std::string("retry-") + next);
        EXPECT_TRUE(sees("服务器正忙")) << next;
    }
    tap("重试");
    EXPECT_TRUE(waitFor("收下"));
}

TEST_F(ManageScene, SellsSelectedNumberOfFragments) {
    setFragments({{kDagger, 12}, {kBronze, 1}});
    enter();
    open("碎片");
    const unsigned before = coins();
    tap(engine::Point{312, middle("影牙").y});
    play(0.5);
    picture("how-many");
    tap("取消");
    play(0.5);
    EXPECT_EQ(support::server().countRequests(kSell), 0u);

    tap(engine::Point{312, middle("影牙").y});
    play(0.5);
    support::server().setNextError(kSell, 9, "服务器正忙");
    tap("确定");
    ASSERT_TRUE(waitFor("服务器正忙"));
    tap("重试");
    ASSERT_TRUE(waitFor("获得 80 金币。"));
    picture("sold");
    const auto input = support::server().lastRequest<ItemSellInput>(kSell);
    const auto& sent = input.data();
    EXPECT_EQ(sent.item_class_id(), kDagger);
    EXPECT_EQ(sent.item_count(), 1u);
    EXPECT_FALSE(sent.has_item_type());
    EXPECT_EQ(coins(), before + 80);
    play(2.5);
    EXPECT_TRUE(sees("11/30"));

    tap(engine::Point{312, middle("青铜剑").y});
    play(0.5);
    tap("确定");
    ASSERT_TRUE(waitFor("获得 20 金币。"));
    EXPECT_FALSE(sees("青铜剑"));
}

TEST_F(ManageScene, TutorialLeadsFromTownToEnhancement) {
    own({kDawnSword}, 150);
    own({kBronze, kJerkin});
    mission::MissionFlow::instance().put(
        std::make_shared<mission::EnableFeature>(pb::entity::game::event_data::EQUIPMENT_UPGRADE), true);
    screen = nullptr;
    engine::Director::instance().replace(createNode<scene::town::Scene>(scene::town::ViewOption::kPlain));
    ASSERT_TRUE(waitFor("装备可以强化了。点击“装备”。"));
    tap("装备");
    ASSERT_TRUE(waitFor("点击“强化”，让这件武器更强。"));
    play(1);
    picture("lesson");
    tap(kBack);
    tap(engine::Point{112, 248});  // ignored: the player can't open another tab during the tutorial
    tap("青铜剑");
    EXPECT_TRUE(scene<Manage>());
    EXPECT_TRUE(sees("青铜剑"));
    tap("强化");
    ASSERT_TRUE(waitFor("每次强化都会让炉火升温。点击“强化”试试。"));
    play(1);
    picture("lesson-forge");
    tap(engine::Point{398, 52});  // the "enhance" button; tapped by position, because the title has the same text
    ASSERT_TRUE(waitFor("点击任意处继续"));
    EXPECT_GT(user_data::PlayerData::instance().equipmentForId(2)->message().level(), 1u);
}

TEST_F(ManageScene, TutorialDoesNotBlockPlayerWithoutWeapon) {
    own({kJerkin});
    enter(routes::toEquipmentGuided);
    play(3);
    open("防具");
    tap("皮甲");
    play(0.6);
    EXPECT_TRUE(sees("获取途径"));
}

}  // namespace
