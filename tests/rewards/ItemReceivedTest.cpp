// Tests for the popup that shows rewards: either a single card with buttons, or several cards one after another.
#include "panel/item_received/ItemReceivedPanel.h"
#include "panel/tutorial/Guide.h"
#include "rewards/Rewards.h"

using namespace rewards;
using namespace qorv::panel::item_received;
using testing::ElementsAre;

namespace {

/// Positions of two buttons. While the tutorial covers them, `tap` can't find them by their text.
constexpr engine::Point kReceiveButton{240, 36}, kShowHeroButton{356, 36};

class ItemReceived : public Rewards {
protected:
    void show(const std::function<void(ItemReceivedUi&)>& what) {
        if (!panel) panel = createNode<ItemReceivedPanel>();
        panel->closedCallback = [this](int reason) { reasons.push_back(reason); };
        what(*panel->view());
        screen->addChild(panel.get());
    }
    std::string timeline() const { return timelinesOf(panel->view())->runningTimeline(); }

    engine::Ref<ItemReceivedPanel> panel;
    std::vector<int> reasons;
};

TEST_F(ItemReceived, ReportsWhichButtonClosedTheCard) {
    const struct {
        ItemReceiveMode mode;
        const char* button;
        int reason;
    } cases[] = {
        {kOneHero, "返回", kDrawHero},      {kOneHero, "查看英雄", kShowHero}, {kOneHero, "收下", kReceive},
        {kSummonRecruit, "收下", kReceive}, {kOneItem, "收下", kReceive},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.button);
        show([&](ItemReceivedUi& ui) { ui.showLootWithMode(loot(HERO, 1010), c.mode); });
        press(middle("月影"));  // ignored: the popup is still opening, and this isn't a button
        play(1);
        picture("card-mode-" + std::to_string(c.mode));
        tap(kAside);
        EXPECT_EQ(sees("查看英雄"), c.mode != kOneItem);
        ASSERT_TRUE(reasons.empty());
        press(middle(c.button));
        press(middle(c.button));
        play(0.5);
        EXPECT_THAT(std::exchange(reasons, {}), ElementsAre(c.reason));
        EXPECT_FALSE(panel->parent());
    }
    EXPECT_EQ(screen->touches, 0);
}

TEST_F(ItemReceived, RareRewardsHaveSpecialAnimation) {
    const struct {
        Looted loot;
        const char *timeline, *text;
    } cases[] = {
        {loot(HERO, 1010), "one_super_item", "月影"},
        {loot(HERO, 1006), "one_item", "见习卫士"},
        {loot(SOUL, 1008, 20), "one_item", "魂魄"},
        {loot(EQUIPMENT, 2006, 1, 7), "one_super_item", "晨曦长剑"},
        {loot(EQUIPMENT, 2001, 1, 8), "one_item", "满级"},
        {loot(ITEM, 17007, 2), "one_item", "圣酒"},
        {loot(SKILL, 4009, 1, 5), "one_super_item", "月蚀"},
        {loot(SKILL_FRAGMENT, 4012, 4), "one_item", "晨光碎片"},
        {loot(EQUIPMENT_FRAGMENT, 2007, 6), "one_item", "x6"},
        {loot(HERO, 1001), "one_item", "收下"},  // the player doesn't own this hero, so the card is empty
    };
    int number = 0;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        show([&](ItemReceivedUi& ui) { ui.showLootWithMode(c.loot, kOneItem); });
        EXPECT_EQ(timeline(), c.timeline);
        play(1);
        picture("card-kind-" + std::to_string(number++));
        EXPECT_TRUE(sees(c.text));
        tap("收下");
    }
    EXPECT_EQ(reasons.size(), std::size(cases));
}

