// Tests for the campaigns in the activity hub (the menu of limited-time events): their levels, battles, sweeps, markets
// and rankings.
#include "Routes.h"
#include "heroes/Heroes.h"
#include "scene/activity/ActivityScene.h"
#include "scene/activity/compact_campaign/CompactCampaignPanel.h"
#include "scene/battle/BattleScene.h"
#include "scene/battle_result/ResultScene.h"

using namespace qorv;
using namespace scene::activity::compact_campaign;
using user_data::PlayerData;

namespace {

// Positions of buttons that these tests tap directly instead of finding them by their caption. The
// last two belong to the first level in the list.
constexpr engine::Point kRulesButton{424, 266}, kCloseRulesButton{401, 263}, kFirstChallengeButton{89, 88},
    kFirstSweepButton{89, 56};

// Opens a campaign panel directly on the test screen, without the hub, for a player whose heroes
// are strong enough for the first level.
class CompactCampaign : public Heroes {
protected:
    // Raises every hero to level 60 and refills the energy, because the tests start battles and
    // some rely on winning them.
    CompactCampaign() {
        changePlayer([this](sandbox::Player& player) {
            for (auto& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
                sandbox::levelUpHero(hero, *tables, 60);
            player.mutable_status()->set_energy(100);
        });
    }
    // Returns an owning reference, so a test can remove the panel from the screen and open the
    // same object again later.
    engine::Ref<CompactCampaignPanel> openPanel(CompactCampaignType type) {
        const engine::Ref<CompactCampaignPanel> panel = createNode<CompactCampaignPanel>(type);
        openPopup(panel);
        play(1);
        return panel;
    }
};

TEST_F(CompactCampaign, EachCampaignHasOwnLevelsMarketAndRanking) {
    const auto race = openPanel(kRace);
    saveScreenshot("race");
    EXPECT_TRUE(sees("山林之众"));
    EXPECT_TRUE(sees("3/3")) << "the player has three attempts left";
    tap("排行");
    play(1);
    saveScreenshot("ranks");
    EXPECT_TRUE(sees("伤害"));
    tap("英雄榜");
    play(0.5);
    EXPECT_TRUE(sees("赤焰剑士"));
    tap(kRulesButton);
    play(0.6);
    EXPECT_TRUE(sees("单场伤害越高"));
    tap(kCloseRulesButton);
    play(0.6);
    // The reference in race keeps the removed panel alive. It is opened again below, after another
    // campaign has been shown.
    race->removeFromParent();

    const auto vocation = openPanel(kVocation);
    EXPECT_TRUE(sees("刺客之影"));
    tap("集市");
    play(1);
    saveScreenshot("market");
    EXPECT_TRUE(sees("落雷"));
    vocation->removeFromParent();
    openPopup(race);
    play(1);
    saveScreenshot("again");
    EXPECT_TRUE(sees("山林之众")) << "the reopened panel must show its own levels on the first tab";
    EXPECT_FALSE(sees("刺客之影"));
}

/// Fixture that opens the campaigns through the activity hub, as a player does.
class InTrials : public CompactCampaign {
protected:
    using Hub = scene::activity::Scene;

