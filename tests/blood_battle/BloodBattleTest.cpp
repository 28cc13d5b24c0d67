// Tests for the blood battle, a daily series of fights against increasingly strong teams, and for its rankings.
#include "Contract/Game/Activity/BloodBattleEnterOutput.pb.h"
#include "Entity/Game/BattleData/Replay.pb.h"
#include "Routes.h"
#include "heroes/Heroes.h"
#include "scene/battle/BattleScene.h"
#include "scene/blood_battle/BloodBattleScene.h"
#include "scene/blood_battle/ChallengeScene.h"
#include "scene/blood_battle/ImproveScene.h"
#include "scene/blood_battle/RankingScene.h"
#include "scene/blood_battle_result/BloodBattleResultScene.h"
#include "scene/formation_preview/PreviewScene.h"
#include "scene/town/TownScene.h"
#include "user_data/ReplayData.h"

using namespace qorv;
using namespace scene::blood_battle;
using Result = scene::blood_battle_result::Scene;

namespace {

// Positions of controls that the tests tap by place instead of by text. `kBattleButton` is on the
// main scene, `kFirstBoost` on the boost selection and `kHardOpponent` on the list of opponents.
constexpr engine::Point kBackButton{22, 284}, kBattleButton{376, 142}, kFirstBoost{182, 57}, kHardOpponent{88, 28};
constexpr const char *kEnterPath = "BloodBattle/Enter", *kChoosePath = "BloodBattle/AdditionChoose";

// Drives the real scenes against the test server. Server-side conditions such as login days, hero
// levels and queued errors are set up first, then `enter` opens the main scene. From there the
// usual path is battle button, boost selection, opponents, fight and result. `status` shows the
// client's copy of the day's progress, while request counts show whether that copy was reused or
// loaded again.
class BloodBattle : public Heroes {
protected:
    // Two login days give the player stars, so the battle button leads to the boost selection.
    // With one day there are none, as NewPlayerStartsWithoutStars checks.
    BloodBattle() { setLoginDays(2); }
    static void setLoginDays(unsigned days) {
        support::server().updateTestPlayer([=](sandbox::PlayerState& state) { state.set_login_day_count(days); });
    }
    void enter(unsigned heroLevel = 60, const std::function<void()>& openScene = routes::toBloodBattle) {
        // Levels are changed before the scene opens. The default of 60 is enough to beat the hard
        // opponent, while EndsAfterThreeDefeats passes 1 in order to lose.
        changePlayer([&](sandbox::Player& player) {
            for (auto& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
                sandbox::levelUpHero(hero, *tables, heroLevel);
        });
        openFromEmptyScene(openScene);
        waitForScene<Scene>();
    }
    // Requires loaded data. It must not be called after the return to the town or after `clear()`,
    // because `data()` is then null.
    static const Status& status() { return BattleDataManager::instance().data()->status_data(); }
    /// Taps an opponent to start the fight and waits until the result is shown.
    void fight(engine::Point opponent) {
        tap(opponent);
        waitForScene<scene::battle::Scene>();
        // Advances in steps of 10 s, as a fight can be long.
        ASSERT_TRUE(support::repeatUntil([] { play(10); }, [] { return scene<Result>() != nullptr; }));
        play(1);
    }
};

TEST_F(BloodBattle, BoostAndVictoryLeadToNextLevel) {
    enter();
    saveScreenshot("main");
    EXPECT_TRUE(sees("0/3")) << "no attempts are used yet";
    tap(kBattleButton);
    waitForScene<ImproveScene>();
    play(0.5);
    saveScreenshot("yesterday");
    // Closes the message about the previous day, which covers the boosts at first.
    tap("确定");
    play(0.5);
    saveScreenshot("boosts");
    tap(kBackButton);
    EXPECT_TRUE(scene<ImproveScene>()) << "a player who can afford a boost must choose one";
    support::server().loseNextResponse(kChoosePath);  // a boost costs stars: the retry must not deduct them again
    tap(kFirstBoost);
    ASSERT_TRUE(waitFor("重试"));
    tap("重试");
    waitForScene<ChallengeScene>();
    saveScreenshot("opponents");
    // One boost and five remaining stars show that the server applied the repeated request once,
    // although it had already processed the first one whose response was lost.
    EXPECT_EQ(status().current_additions_size(), 1);
    EXPECT_EQ(status().available_stars(), 5u);

    fight(kHardOpponent);
    saveScreenshot("won");
    // The hard opponent is worth 3 stars.
    EXPECT_EQ(status().gained_stars(), 3u);
    tap("继续");
    waitForScene<ChallengeScene>();
    EXPECT_EQ(status().current_level(), 2u);
    tap(kBackButton);
    waitForScene<Scene>();
    EXPECT_EQ(support::server().countRequests(kEnterPath), 1u)
        << "the scene must reuse the data that is already loaded";
    EXPECT_FALSE(sees("第 13 名")) << "the victory must improve the player's rank";
    tap(kBackButton);
    waitForScene<scene::town::Scene>();
    EXPECT_TRUE(sees("穿过迷雾的远征")) << "the town must open the battle selection";
    // Leaving for the town drops the day's data, so the next visit has to request it again.
    EXPECT_FALSE(BattleDataManager::instance().data());
}

TEST_F(BloodBattle, NewPlayerStartsWithoutStars) {
    // Replaces the value from the constructor and must come before `enter`, which loads the
    // player's state.
    setLoginDays(1);
    enter();
    EXPECT_EQ(status().available_stars(), 0u);
    // Without stars no boost is affordable, so the boost selection is left out and the opponents
    // appear directly.
    tap(kBattleButton);
    waitForScene<ChallengeScene>();
}

TEST_F(BloodBattle, EndsAfterThreeDefeats) {
    // Keeps a single hero in the formation. Together with level 1 this makes each fight a defeat.
    changePlayer([](sandbox::Player& player) { player.mutable_formation()->mutable_queue()->Truncate(1); });
    enter(1);
    for (unsigned run = 1; run <= 3; ++run) {
        // The batch is the number of the current attempt: it starts at 1 and a defeat moves it on.
        EXPECT_EQ(status().current_batch(), run);
        tap(kBattleButton);
        waitForScene<ImproveScene>();
        play(0.5);
        tap("确定");
        play(0.5);
        tap(kFirstBoost);
        waitForScene<ChallengeScene>();
        fight(kHardOpponent);
        tap("继续");
        waitForScene<Scene>();
    }
    saveScreenshot("over");
    EXPECT_TRUE(sees("3/3"));
    // With 3/3 attempts used, the button shows a message instead of opening the boost selection,
    // and closing it leaves the player on the main scene.
    tap(kBattleButton);
    EXPECT_TRUE(sees("明天再来"));
    tap("确定");
    play(0.5);
    EXPECT_TRUE(scene<Scene>());
}

TEST_F(BloodBattle, ReloadsStateAfterCancelledRequest) {
    enter();
    tap(kBattleButton);
    waitForScene<ImproveScene>();
    play(0.5);
    tap("确定");
    play(0.5);
    // Unlike `loseNextResponse` in the first test, this makes the server reject the request, so no
    // boost is bought.
    support::server().setNextError(kChoosePath, 1, "新的一天开始了");
    tap(kFirstBoost);
    ASSERT_TRUE(waitFor("重试"));
    tap("取消");
    play(0.5);
    tap(kBackButton);  // after a failed request, the player may leave without choosing a boost
    waitForScene<ChallengeScene>();
    tap(kBackButton);
    waitForScene<Scene>();
    // The second request comes from the return to the main scene. After the failure the local data
    // may be outdated, so it is loaded again, whereas BoostAndVictoryLeadToNextLevel expects one
    // request for the same way back.
    EXPECT_EQ(support::server().countRequests(kEnterPath), 2u);
}

TEST_F(BloodBattle, VictoryWithoutDailyDataReturnsToMainScene) {
    // The replay is built by hand and `enter` is not called, so the result scene opens without the
    // day's data. "Continue" then cannot lead to the next opponents, as it does after a normal
    // victory.
    const auto replay = std::make_shared<user_data::ReplayData::Replay>();
    replay->mutable_result()->set_title(pb::entity::game::battle_data::Result_Rating_VICTORY_L);
    const auto battle = std::make_shared<user_data::ReplayData>(user_data::ReplayData::kBloodBattle, replay);
    openFromEmptyScene([&] { routes::toBloodBattleResult(scene::Ident::kTown, battle); });
    waitForScene<Result>();
    tap("继续");
    waitForScene<Scene>();
}

TEST_F(BloodBattle, RankingsAreSeparatedByTeamSize) {
    enter();
    tap("排行榜");
    waitForScene<RankingScene>();
    play(0.5);
    saveScreenshot("ranking");
    // The names are compared in their order on the screen, so this checks the ranking order as
    // well as their presence.
    EXPECT_EQ(visibleTextsFromTop({"狄俄墨得斯", "忒修斯"}), (std::vector<std::string>{"狄俄墨得斯", "忒修斯"}));
    tap("六人");
    play(0.5);
    EXPECT_FALSE(sees("狄俄墨得斯"));
    // Opens another scene and returns, which shows whether the selected tab survives the round
    // trip.
    tap("阵容");
    waitForScene<scene::formation_preview::Scene>();
    tap(kBackButton);
    waitForScene<RankingScene>();
    EXPECT_FALSE(sees("狄俄墨得斯")) << "the ranking of six-hero teams must still be selected";
    tap(kBackButton);
    waitForScene<Scene>();
}

TEST_F(BloodBattle, TutorialLeadsToBoostSelection) {
    enter(60, routes::toBloodBattleTutorial);
    play(1);
    saveScreenshot("lesson");
    EXPECT_TRUE(sees("逐层挑战"));
    // The lesson blocks the rankings, so the main scene must still be open after this tap. The
    // battle button below is the way forward.
    tap("排行榜");
    EXPECT_TRUE(scene<Scene>());
    tap(kBattleButton);
    waitForScene<ImproveScene>();
}

TEST_F(BloodBattle, TutorialDoesNotBlockPlayerWithoutAttempts) {
    qorv::pb::contract::game::activity::BloodBattleEnterOutput finishedResponse;
    finishedResponse.mutable_data()->mutable_status_data()->set_view_type(qorv::pb::entity::game::activity::END);
    // Two responses are needed: one for opening the scene and one for the tap on the battle
    // button, which asks the server again when no attempts are left. With a single one, the second
    // request would get the real state and open the boost selection, as in
    // NewDayAddsAttemptsWhileSceneIsOpen.
    for (int i = 0; i < 2; ++i) support::server().setNextResponse(kEnterPath, finishedResponse);
    enter(60, routes::toBloodBattleTutorial);
    tap(kBattleButton);
    EXPECT_TRUE(sees("今天的挑战次数已用完"));
    tap("确定");
    play(1);
    tap(kBackButton);
    waitForScene<scene::town::Scene>();
}

TEST_F(BloodBattle, TutorialDoesNotBlockPlayerWithoutDailyData) {
    enter(60, routes::toBloodBattleTutorial);
    play(1);
    // Removes the data while the lesson is shown. The tap on the battle button must cope with the
    // missing data, and the back button must still work.
    BattleDataManager::instance().clear();
    tap(kBattleButton);
    tap(kBackButton);
    waitForScene<scene::town::Scene>();
}

TEST_F(BloodBattle, NewDayAddsAttemptsWhileSceneIsOpen) {
    qorv::pb::contract::game::activity::BloodBattleEnterOutput finishedResponse;
    finishedResponse.mutable_data()->mutable_status_data()->set_view_type(qorv::pb::entity::game::activity::END);
    // Just the first response says that the day is over. The tap on the battle button triggers a
    // new request, which the test server answers with its real state, where attempts are left.
    support::server().setNextResponse(kEnterPath, finishedResponse);
    enter();
    tap(kBattleButton);
    waitForScene<ImproveScene>();
}

TEST_F(BloodBattle, NewDayRestartsWithBoostSelection) {
    enter();
    tap(kBattleButton);
    waitForScene<ImproveScene>();
    tap("确定");
    play(0.5);
    tap(kFirstBoost);
    waitForScene<ChallengeScene>();
    support::server().updateTestPlayer([](sandbox::PlayerState& state) {
        // Moving the stored day back by one makes the server see a new day at the next request,
        // without changing the clock.
        state.mutable_blood_battle()->set_day(state.blood_battle().day() - 1);
        state.mutable_blood_battle()->mutable_status()->set_total_stars(5);
    });
    // The client still shows the old day's opponents. The fight request is what reveals the
    // change.
    tap(kHardOpponent);
    EXPECT_TRUE(sees("新的一天开始了"));
    tap("取消");
    play(0.5);
    tap(kBackButton);
    waitForScene<Scene>();
    // The boost chosen before belongs to the old day, so the way leads through the boost selection
    // again and not straight to the opponents.
    tap(kBattleButton);
    waitForScene<ImproveScene>();
}

}  // namespace
