// Tests for `showRewards`, which shows a single reward on a card, and several rewards in a scene with a list.
#include "Routes.h"
#include "rewards/Rewards.h"
#include "scene/reward_list/RewardListScene.h"

using namespace rewards;
using panel::item_received::showRewards;
using panel::item_received::showRewardsInPopup;
using scene::Ident;

namespace {

using RewardList = Rewards;
constexpr engine::Point kConfirm{240, 39};

/// Returns the text of all visible labels in the tree below `node`, each followed by a space.
std::string textsOf(const engine::Node& node) {
    if (!node.isVisible()) return "";
    std::string texts;
    if (const auto* const label = dynamic_cast<const engine::TextLabel*>(&node); label && !label->text().empty())
        texts = label->text() + " ";
    for (const engine::Node* const child : node.children()) texts += textsOf(*child);
    return texts;
}

TEST_F(RewardList, ReusedRowShowsEachRewardTypeCorrectly) {
    const engine::Ref<scene::reward_list::ListItemLayer> row = scene::reward_list::ListItemLayer::load();
    screen->addChild(row.get());
    const std::vector<std::string> wanted = {
        "月影 Lv. 12 ",   "银铠统领之魂 x20 ", "晨曦长剑 Lv. 15 攻击 +96 ", "圣酒 x2 恢复 50 点体力。 ",
        "月蚀 Lv. 满级 ", "晨光碎片 x4 ",      "晨曦战甲碎片 x6 "};
    const std::vector<Looted> loots = oneOfEach();
    for (std::size_t before = 0; before < loots.size(); ++before)
        for (std::size_t now = 0; now < loots.size(); ++now) {
            row->setLoot(loots[before]);
            row->setLoot(loots[now]);
            EXPECT_EQ(textsOf(*row), wanted[now]) << "in a row that showed reward " << before;
        }

    Looted named = loots.back();
    named.set_name("战甲的一角");
    row->setLoot(named);
    EXPECT_EQ(textsOf(*row), "战甲的一角 x6 ");
    row->setLoot(loot(EQUIPMENT, 2003, 1, 99));
    EXPECT_EQ(textsOf(*row), "影牙 Lv. 1 ") << "the player no longer owns this equipment, so its level is unknown";
}

TEST_F(RewardList, OneRewardOpensCardAndSeveralOpenList) {
    EXPECT_FALSE(showRewards(screen.get(), *listOf({})));
    EXPECT_FALSE(showRewards(screen.get(), *listOf({loot(FORMATION, 1)})));

    EXPECT_TRUE(showRewards(screen.get(), *listOf({loot(ITEM, 17007, 2), loot(SKILL_PUZZLE, 1)})));
    ASSERT_TRUE(waitFor("点击任意处继续"));
    tap(kAside);
    EXPECT_EQ(scene<Screen>(), screen.get());

    EXPECT_TRUE(showRewards(screen.get(), *listOf(oneOfEach())));
    play(0.5);
    picture("list");
    EXPECT_TRUE(scene<scene::reward_list::Scene>());
    EXPECT_TRUE(sees("月影"));
    EXPECT_FALSE(sees("晨曦战甲碎片")) << "this reward is below the visible part of the list";
    engine::TouchDispatcher::instance().began({240, 80});
    for (float y = 80; y <= 300; y += 20) {
        engine::TouchDispatcher::instance().moved({240, y});
        play(0.03);
    }
    engine::TouchDispatcher::instance().ended({240, 300});
    play(1);
    picture("list-end");
    EXPECT_TRUE(sees("晨曦战甲碎片"));
}

TEST_F(RewardList, ListCanOpenAboveRewardCard) {
    std::string story;
    const auto several = oneOfEach();
    EXPECT_FALSE(showRewardsInPopup(screen.get(), *listOf({}), [&] { story += "none."; }));
    showRewardsInPopup(screen.get(), *listOf({several[0]}), [&] { story += "one."; });
    play(0.1);
    showRewardsInPopup(screen.get(), *listOf(several), [&] { story += "all."; });
    press(kConfirm);  // ignored: the list is still opening
    play(2.5);
    picture("list-over-card");
    tap(kAside);
    EXPECT_EQ(story, "");
    press(kConfirm);
    press(kConfirm);
    play(0.5);
    EXPECT_EQ(story, "all.");
    tap(kAside);
    EXPECT_EQ(story, "all.one.");
    EXPECT_EQ(screen->touches, 0);
}

TEST_F(RewardList, ConfirmReturnsToPreviousScene) {
    const engine::Weak<Screen> shop = createNode<Screen>();
    engine::Director::instance().push(shop.lock().get());
    play(0.1);
    routes::pushRewardList(Ident::kShop, listOf(oneOfEach()));
    play(0.5);
    tap("确定");
    EXPECT_EQ(scene<Screen>(), shop.lock().get());

    engine::clearSystemLog();
    routes::pushRewardList(Ident::kTown, listOf(oneOfEach()));
    play(0.5);
    tap("确定");
    play(0.5);
    EXPECT_FALSE(scene<scene::reward_list::Scene>());
    EXPECT_FALSE(shop.lock()) << "the previous scene must not stay on the scene stack below the town";
}

TEST_F(RewardList, ShowsRewardsAnnouncedByServer) {
    const auto hero = std::make_shared<const Looted>(loot(HERO, 1010));
    screen = nullptr;
    routes::toRewardList(Ident::kTown, {hero});
    EXPECT_TRUE(waitFor("月影"));
    EXPECT_TRUE(scene<scene::reward_list::Scene>());
}

}  // namespace
