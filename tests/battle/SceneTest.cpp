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

class BattleScenes : public InTown {
protected:
    /// Starts the battle and waits until its scene is shown.
    void begin(const Record& record, bool skippable = false,
               scene::battle::BattleContext context = scene::Ident::kTown) {
        const auto battle = ReplayData::replayDataForPlayback(record.replay, 1);
        battle->skippable = skippable;
        routes::toBattle(context, battle);
        ASSERT_TRUE(playUntil([] { return !scene<scene::battle::Scene>(); }));
        ASSERT_TRUE(playUntil([] { return scene<scene::battle::Scene>() != nullptr; }));
        engine::clearSystemLog();
        play(0.2);
    }
    /// Returns how many times the result scene has been created since the battle began, according to the system log.
    static int results() {
        int count = 0;
        for (const std::string& line : engine::systemLogLines())
            if (line.find("before scheduledCreateTargetSceneCallback") != std::string::npos) ++count;
        return count;
    }
};

TEST_F(BattleScenes, PlaysCompleteBattleThenShowsResult) {
    Record record({1001, 1002, 1008}, {60003, 60004, 1011});
    record.addAction(kLeft, 0).setState(0, HeroState::ACTIVE);
    record.addAction(kRight, 1000).setState(0, HeroState::ACTIVE);
    record.blow(kLeft, kRight, 0, 240, 1);
    record.blow(kRight, kLeft, 0, 455, 6);
    record.addAction(kLeft, 2200).changeFury(100);
    record.addAction(kCenter, 0).addEffect(101);
    record.addAction(kLeft, 800).setState(1, HeroState::ATTACK_IN);
    record.addAction(kLeft, 0).addLabel(1, battle::Label::TEXT, "霜环");
    record.addAction(kRight, 700).setState(0, HeroState::DEFEND_IN);
    record.blow(kLeft, kRight, 0, 760, 2);
    record.addAction(kLeft, 300).setState(1, HeroState::ATTACK_OUT);
    record.addAction(kRight, 1000).setState(0, HeroState::DEAD);
    record.addAction(kRight, 800).setState(1, HeroState::ACTIVE);
    record.addAction(kRight, 900).addLabel(1, battle::Label::ATTACK_BUFF).addEffect(10);
    begin(record);
    EXPECT_TRUE(sees("赤焰剑士") && sees("独眼首领"));
    const struct {
        double until;
        const char* picture;
    } moments[] = {{0.8, "1-face-to-face"}, {1.4, "2-hit"},        {2.55, "3-critical"}, {5.3, "4-full-fury"},
                   {5.75, "5-joining"},     {6.6, "6-skill"},      {7.45, "7-together"}, {9.2, "8-falling"},
                   {9.9, "9-dead"},         {10.75, "10-stronger"}};
    double now = 0.2;
    for (const auto& [until, name] : moments) {
        play(until - now);
        now = until;
        picture(name);
    }
    EXPECT_TRUE(playUntil([] { return results() == 1; }));
}

TEST_F(BattleScenes, ShowsResultOnlyOnce) {
    Record record({1001}, {1002});
    record.addAction(kLeft, 1000).setState(0, HeroState::ACTIVE);
    begin(record);
    tap("跳过");
    EXPECT_EQ(results(), 0) << "this battle can't be skipped";
    play(1);
    EXPECT_EQ(results(), 1);

    enter();
    begin(record, true);
    play(0.7);
    tap("跳过");  // taps "skip" just before the end of the battle
    play(1);
    EXPECT_EQ(results(), 1);

    enter();
    begin(Record({1001}, {1002}));  // a battle without actions
    play(0.5);
    EXPECT_EQ(results(), 1);
}

TEST_F(BattleScenes, ShowsAdvertBeforeBattleButNotBeforeReplay) {
    const auto isLoadedWithin = [](double seconds) {
        play(seconds);
        return scene<scene::battle::Scene>() != nullptr;
    };
    Record record({1001}, {1002});
    record.addAction(kLeft, 60000).setState(0, HeroState::ACTIVE);
    const auto battle = ReplayData::replayDataForPlayback(record.replay, 1);
    battle->skippable = true;
    routes::toBattle(scene::Ident::kFriendship, battle);
    EXPECT_FALSE(isLoadedWithin(2.5));
    EXPECT_TRUE(isLoadedWithin(1.5));
    tap("跳过");
    ASSERT_TRUE(playUntil([] { return sees("重播"); }));
    play(1);
    tap("重播");
    EXPECT_TRUE(isLoadedWithin(1.5));
}

TEST_F(BattleScenes, SwitchesBetweenThreeSpeeds) {
    const auto speed = [] { return engine::Director::instance().timeScale(); };
    Record record({1001}, {1002});
    record.addAction(kLeft, 60000).setState(0, HeroState::ACTIVE);
    enter(1);
    begin(record, true);
    tap("加速");
    EXPECT_EQ(speed(), 1) << "higher speeds are still locked at level 1";

    enter(30);
    begin(record, true);
    tap("加速");
    EXPECT_EQ(speed(), 2);
    tap("2 倍速");
    EXPECT_EQ(speed(), 4);
    tap("4 倍速");
    EXPECT_EQ(speed(), 1);
    tap("加速");
    enter();
    play(0.5);
    EXPECT_EQ(speed(), 1) << "the battle speed must not affect the town";
}

/// Returns a random replay with invalid data, such as extreme numbers, unknown hero classes, and indexes of missing
/// heroes.
Record wrongRecord(unsigned seed) {
    std::mt19937 random(seed);
    const auto below = [&](unsigned end) { return random() % end; };
    const auto number = [&] { return below(8) == 0 ? int(random()) : int(below(200)) - 100; };
    const auto place = [&] { return below(9) == 0 ? number() : int(below(10)); };
    const unsigned classIds[] = {0, 1001, 1002, 1005, 4711, 60001, 60004, 99999};
    std::vector<unsigned> teams[2];
    for (auto& team : teams)
        for (unsigned i = below(11); i > 0; --i) team.push_back(classIds[below(8)]);
    Record record(teams[0], teams[1]);
    for (auto* const team : {record.replay->mutable_left_hand_side(), record.replay->mutable_right_hand_side()}) {
        team->set_max_fury(below(3) * 50);
        for (auto& member : *team->mutable_members()) {
            member.set_max_health(below(3) * 500);
            member.set_max_mana(unsigned(number()));
            member.set_level(unsigned(number()));
        }
    }
    for (int i = 0; i < 120; ++i) {
        const auto side = battle::Action::Side(1 + below(3));
        if (below(9) == 0) record.beginTurn();
        if (below(20) == 0) record.replay->add_rounds()->add_turns();
        sandbox::ActionBuilder step = record.addAction(side, below(3) * below(40));
        switch (below(5)) {
            case 0:
            case 1:
                step.setState(place(), HeroState::State(1 + below(7)));
                break;
            case 2:
                step.changeValue(place(), HeroStatus::Item(1 + below(4)), number());
                break;
            case 3:
                step.changeFury(number());
                break;
            default:
                step.addLabel(place(), battle::Label::Type(1 + below(17)), "-12", 30).addEffect(below(15));
                step.setMotion(battle::Effects::Motion(below(7)));
        }
    }
    return record;
}

TEST_F(BattleScenes, FinishesReplaysWithInvalidData) {
    for (unsigned seed = 0; seed < 20; ++seed) {
        SCOPED_TRACE(seed);
        begin(wrongRecord(seed));
        EXPECT_TRUE(playUntil([] { return results() == 1; }));
    }
}

}  // namespace
