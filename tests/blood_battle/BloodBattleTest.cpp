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

constexpr engine::Point kBack{22, 284}, kToBattle{376, 142}, kFirstOffer{182, 57}, kHard{88, 28};
constexpr const char *kEnter = "BloodBattle/Enter", *kChoose = "BloodBattle/AdditionChoose";

class BloodBattle : public Heroes {
protected:
    BloodBattle() { setDaysHere(2); }
    static void setDaysHere(unsigned days) {
        support::server().changePlayer([=](sandbox::PlayerState& state) { state.set_login_day_count(days); });
    }
    void enter(unsigned heroLevel = 60, const std::function<void()>& way = routes::toBloodBattle) {
        change([&](sandbox::Player& player) {
            for (auto& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes())
                sandbox::levelUpHero(hero, *tables, heroLevel);
        });
        leaveTo(way);
        arrive<Scene>();
    }
    static const Status& status() { return BattleDataManager::instance().data()->status_data(); }
    /// Taps an opponent to start the fight and waits until the result is shown.
    void fight(engine::Point opponent) {
        tap(opponent);
        arrive<scene::battle::Scene>();
        ASSERT_TRUE(support::repeatUntil([] { play(10); }, [] { return scene<Result>() != nullptr; }));
        play(1);
    }
};

TEST_F(BloodBattle, BoostAndVictoryLeadToNextLevel) {
    enter();
    picture("main");
    EXPECT_TRUE(sees("0/3")) << "no attempts are used yet";
    tap(kToBattle);
    arrive<ImproveScene>();
    play(0.5);
    picture("yesterday");
    tap("确定");
    play(0.5);
    picture("boosts");
    tap(kBack);
    EXPECT_TRUE(scene<ImproveScene>()) << "a player who can afford a boost must choose one";
    support::server().loseNextResponse(kChoose);  // a boost costs stars: the retry must not deduct them again
    tap(kFirstOffer);
    ASSERT_TRUE(waitFor("重试"));
    tap("重试");
    arrive<ChallengeScene>();
    picture("opponents");
    EXPECT_EQ(status().current_additions_size(), 1);
    EXPECT_EQ(status().available_stars(), 5u);

    fight(kHard);
    picture("won");
    EXPECT_EQ(status().gained_stars(), 3u);
    tap("继续");
    arrive<ChallengeScene>();
    EXPECT_EQ(status().current_level(), 2u);
    tap(kBack);
    arrive<Scene>();
    EXPECT_EQ(support::server().countRequests(kEnter), 1u) << "the scene must reuse the data that is already loaded";
    EXPECT_FALSE(sees("第 13 名")) << "the victory must improve the player's rank";
    tap(kBack);
    arrive<scene::town::Scene>();
    EXPECT_TRUE(sees("穿过迷雾的远征")) << "the town must open the battle selection";
    EXPECT_FALSE(BattleDataManager::instance().data());
}

TEST_F(BloodBattle, NewPlayerStartsWithoutStars) {
    setDaysHere(1);
    enter();
    EXPECT_EQ(status().available_stars(), 0u);
    tap(kToBattle);
    arrive<ChallengeScene>();
}

TEST_F(BloodBattle, EndsAfterThreeDefeats) {
    change([](sandbox::Player& player) { player.mutable_formation()->mutable_queue()->Truncate(1); });
    enter(1);
    for (unsigned run = 1; run <= 3; ++run) {
        EXPECT_EQ(status().current_batch(), run);
        tap(kToBattle);
        arrive<ImproveScene>();
        play(0.5);
        tap("确定");
        play(0.5);
        tap(kFirstOffer);
        arrive<ChallengeScene>();
        fight(kHard);
        tap("继续");
        arrive<Scene>();
    }
    picture("over");
    EXPECT_TRUE(sees("3/3"));
    tap(kToBattle);
    EXPECT_TRUE(sees("明天再来"));
    tap("确定");
    play(0.5);
    EXPECT_TRUE(scene<Scene>());
}

