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
    /// Calls `setRewards` to fill the popup, then opens it.
    void showPopup(const std::function<void(ItemReceivedUi&)>& setRewards) {
        if (!panel) panel = createNode<ItemReceivedPanel>();
        panel->closedCallback = [this](int reason) { closeReasons.push_back(reason); };
        setRewards(*panel->view());
        screen->addChild(panel.get());
    }
    std::string timeline() const { return timelinePlayerOf(panel->view())->runningTimeline(); }

    engine::Ref<ItemReceivedPanel> panel;
    std::vector<int> closeReasons;
};

TEST_F(ItemReceived, ReportsWhichButtonClosedTheCard) {
    const struct {
        ItemReceiveMode mode;
        const char* button;
        int expectedReason;
    } cases[] = {
        {kOneHero, "返回", kDrawHero},      {kOneHero, "查看英雄", kShowHero}, {kOneHero, "收下", kReceive},
        {kSummonRecruit, "收下", kReceive}, {kOneItem, "收下", kReceive},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.button);
        showPopup([&](ItemReceivedUi& ui) { ui.showLootWithMode(createReward(HERO, 1010), testCase.mode); });
        tapInstantly(centerOfText("月影"));  // ignored: the popup is still opening, and this isn't a button
        play(1);
        saveScreenshot("card-mode-" + std::to_string(testCase.mode));
        tap(kOutsidePopup);
        EXPECT_EQ(sees("查看英雄"), testCase.mode != kOneItem);
        ASSERT_TRUE(closeReasons.empty());
        tapInstantly(centerOfText(testCase.button));
        tapInstantly(centerOfText(testCase.button));
        play(0.5);
        EXPECT_THAT(std::exchange(closeReasons, {}), ElementsAre(testCase.expectedReason));
        EXPECT_FALSE(panel->parent());
    }
    EXPECT_EQ(screen->touches, 0);
}

TEST_F(ItemReceived, RareRewardsHaveSpecialAnimation) {
    const struct {
        Looted reward;
        const char *timeline, *visibleText;
    } cases[] = {
        {createReward(HERO, 1010), "one_super_item", "月影"},
        {createReward(HERO, 1006), "one_item", "见习卫士"},
        {createReward(SOUL, 1008, 20), "one_item", "魂魄"},
        {createReward(EQUIPMENT, 2006, 1, 7), "one_super_item", "晨曦长剑"},
        {createReward(EQUIPMENT, 2001, 1, 8), "one_item", "满级"},
        {createReward(ITEM, 17007, 2), "one_item", "圣酒"},
        {createReward(SKILL, 4009, 1, 5), "one_super_item", "月蚀"},
        {createReward(SKILL_FRAGMENT, 4012, 4), "one_item", "晨光碎片"},
        {createReward(EQUIPMENT_FRAGMENT, 2007, 6), "one_item", "x6"},
        {createReward(HERO, 1001), "one_item", "收下"},  // the player doesn't own this hero, so the card is empty
    };
    int caseIndex = 0;
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.visibleText);
        showPopup([&](ItemReceivedUi& ui) { ui.showLootWithMode(testCase.reward, kOneItem); });
        EXPECT_EQ(timeline(), testCase.timeline);
        play(1);
        saveScreenshot("card-kind-" + std::to_string(caseIndex));
        EXPECT_TRUE(sees(testCase.visibleText));
        tap("收下");
        ++caseIndex;
    }
    EXPECT_EQ(closeReasons.size(), std::size(cases));
}

