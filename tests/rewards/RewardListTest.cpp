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
constexpr engine::Point kConfirmButton{240, 39};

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
    const std::vector<std::string> expectedTexts = {
        "月影 Lv. 12 ",   "银铠统领之魂 x20 ", "晨曦长剑 Lv. 15 攻击 +96 ", "圣酒 x2 恢复 50 点体力。 ",
        "月蚀 Lv. 满级 ", "晨光碎片 x4 ",      "晨曦战甲碎片 x6 "};
    const std::vector<Looted> rewards = createOneOfEachType();
    for (std::size_t oldIndex = 0; oldIndex < rewards.size(); ++oldIndex)
        for (std::size_t newIndex = 0; newIndex < rewards.size(); ++newIndex) {
            row->setLoot(rewards[oldIndex]);
            row->setLoot(rewards[newIndex]);
            EXPECT_EQ(textsOf(*row), expectedTexts[newIndex]) << "in a row that showed reward " << oldIndex;
        }

    Looted namedReward = rewards.back();
    namedReward.set_name("战甲的一角");
    row->setLoot(namedReward);
    EXPECT_EQ(textsOf(*row), "战甲的一角 x6 ");
    row->setLoot(createReward(EQUIPMENT, 2003, 1, 99));
    EXPECT_EQ(textsOf(*row), "影牙 Lv. 1 ") << "the player no longer owns this equipment, so its level is unknown";
}

TEST_F(RewardList, OneRewardOpensCardAndSeveralOpenList) {
    EXPECT_FALSE(showRewards(screen.get(), *listOf({})));
    EXPECT_FALSE(showRewards(screen.get(), *listOf({createReward(FORMATION, 1)})));

    EXPECT_TRUE(showRewards(screen.get(), *listOf({createReward(ITEM, 17007, 2), createReward(SKILL_PUZZLE, 1)})));
    ASSERT_TRUE(waitFor("点击任意处继续"));
    tap(kOutsidePopup);
    EXPECT_EQ(scene<Screen>(), screen.get());

    EXPECT_TRUE(showRewards(screen.get(), *listOf(createOneOfEachType())));
    play(0.5);
    saveScreenshot("list");
    EXPECT_TRUE(scene<scene::reward_list::Scene>());
    EXPECT_TRUE(sees("月影"));
    EXPECT_FALSE(sees("晨曦战甲碎片")) << "this reward is below the visible part of the list";
    engine::TouchDispatcher::instance().beginTouch({240, 80});
    for (float y = 80; y <= 300; y += 20) {
        engine::TouchDispatcher::instance().moveTouch({240, y});
        play(0.03);
    }
    engine::TouchDispatcher::instance().endTouch({240, 300});
    play(1);
    saveScreenshot("list-end");
    EXPECT_TRUE(sees("晨曦战甲碎片"));
}

TEST_F(RewardList, ListCanOpenAboveRewardCard) {
    std::string closedPopups;
    const auto rewards = createOneOfEachType();
    EXPECT_FALSE(showRewardsInPopup(screen.get(), *listOf({}), [&] { closedPopups += "none."; }));
    showRewardsInPopup(screen.get(), *listOf({rewards[0]}), [&] { closedPopups += "one."; });
    play(0.1);
    showRewardsInPopup(screen.get(), *listOf(rewards), [&] { closedPopups += "all."; });
    tapInstantly(kConfirmButton);  // ignored: the list is still opening
    play(2.5);
    saveScreenshot("list-over-card");
    tap(kOutsidePopup);
    EXPECT_EQ(closedPopups, "");
    tapInstantly(kConfirmButton);
    tapInstantly(kConfirmButton);
    play(0.5);
    EXPECT_EQ(closedPopups, "all.");
    tap(kOutsidePopup);
    EXPECT_EQ(closedPopups, "all.one.");
    EXPECT_EQ(screen->touches, 0);
}

TEST_F(RewardList, ConfirmReturnsToPreviousScene) {
    const engine::Weak<Screen> previousScene = createNode<Screen>();
    engine::Director::instance().push(previousScene.lock().get());
    play(0.1);
    routes::pushRewardList(Ident::kShop, listOf(createOneOfEachType()));
    play(0.5);
    tap("确定");
    EXPECT_EQ(scene<Screen>(), previousScene.lock().get());

    engine::clearSystemLog();
    routes::pushRewardList(Ident::kTown, listOf(createOneOfEachType()));
    play(0.5);
    tap("确定");
    play(0.5);
    EXPECT_FALSE(scene<scene::reward_list::Scene>());
    EXPECT_FALSE(previousScene.lock()) << "the previous scene must not stay on the scene stack below the town";
}

TEST_F(RewardList, ShowsRewardsAnnouncedByServer) {
    const auto reward = std::make_shared<const Looted>(createReward(HERO, 1010));
    screen = nullptr;
    routes::toRewardList(Ident::kTown, {reward});
    EXPECT_TRUE(waitFor("月影"));
    EXPECT_TRUE(scene<scene::reward_list::Scene>());
}

}  // namespace