TEST_F(BloodBattle, ReloadsStateAfterCancelledRequest) {
    enter();
    tap(kToBattle);
    arrive<ImproveScene>();
    play(0.5);
    tap("确定");
    play(0.5);
    support::server().setNextError(kChoose, 1, "新的一天开始了");
    tap(kFirstOffer);
    ASSERT_TRUE(waitFor("重试"));
    tap("取消");
    play(0.5);
    tap(kBack);  // after a failed request, the player may leave without choosing a boost
    arrive<ChallengeScene>();
    tap(kBack);
    arrive<Scene>();
    EXPECT_EQ(support::server().countRequests(kEnter), 2u);
}

TEST_F(BloodBattle, VictoryWithoutDailyDataReturnsToMainScene) {
    const auto replay = std::make_shared<user_data::ReplayData::Replay>();
    replay->mutable_result()->set_title(pb::entity::game::battle_data::Result_Rating_VICTORY_L);
    const auto battle = std::make_shared<user_data::ReplayData>(user_data::ReplayData::kBloodBattle, replay);
    leaveTo([&] { routes::toBloodBattleResult(scene::Ident::kTown, battle); });
    arrive<Result>();
    tap("继续");
    arrive<Scene>();
}

TEST_F(BloodBattle, RankingsAreSeparatedByTeamSize) {
    enter();
    tap("排行榜");
    arrive<RankingScene>();
    play(0.5);
    picture("ranking");
    EXPECT_EQ(order({"狄俄墨得斯", "忒修斯"}), (std::vector<std::string>{"狄俄墨得斯", "忒修斯"}));
    tap("六人");
    play(0.5);
    EXPECT_FALSE(sees("狄俄墨得斯"));
    tap("阵容");
    arrive<scene::formation_preview::Scene>();
    tap(kBack);
    arrive<RankingScene>();
    EXPECT_FALSE(sees("狄俄墨得斯")) << "the ranking of six-hero teams must still be selected";
    tap(kBack);
    arrive<Scene>();
}

TEST_F(BloodBattle, TutorialLeadsToBoostSelection) {
    enter(60, routes::toBloodBattleGuided);
    play(1);
    picture("lesson");
    EXPECT_TRUE(sees("逐层挑战"));
    tap("排行榜");
    EXPECT_TRUE(scene<Scene>());
    tap(kToBattle);
    arrive<ImproveScene>();
}

TEST_F(BloodBattle, TutorialDoesNotBlockPlayerWithoutAttempts) {
    qorv::pb::contract::game::activity::BloodBattleEnterOutput over;
    over.mutable_data()->mutable_status_data()->set_view_type(qorv::pb::entity::game::activity::END);
    for (int asked = 0; asked < 2; ++asked) support::server().setNextResponse(kEnter, over);
    enter(60, routes::toBloodBattleGuided);
    tap(kToBattle);
    EXPECT_TRUE(sees("今天的挑战次数已用完"));
    tap("确定");
    play(1);
    tap(kBack);
    arrive<scene::town::Scene>();
}

TEST_F(BloodBattle, TutorialDoesNotBlockPlayerWithoutDailyData) {
    enter(60, routes::toBloodBattleGuided);
    play(1);
    BattleDataManager::instance().clear();
    tap(kToBattle);
    tap(kBack);
    arrive<scene::town::Scene>();
}

TEST_F(BloodBattle, NewDayAddsAttemptsWhileSceneIsOpen) {
    qorv::pb::contract::game::activity::BloodBattleEnterOutput over;
    over.mutable_data()->mutable_status_data()->set_view_type(qorv::pb::entity::game::activity::END);
    support::server().setNextResponse(kEnter, over);
    enter();
    tap(kToBattle);
    arrive<ImproveScene>();
}

TEST_F(BloodBattle, NewDayRestartsWithBoostSelection) {
    enter();
    tap(kToBattle);
    arrive<ImproveScene>();
    tap("确定");
    play(0.5);
    tap(kFirstOffer);
    arrive<ChallengeScene>();
    support::server().changePlayer([](sandbox::PlayerState& state) {
        state.mutable_blood_battle()->set_day(state.blood_battle().day() - 1);
        state.mutable_blood_battle()->mutable_status()->set_total_stars(5);
    });
    tap(kHard);
    EXPECT_TRUE(sees("新的一天开始了"));
    tap("取消");
    play(0.5);
    tap(kBack);
    arrive<Scene>();
    tap(kToBattle);
    arrive<ImproveScene>();
}

}  // namespace