TEST_F(ItemReceived, ShowsSeveralRewardsInTurnThenCloses) {
    show([](ItemReceivedUi& ui) {
        ui.showLootList(listOf({loot(ITEM, 17007, 2), loot(FORMATION, 1), loot(HERO, 1010), loot(SOUL, 1008, 20)}));
    });
    for (const char* const text : {"圣酒", "月影", "x20"}) {
        EXPECT_TRUE(playUntil([&] { return sees(text); })) << text;
        tap(kAside);
        picture(std::string("serial-") + text);
    }
    EXPECT_TRUE(reasons.empty());
    EXPECT_TRUE(playUntil([&] { return !reasons.empty(); }));
    EXPECT_THAT(reasons, ElementsAre(kListClosed));
    EXPECT_EQ(panel->view()->loots()->size(), 3) << "the scene can still list the rewards after the popup has closed";
}

TEST_F(ItemReceived, SingleRewardWaitsForTap) {
    const std::function<void(ItemReceivedUi&)> ways[] = {
        [](ItemReceivedUi& ui) { ui.showLootWithMode(loot(ITEM, 17007, 2), kSerial); },  // the mode for several rewards
        [](ItemReceivedUi& ui) { ui.showLootList(listOf({loot(ITEM, 17007, 2)})); },
    };
    for (const auto& way : ways) {
        show(way);
        tap(kAside);
        ASSERT_TRUE(waitFor("点击任意处继续"));
        picture("serial-alone");
        play(5);
        ASSERT_TRUE(reasons.empty());
        tap(kAside);
        EXPECT_THAT(std::exchange(reasons, {}), ElementsAre(kListClosed));
    }
}

TEST_F(ItemReceived, ShowsNextRewardWhileOpenOrClosing) {
    show([](ItemReceivedUi& ui) { ui.showLootWithMode(loot(ITEM, 17007, 2), kOneItem); });
    play(1);
    panel->view()->showHeroForClassIdWithMode(1010, kOneHero);
    play(1);
    EXPECT_TRUE(sees("月影"));
    press(kReceiveButton);
    panel->view()->showLootList(listOf({loot(SOUL, 1008, 20)}));
    ASSERT_TRUE(waitFor("点击任意处继续"));
    EXPECT_TRUE(sees("x20"));
    tap(kAside);
    EXPECT_THAT(reasons, ElementsAre(kListClosed));
}

TEST_F(ItemReceived, ClosesImmediatelyWithoutRewards) {
    const std::function<void(ItemReceivedUi&)> cases[] = {
        [](ItemReceivedUi& ui) { ui.showLootList(listOf({})); },
        [](ItemReceivedUi& ui) { ui.showLootList(listOf({loot(SKILL_PUZZLE, 1)})); },
        [](ItemReceivedUi& ui) { ui.showLootWithMode(loot(FORMATION, 1), kOneHero); },
        [](ItemReceivedUi&) {},  // no reward is set
    };
    for (const auto& what : cases) {
        show(what);
        play(0.1);
        EXPECT_THAT(std::exchange(reasons, {}), ElementsAre(kListClosed));
        EXPECT_FALSE(panel->parent());
        EXPECT_EQ(panel->view()->loots() ? panel->view()->loots()->size() : 0, 0);
    }
}

TEST_F(ItemReceived, FirstHeroTutorialAllowsOnlyReceiveButton) {
    panel = createNode<ItemReceivedPanelWithTutorial_drawHero>();
    show([](ItemReceivedUi& ui) { ui.showHeroForClassIdWithMode(1006, kOneHero); });
    play(0.2);
    EXPECT_FALSE(panel::tutorial::Guide::of(screen.get()).isBusy());
    play(1.5);
    picture("card-tutorial");
    EXPECT_TRUE(sees("一位英雄响应了你的召集"));
    tap(kShowHeroButton);
    EXPECT_TRUE(reasons.empty());
    tap(kReceiveButton);
    play(0.5);
    EXPECT_THAT(reasons, ElementsAre(kReceive));
    EXPECT_FALSE(panel::tutorial::Guide::of(screen.get()).isBusy());
}

}  // namespace
