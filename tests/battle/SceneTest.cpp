// Tests for the battle scene, from its start until the result is shown.
#include <random>

#include "Routes.h"
#include "battle/Record.h"
#include "scene/battle/BattleScene.h"
#include "town/Town.h"
#include "user_data/ReplayData.h"

using namespace qorv;
using battle::HeroState;
using battle::HeroStatus;
using battle::kCenter;
using battle::kLeft;
using battle::kRight;
using battle::Record;
using user_data::ReplayData;

namespace {

// Each test here scripts a battle as a Record, or generates one, and hands its replay to the real
// scene route. It then advances the game clock with `play` or `playUntil` and checks what is on
// screen. The end of a battle is judged by `countResultScenes`, which reads the system log.
// `beginBattle` clears that log, so a count covers just the battle started last, even when one
// test runs several.
class BattleScenes : public InTown {
protected:
    static constexpr bool kSkippable = true;

    /// Starts the battle and waits until its scene is shown.
    void beginBattle(const Record& record, bool isSkippable = false) {
        const auto battle = ReplayData::replayDataForPlayback(record.replay, 1);
        battle->skippable = isSkippable;
        routes::toBattle(scene::Ident::kTown, battle);
        // Two waits are needed because a battle scene may still be open from the previous battle,
        // as in a loop that starts one battle after another. Waiting just for a scene to exist
        // would succeed at once with the old one.
        ASSERT_TRUE(playUntil([] { return !scene<scene::battle::Scene>(); }));
        ASSERT_TRUE(playUntil([] { return scene<scene::battle::Scene>() != nullptr; }));
        // Cleared before the next `play`, so that the result of a very short battle is still
        // counted.
        engine::clearSystemLog();
        play(0.2);
    }
    /// Returns the number of result scenes created since the battle began, according to the system log.
    static int countResultScenes() {
        int count = 0;
        // Relies on the exact wording of a log message. If that message changes, the count stays 0
        // and the tests that wait for a result fail.
        for (const std::string& line : engine::systemLogLines())
            if (line.find("before scheduledCreateTargetSceneCallback") != std::string::npos) ++count;
        return count;
    }
};

TEST_F(BattleScenes, PlaysCompleteBattleThenShowsResult) {
    Record record({1001, 1002, 1008}, {60003, 60004, 1011});
    record.addAction(kLeft, 0).setState(0, HeroState::ACTIVE);
    record.addAction(kRight, 1000).setState(0, HeroState::ACTIVE);
    record.addAttack(kLeft, kRight, 0, 240, 1);
    record.addAttack(kRight, kLeft, 0, 455, 6);
    record.addAction(kLeft, 2200).changeFury(100);
    record.addAction(kCenter, 0).addEffect(101);
    record.addAction(kLeft, 800).setState(1, HeroState::ATTACK_IN);
    record.addAction(kLeft, 0).addLabel(1, battle::Label::TEXT, "霜环");
    record.addAction(kRight, 700).setState(0, HeroState::DEFEND_IN);
    record.addAttack(kLeft, kRight, 0, 760, 2);
    record.addAction(kLeft, 300).setState(1, HeroState::ATTACK_OUT);
    record.addAction(kRight, 1000).setState(0, HeroState::DEAD);
    record.addAction(kRight, 800).setState(1, HeroState::ACTIVE);
    record.addAction(kRight, 900).addLabel(1, battle::Label::ATTACK_BUFF).addEffect(10);
    beginBattle(record);
    EXPECT_TRUE(sees("赤焰剑士") && sees("独眼首领"));
    const struct {
        double battleTime;
        const char* screenshotName;
    } screenshots[] = {{0.8, "1-face-to-face"}, {1.4, "2-hit"},        {2.55, "3-critical"}, {5.3, "4-full-fury"},
                       {5.75, "5-joining"},     {6.6, "6-skill"},      {7.45, "7-together"}, {9.2, "8-falling"},
                       {9.9, "9-dead"},         {10.75, "10-stronger"}};
    // `beginBattle` has already played 0.2 s of the battle.
    double elapsedTime = 0.2;
    for (const auto& [battleTime, screenshotName] : screenshots) {
        // The table holds times since the start of the battle, so the difference is played: 0.8 -
        // 0.2 = 0.6 s for the first picture, then 1.4 - 0.8 = 0.6 s for the second. The entries
        // must therefore stay in ascending order.
        play(battleTime - elapsedTime);
        elapsedTime = battleTime;
        saveScreenshot(screenshotName);
    }
    EXPECT_TRUE(playUntil([] { return countResultScenes() == 1; }));
}

TEST_F(BattleScenes, ShowsResultOnlyOnce) {
    Record record({1001}, {1002});
    // One action after 1000 ms makes the battle last about a second, which the waiting times below
    // depend on.
    record.addAction(kLeft, 1000).setState(0, HeroState::ACTIVE);
    beginBattle(record);
    tap("跳过");
    EXPECT_EQ(countResultScenes(), 0) << "this battle can't be skipped";
    play(1);
    EXPECT_EQ(countResultScenes(), 1);

    enterTown();
    beginBattle(record, kSkippable);
    // Together with the 0.2 s from `beginBattle` this reaches about 0.9 s, shortly before the
    // action at 1000 ms.
    play(0.7);
    tap("跳过");  // taps "skip" just before the end of the battle
    // Long enough for the regular end of the battle to pass as well. If both the skip and the
    // regular end opened a result, the count would be 2.
    play(1);
    EXPECT_EQ(countResultScenes(), 1);

    enterTown();
    beginBattle(Record({1001}, {1002}));  // a battle without actions
    play(0.5);
    EXPECT_EQ(countResultScenes(), 1);
}

TEST_F(BattleScenes, ShowsAdvertBeforeBattleButNotBeforeReplay) {
    // Each call moves the clock forward, so the waiting times add up: the second call below checks
    // the state 2.5 + 1.5 = 4 s after the route was opened.
    const auto isBattleOpenAfter = [](double seconds) {
        play(seconds);
        return scene<scene::battle::Scene>() != nullptr;
    };
    Record record({1001}, {1002});
    // The minute-long action keeps the battle from ending by itself, so the result appears because
    // of the tap on "skip".
    record.addAction(kLeft, 60000).setState(0, HeroState::ACTIVE);
    const auto battle = ReplayData::replayDataForPlayback(record.replay, 1);
    battle->skippable = true;
    // Calls the route directly because `beginBattle` would wait for the scene and hide the delay
    // that is measured here.
    routes::toBattle(scene::Ident::kFriendship, battle);
    EXPECT_FALSE(isBattleOpenAfter(2.5));
    EXPECT_TRUE(isBattleOpenAfter(1.5));
    tap("跳过");
    ASSERT_TRUE(playUntil([] { return sees("重播"); }));
    play(1);
    tap("重播");
    // 1.5 s is less than the 2.5 s after which the first battle was still not open, so an advert
    // before the replay would make this fail.
    EXPECT_TRUE(isBattleOpenAfter(1.5));
}

TEST_F(BattleScenes, SwitchesBetweenThreeSpeeds) {
    const auto speed = [] { return engine::Director::instance().timeScale(); };
    Record record({1001}, {1002});
    record.addAction(kLeft, 60000).setState(0, HeroState::ACTIVE);
    enterTown(1);
    beginBattle(record, kSkippable);
    // The button's text names the current speed, so the text to tap changes with each step: 1 to
    // 2, 2 to 4, and 4 back to 1.
    tap("加速");
    EXPECT_EQ(speed(), 1) << "higher speeds are still locked at level 1";

    enterTown(30);
    beginBattle(record, kSkippable);
    tap("加速");
    EXPECT_EQ(speed(), 2);
    tap("2 倍速");
    EXPECT_EQ(speed(), 4);
    tap("4 倍速");
    EXPECT_EQ(speed(), 1);
    // Raises the speed to 2 again, so that leaving the battle has something to reset.
    tap("加速");
    enterTown();
    play(0.5);
    EXPECT_EQ(speed(), 1) << "the battle speed must not affect the town";
}

/// Returns a random replay with invalid data, such as extreme numbers, unknown hero classes and out-of-range hero
/// indexes.
Record createInvalidRecord(unsigned seed) {
    // The seed determines the whole record, so a failing seed can be run again in the same build
    // to get the same data.
    std::mt19937 random(seed);
    const auto randomBelow = [&](unsigned limit) { return random() % limit; };
    // One number in eight comes from the full range of int, including huge negative values. The
    // others lie between -100 and 99.
    const auto randomNumber = [&] { return randomBelow(8) == 0 ? int(random()) : int(randomBelow(200)) - 100; };
    // Mostly 0 to 9. As a team has at most 10 members and often fewer, even these indexes can
    // point past its end.
    const auto randomHeroIndex = [&] { return randomBelow(9) == 0 ? randomNumber() : int(randomBelow(10)); };
    const unsigned classIds[] = {0, 1001, 1002, 1005, 4711, 60001, 60004, 99999};
    std::vector<unsigned> teams[2];
    // A team gets 0 to 10 heroes, so one or both sides can be empty. The 8 in the draw must match
    // the length of `classIds`.
    for (auto& team : teams)
        for (unsigned remaining = randomBelow(11); remaining > 0; --remaining) team.push_back(classIds[randomBelow(8)]);
    Record record(teams[0], teams[1]);
    for (auto* const team : {record.replay->mutable_left_hand_side(), record.replay->mutable_right_hand_side()}) {
        team->set_max_fury(randomBelow(3) * 50);
        for (auto& member : *team->mutable_members()) {
            // 0, 500 or 1000. The zero covers health bars without a maximum.
            member.set_max_health(randomBelow(3) * 500);
            // Negative numbers wrap around: -1 becomes 4294967295.
            member.set_max_mana(unsigned(randomNumber()));
            member.set_level(unsigned(randomNumber()));
        }
    }
    for (int i = 0; i < 120; ++i) {
        const auto side = battle::Action::Side(1 + randomBelow(3));
        if (randomBelow(9) == 0) record.beginTurn();
        // Adds a round directly to the replay, bypassing the methods of Record.
        if (randomBelow(20) == 0) record.replay->add_rounds()->add_turns();
        // The delay is at most 2 * 39 = 78 ms, so the 120 actions add up to at most 9360 ms and
        // the battle stays short. At least a third of the delays are 0, which makes actions
        // coincide.
        sandbox::ActionBuilder action = record.addAction(side, randomBelow(3) * randomBelow(40));
        switch (randomBelow(5)) {
            case 0:
            case 1:
                action.setState(randomHeroIndex(), HeroState::State(1 + randomBelow(7)));
                break;
            case 2:
                action.changeValue(randomHeroIndex(), HeroStatus::Item(1 + randomBelow(4)), randomNumber());
                break;
            case 3:
                action.changeFury(randomNumber());
                break;
            default:
                action.addLabel(randomHeroIndex(), battle::Label::Type(1 + randomBelow(17)), "-12", 30)
                    .addEffect(randomBelow(15));
                action.setMotion(battle::Effects::Motion(randomBelow(7)));
        }
    }
    return record;
}

TEST_F(BattleScenes, FinishesReplaysWithInvalidData) {
    for (unsigned seed = 0; seed < 20; ++seed) {
        // Adds the seed to failure messages, including those from `beginBattle`.
        SCOPED_TRACE(seed);
        beginBattle(createInvalidRecord(seed));
        // A replay passes if it reaches its result. What is displayed on the way is not checked.
        EXPECT_TRUE(playUntil([] { return countResultScenes() == 1; }));
    }
}

}  // namespace