TEST_F(ItemReceived, ShowsSeveralRewardsInTurnThenCloses) {
    showPopup([](ItemReceivedUi& ui) {
        ui.showLootList(listOf({createReward(ITEM, 17007, 2), createReward(FORMATION, 1), createReward(HERO, 1010),
                                createReward(SOUL, 1008, 20)}));
    });
    for (const char* const text : {"圣酒", "月影", "x20"}) {
        EXPECT_TRUE(playUntil([&] { return sees(text); })) << text;
        tap(kOutsidePopup);
        saveScreenshot(std::string("serial-") + text);
    }
    EXPECT_TRUE(closeReasons.empty());
    EXPECT_TRUE(playUntil([&] { return !closeReasons.empty(); }));
    EXPECT_THAT(closeReasons, ElementsAre(kListClosed));
    EXPECT_EQ(panel->view()->loots()->size(), 3) << "the scene can still list the rewards after the popup has closed";
}

TEST_F(ItemReceived, SingleRewardWaitsForTap) {
    const std::function<void(ItemReceivedUi&)> cases[] = {
        // `kSerial` is the mode for several rewards, but must also work for a single one.
        [](ItemReceivedUi& ui) { ui.showLootWithMode(createReward(ITEM, 17007, 2), kSerial); },
        [](ItemReceivedUi& ui) { ui.showLootList(listOf({createReward(ITEM, 17007, 2)})); },
    };
    for (const auto& setReward : cases) {
        showPopup(setReward);
        tap(kOutsidePopup);
        ASSERT_TRUE(waitFor("点击任意处继续"));
        saveScreenshot("serial-alone");
        play(5);
        ASSERT_TRUE(closeReasons.empty());
        tap(kOutsidePopup);
        EXPECT_THAT(std::exchange(closeReasons, {}), ElementsAre(kListClosed));
    }
}

TEST_F(ItemReceived, ShowsNextRewardWhileOpenOrClosing) {
    showPopup([](ItemReceivedUi& ui) { ui.showLootWithMode(createReward(ITEM, 17007, 2), kOneItem); });
    play(1);
    panel->view()->showHeroForClassIdWithMode(1010, kOneHero);
    play(1);
    EXPECT_TRUE(sees("月影"));
    tapInstantly(kReceiveButton);
    panel->view()->showLootList(listOf({createReward(SOUL, 1008, 20)}));
    ASSERT_TRUE(waitFor("点击任意处继续"));
    EXPECT_TRUE(sees("x20"));
    tap(kOutsidePopup);
    EXPECT_THAT(closeReasons, ElementsAre(kListClosed));
}

TEST_F(ItemReceived, ClosesImmediatelyWithoutRewards) {
    const std::function<void(ItemReceivedUi&)> cases[] = {
        [](ItemReceivedUi& ui) { ui.showLootList(listOf({})); },
        [](ItemReceivedUi& ui) { ui.showLootList(listOf({createReward(SKILL_PUZZLE, 1)})); },
        [](ItemReceivedUi& ui) { ui.showLootWithMode(createReward(FORMATION, 1), kOneHero); },
        [](ItemReceivedUi&) {},  // no reward is set
    };
    for (const auto& setRewards : cases) {
        showPopup(setRewards);
        play(0.1);
        EXPECT_THAT(std::exchange(closeReasons, {}), ElementsAre(kListClosed));
        EXPECT_FALSE(panel->parent());
        EXPECT_EQ(panel->view()->loots() ? panel->view()->loots()->size() : 0, 0);
    }
}

TEST_F(ItemReceived, FirstHeroTutorialAllowsOnlyReceiveButton) {
    panel = createNode<ItemReceivedPanelWithTutorial_drawHero>();
    showPopup([](ItemReceivedUi& ui) { ui.showHeroForClassIdWithMode(1006, kOneHero); });
    play(0.2);
    EXPECT_FALSE(panel::tutorial::Guide::of(screen.get()).hasStep());
    play(1.5);
    saveScreenshot("card-tutorial");
    EXPECT_TRUE(sees("一位英雄响应了你的召集"));
    tap(kShowHeroButton);
    EXPECT_TRUE(closeReasons.empty());
    tap(kReceiveButton);
    play(0.5);
    EXPECT_THAT(closeReasons, ElementsAre(kReceive));
    EXPECT_FALSE(panel::tutorial::Guide::of(screen.get()).hasStep());
}

}  // namespace