    /// Returns the campaign panel that is open in the hub, or null if there is none.
    static CompactCampaignPanel* findPanel() {
        const auto panels = findNodes<CompactCampaignPanel>(scene<Hub>());
        return panels.empty() ? nullptr : panels.front();
    }
    // Goes through reopenPanel instead of only waiting, so the panel of the given tile is shown
    // even if the hub has already opened one by itself.
    void enter(unsigned activityId, const char* tile) {
        openFromEmptyScene([=] { routes::toActivity(activityId); });
        waitForScene<Hub>();
        reopenPanel(tile);
    }
    /// Closes the open panel, if any, then opens the panel of the given tile.
    static void reopenPanel(const char* tile) {
        // An open panel is closed first, and time is played so that the tile can be tapped
        // afterwards.
        if (findPanel()) findPanel()->view()->closeWithReason(0);
        play(1);
        tap(tile);
        play(1);
    }
    /// Marks the first level as won with three stars.
    static void winFirstLevel() {
        // Changes only the server's state. Tests open the panel again afterwards so that the
        // client loads the new rating. The progress entry must already exist, so call this after a
        // campaign has been opened.
        support::server().updateTestPlayer([](sandbox::PlayerState& state) {
            state.mutable_trial_progress(0)->mutable_campaign()->mutable_chapters(0)->mutable_levels(0)->set_rating(3);
        });
    }
    /// Completes a battle in the first level, closes its result and rewards, and waits until the panel is shown again.
    static void fight() {
        tap(kFirstChallengeButton);
        ASSERT_TRUE(playUntil([] { return scene<scene::battle_result::Scene>() != nullptr; }));
        // Each check taps at most one button and returns false, so the next check sees the screen
        // as it is after that tap. The loop ends once no button is left and the hub shows a panel
        // again, however many result and reward screens come in between.
        ASSERT_TRUE(playUntil([] {
            for (const char* const button : {"收下", "跳过", "继续"})
                if (sees(button)) {
                    tap(button);
                    return false;
                }
            return scene<Hub>() && findPanel();
        }));
        play(1);
    }
};

TEST_F(InTrials, BattleReturnsToSameCampaign) {
    const struct {
        unsigned activityId;
        const char *tile, *levelName;
    } cases[] = {{95021, "种族试炼", "山林之众"}, {95022, "职业试炼", "刺客之影"}, {95023, "远征", "枯井"}};
    // Copies the player through the callback of changePlayer without modifying it. Each case
    // starts from this copy.
    const sandbox::Player initialPlayer = [] {
        sandbox::Player player;
        changePlayer([&](const sandbox::Player& currentPlayer) { player = currentPlayer; });
        return player;
    }();
    for (const auto& [activityId, tile, levelName] : cases) {
        SCOPED_TRACE(tile);
        // Undoes the attempts and health lost in the previous case, so that the attempts go from 3
        // to 2 to 1 in every campaign.
        changePlayer([&](sandbox::Player& player) { player = initialPlayer; });
        enter(activityId, tile);
        fight();
        EXPECT_TRUE(sees(levelName));
        EXPECT_TRUE(sees("2/3"));
        EXPECT_TRUE(sees("扫荡")) << "a victory with three stars unlocks the sweep";
        // With one health point left, the heroes lose the second battle, while the first was won
        // at full strength.
        changePlayer([](sandbox::Player& player) {
            for (auto& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
                hero.mutable_status()->set_health(1);
        });
        fight();
        EXPECT_TRUE(sees(levelName));
        EXPECT_TRUE(sees("1/3")) << "a defeat also uses an attempt";
    }
}

TEST_F(InTrials, EachCampaignKeepsItsOwnMarket) {
    // This item pays for refreshing the goods of a market.
    setItems(17128, 100);
    enter(95021, "种族试炼");
    tap("集市");
    play(1);
    tap("换一批");
    play(0.5);
    tap("确定");
    ASSERT_TRUE(waitFor("落雷"));
    // The expedition is opened only after the refresh, so goods that were wrongly shared between
    // campaigns would show up here.
    reopenPanel("远征");
    tap("集市");
    play(1);
    EXPECT_TRUE(sees("战神之子之魂 x2")) << "refreshing one market must not change another";
    reopenPanel("种族试炼");
    tap("集市");
    play(1);
    EXPECT_TRUE(sees("落雷"));
}

TEST_F(InTrials, MarketIsEmptyAfterFailedRequest) {
    enter(95021, "种族试炼");
    // Visiting the expedition last leaves its goods as the most recent ones, which the failed
    // request below must not bring back.
    reopenPanel("远征");
    // Set only now, because opening the expedition sends the same kind of request and would use up
    // the error.
    support::server().setNextError("ConditionalCampaign/Info", 9, "服务器正忙");
    reopenPanel("种族试炼");
    tap("取消");
    play(0.5);
    tap("集市");
    play(1);
    saveScreenshot("no-goods");
    EXPECT_EQ(findPanel()->view()->marketList().rowCount(), 0u)
        << "the market must not show the goods of the expedition";
    // The error applied to a single request, so opening the panel again must fill the market.
    reopenPanel("种族试炼");
    EXPECT_GT(findPanel()->view()->marketList().rowCount(), 0u);
}

// The first request uses the last attempt or the last sweep token, but its response is lost. The retry must still
// succeed.
TEST_F(InTrials, LostResponseCostsNoExtraAttempt) {
    for (const char* const path : {"ConditionalCampaign/Clear", "ConditionalCampaign/Challenge"}) {
        // Each round starts with exactly one token and one attempt. If the lost request and its
        // retry were both charged, nothing would be left for the retry and it would fail.
        setItems(kSweepToken, 1);
        changePlayer(
            [](sandbox::Player& player) { player.mutable_status()->set_conditional_campaign_challenge_times_left(1); });
        enter(95021, "种族试炼");
        winFirstLevel();
        reopenPanel("种族试炼");
        // Set right before the tap, so that the lost response is the one to the sweep or the
        // challenge.
        support::server().loseNextResponse(path);
        const bool isSweep = std::string(path).ends_with("Clear");
        tap(isSweep ? kFirstSweepButton : kFirstChallengeButton);
        ASSERT_TRUE(waitFor("重试"));
        play(0.5);
        tap("重试");
        // A successful retry ends differently for each path: a sweep shows its result in a popup,
        // while a challenge switches to the battle scene.
        EXPECT_TRUE(playUntil([=] { return isSweep ? sees("扫荡结果") : scene<scene::battle::Scene>() != nullptr; }));
    }
}

TEST_F(InTrials, AllTilesShowSharedRemainingAttempts) {
    setItems(kSweepToken, 1);
    enter(95021, "种族试炼");
    winFirstLevel();
    reopenPanel("种族试炼");
    tap(kFirstSweepButton);
    ASSERT_TRUE(waitFor("扫荡结果"));
    play(1);
    tap("确定");
    play(1);
    // The tiles are checked in the hub itself, so the panel has to be closed first.
    findPanel()->view()->closeWithReason(0);
    play(1);
    for (const char* const tile : {"种族试炼", "职业试炼", "远征"}) ASSERT_TRUE(sees(tile));
    // One sweep reduces the three attempts to two. A tile that wasn't updated would still show
    // "3", which the next check rules out.
    EXPECT_TRUE(sees("2"));
    EXPECT_FALSE(sees("3"));
}

TEST_F(CompactCampaign, BattleAndSweepEachUseOneAttempt) {
    // Without a token, tapping the sweep button must offer to buy one, and the diamonds pay for
    // it.
    setItems(kSweepToken, 0);
    setItems(kDiamond, 1000);
    const auto panel = openPanel(kRace);
    tap(kFirstChallengeButton);
    ASSERT_TRUE(playUntil([] { return scene<scene::battle::Scene>() != nullptr; }));
    // The test doesn't play the battle to its end but sets the three stars itself. The best damage
    // is already stored at this point, so the server knows the outcome when the battle scene
    // appears.
    support::server().updateTestPlayer([](sandbox::PlayerState& state) {
        state.mutable_trial_progress(0)->mutable_campaign()->mutable_chapters(0)->mutable_levels(0)->set_rating(3);
        EXPECT_GT(state.trial_progress(0).best_damage(), 0u);
    });
    // The attempt is used when the battle starts: 3 - 1 = 2.
    EXPECT_EQ(PlayerData::instance().status().conditional_campaign_challenge_times_left(), 2u);

    // The battle scene has replaced the test screen, so a new screen must be shown before a panel
    // can be opened on it.
    screen = createNode<Screen>();
    engine::Director::instance().replace(screen.get());
    play(0.1);
    const auto reopenedPanel = openPanel(kRace);
    saveScreenshot("won");
    tap(kFirstSweepButton);
    play(0.5);
    saveScreenshot("tokens");
    tap("购买");
    ASSERT_TRUE(waitFor("扫荡结果")) << "the sweep must start automatically after the purchase";
    play(0.5);
    saveScreenshot("swept");
    EXPECT_EQ(PlayerData::instance().status().conditional_campaign_challenge_times_left(), 1u);
    // The player started with no token, so the sweep must have used the one just bought.
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kSweepToken), 0u);
}

// The server charges the market prices of the campaign that the player opened last. If the player cancels the request
// to open a campaign, and this request arrives late, it must not change the prices.
TEST_F(InTrials, CancelledVisitDoesNotChangePrices) {
    constexpr unsigned kJasper = 17128;
    constexpr const char* kInfoPath = "ConditionalCampaign/Info";
    setItems(kJasper, 100);
    // Cuts off the answer to the expedition's request, which is the first of its kind in this test
    // and therefore the one that is repeated below.
    support::server().cutNextResponse(kInfoPath);
    enter(95023, "远征");
    tap("取消");
    play(0.5);
    reopenPanel("种族试炼");
    tap("集市");
    play(1);
    // Sends the expedition's request again while the other campaign's market is open, as if it had
    // been delayed on its way to the server.
    support::server().repeatFirstRequest(kInfoPath);
    tap("换一批");
    play(0.5);
    EXPECT_TRUE(sees("花费 5 青玉"));
    tap("确定");
    play(1);
    // The price shown must also be the price charged: 100 - 5 = 95.
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(kJasper), 95u);
}

}  // namespace
