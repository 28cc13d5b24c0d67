// Tests for the playback of battle replays, and for the battle view that shows them.
#include "battle/Record.h"
#include "interface/Screen.h"
#include "scene/battle/MainUi.h"
#include "scene/battle/ReplayManager.h"

using namespace qorv;
using namespace scene::battle;
using battle::kLeft;
using battle::kRight;
using battle::Record;
using testing::ElementsAre;

namespace {

/// Listener that records each call as a line of text.
struct Listener : ReplayListener {
    // Each entry holds the name, the side and three numbers, with 0 for unused ones. "status 1 3 2
    // -5" means side 1, target 3, item 2 and a change of -5.
    std::vector<std::string> calls;
    void recordCall(const char* name, Side side, std::int64_t firstArgument, std::int64_t secondArgument = 0,
                    std::int64_t thirdArgument = 0) {
        calls.push_back(std::string(name) + " " + std::to_string(int(side)) + " " + std::to_string(firstArgument) +
                        " " + std::to_string(secondArgument) + " " + std::to_string(thirdArgument));
    }
    void onHeroActivated(Side side, int index) override { recordCall("active", side, index); }
    void onHeroDied(Side side, int index) override { recordCall("dead", side, index); }
    void onHeroDefendIn(Side side, int index) override { recordCall("defend in", side, index); }
    void onHeroDefendOut(Side side, int index) override { recordCall("defend out", side, index); }
    void onHeroAttackIn(Side side, int index) override { recordCall("attack in", side, index); }
    void onHeroAttackOut(Side side, int index) override { recordCall("attack out", side, index); }
    void onHeroStatusChanged(Side side, std::uint32_t target, int item, int delta) override {
        recordCall("status", side, target, item, delta);
    }
    void onTeamStatusChanged(Side side, int item, int delta) override { recordCall("team", side, item, delta); }
    // The node itself is ignored; only the side shows in the log.
    void addAnimation(Side side, engine::Node*) override { recordCall("animation", side, 0); }
    void addMotion(Side side, int motion) override { recordCall("motion", side, motion); }
    // The flag is written as the third number, 0 or 1.
    void addPopupLabel(Side side, std::uint32_t target, PopupLabel*, bool fixed) override {
        recordCall("label", side, target, fixed);
    }
    // The call has no side, so the center is recorded, which prints as -1.
    void addSkillNameLabel(SkillNameLabel*) override { recordCall("skill", Side::kCenter, 0); }

    // Empties the log while returning it, so that each check sees only the calls since the last
    // one.
    std::vector<std::string> takeCalls() { return std::exchange(calls, {}); }
};

// Plays a record without a battle view. The listener's log shows what was played and in which
// order, and finishedCount how often the end was reported.
class ReplayPlayback : public Interface {
protected:
    void startPlayback(const Record& record, float speed = 1) { manager.playback(record.replay, speed); }
    /// Runs frames of 10 ms each. Returns the calls that the listener received during these frames.
    std::vector<std::string> runFrames(int frameCount) {
        for (int frame = 0; frame < frameCount; ++frame) {
            // The engine's clock and the manager advance by the same 10 ms, which keeps animations
            // and replay time in step.
            engine::Director::instance().step(0.01);
            manager.update(0.01f);
        }
        return listener.takeCalls();
    }
    Listener listener;
    int finishedCount = 0;
    // Declared last because it uses the listener and the counter: it is constructed after them and
    // destroyed before them.
    ReplayManager manager{&listener, [this] { ++finishedCount; }};
};

TEST_F(ReplayPlayback, RunsActionsInOneFrameUntilNextPause) {
    Record record({1001}, {1002});
    record.addAction(kLeft, 0).setState(0, battle::HeroState::ACTIVE);
    // Add a round without turns and a round with an empty turn. The playback must skip both.
    record.replay->add_rounds();
    record.replay->add_rounds()->add_turns();
    record.replay->mutable_rounds(2)->add_turns();
    record.addAction(kRight, 500).setState(0, battle::HeroState::ACTIVE);
    record.addAction(kRight, 1000).setState(0, battle::HeroState::DEAD);
    startPlayback(record);
    // The first action has no pause, so the second one runs in the same frame. Its pause of 500 ms
    // then stops the playback.
    EXPECT_THAT(runFrames(1), ElementsAre("active 0 0 0 0", "active 1 0 0 0"));
    // 49 frames have run by now, or 490 ms, which is still within the pause.
    EXPECT_THAT(runFrames(48), ElementsAre());
    manager.setSpeedRatio(4);  // only affects later pauses, not the current one
    EXPECT_THAT(runFrames(3), ElementsAre("dead 1 0 0 0"));
    // The last pause is 1000 ms at four times the speed, so 250 ms or 25 frames. These 23 frames
    // end just before it is over, and the next 4 pass its end.
    runFrames(23);
    EXPECT_EQ(finishedCount, 0);
    runFrames(4);
    EXPECT_EQ(finishedCount, 1);
    // Further updates after the end must not report it again.
    runFrames(10);
    EXPECT_EQ(finishedCount, 1);
}

TEST_F(ReplayPlayback, AppliesEffectsOfActionInFixedOrder) {
    Record record({1001}, {1002});
    record.addAction(kRight, 0);
    record.addAction(kLeft, 0);
    // Index 0 is the action of the right side and index 1 that of the left, in the order added
    // above.
    auto& actions = *record.replay->mutable_rounds(0)->mutable_turns(0)->mutable_actions();
    battle::Action& action = actions[0];
    // 31 has the five lowest bits set, and five kinds of data are filled in below: visual effects,
    // sound, hero status, team status and hero state.
    action.set_commands(31);
    auto& effects = *action.mutable_add_visual_effect_data();
    // The types take different paths: TEXT arrives as a skill name, the others as popup labels,
    // and of those only ATTACK_BUFF has the fixed flag set.
    for (const auto type : {battle::Label::HEALTH_DEBUFF, battle::Label::ATTACK_BUFF, battle::Label::TEXT,
                            battle::Label::HEALTH_DEBUFF_CRITICAL}) {
        auto& label = *effects.add_labels();
        label.set_type(type);
        label.set_value(0);
    }
    effects.add_motions(battle::Effects::FLASH);
    effects.add_animations(100);
    // Must be skipped without a call, so just one "animation" entry is expected.
    effects.add_animations(99999);  // an animation that doesn't exist
    action.mutable_add_auditory_effect_data()->set_sound_class_id(7);
    auto& status = *action.add_modify_hero_status_data();
    status.set_target(3);
    status.set_item(battle::HeroStatus::MP);
    status.set_detla(-5);
    auto& fury = *action.add_modify_team_status_data();
    fury.set_item(battle::Action::ModifyTeamStatusData::FURY);
    fury.set_side(kLeft);  // ignored: the action's own side is used instead
    fury.set_detla(8);
    // Filled in last but expected first: the order of the calls doesn't follow the order in which
    // the data was added.
    auto& state = *action.add_modify_hero_state_data();
    state.set_index(2);
    state.set_state(battle::HeroState::ATTACK_IN);
    *actions[1].add_modify_hero_state_data() = state;  // ignored: the action's command flag for this data isn't set
    startPlayback(record);
    // The sound leaves no entry because the listener has no call for it. All entries except the
    // skill name have side 1, the side of the action.
    EXPECT_THAT(runFrames(1),
                ElementsAre("attack in 1 2 0 0", "team 1 1 8 0", "status 1 3 2 -5", "animation 1 0 0 0",
                            "motion 1 3 0 0", "label 1 0 0 0", "label 1 0 1 0", "skill -1 0 0 0", "label 1 0 0 0"));
    // Neither action has a pause, so the playback also ends within this frame.
    EXPECT_EQ(finishedCount, 1);
}

TEST_F(ReplayPlayback, AnimationPoolReusesIdleNodes) {
    AnimationNodePool pool;
    // Preloading the same animation for the same side twice must still leave a single idle node.
    pool.preload(100, Side::kRight);
    pool.preload(100, Side::kRight);
    EXPECT_EQ(pool.unusedCount(100, Side::kRight), 1u);
    {
        // Holding the references keeps the nodes in use, so the pool can't hand out the same one
        // twice. The first request takes the preloaded node, which leaves none unused.
        std::vector<engine::Ref<AnimationNode>> nodes;
        for (int i = 0; i < 10; ++i) {
            nodes.push_back(pool.animationWithId(100, Side::kRight));
            EXPECT_EQ(nodes.back()->scaleX(), -1) << "animations on the right side are mirrored";
            screen->addChild(nodes.back().get());
        }
        EXPECT_EQ(pool.unusedCount(100, Side::kRight), 0u);
        EXPECT_EQ(pool.animationWithId(100, Side::kLeft)->scaleX(), 1);
    }
    // The vector is gone, and the animations have time to end and leave the screen. Of the ten
    // nodes, only eight are expected back as unused.
    play(1.5);
    EXPECT_EQ(pool.unusedCount(100, Side::kRight), 8u);
}

/// Returns the percentages of all progress bars among a node's descendants.
std::vector<int> progressPercentages(const engine::Node& node) {
    // Goes depth first, with a bar before its own descendants and siblings in child order. Callers
    // rely on this: in the main gauge, index 0 is health and index 1 is mana. The starting node
    // itself isn't checked.
    std::vector<int> percentages;
    for (const engine::Node* const child : node.children()) {
        // Adding 0.5 before the cast rounds to the nearest percentage, for example 39.7 to 40, so
        // small float errors don't matter.
        if (const auto* const bar = dynamic_cast<const engine::ProgressBar*>(child))
            percentages.push_back(int(bar->percentage() + 0.5f));
        for (const int childPercentage : progressPercentages(*child)) percentages.push_back(childPercentage);
    }
    return percentages;
}

// Shows a record in the real battle view. Tests then call the view's listener methods directly,
// without a ReplayManager, so they control the timing of each change.
class ReplayView : public Interface {
protected:
    // Can be called repeatedly, but the caller must first remove the previous view from the
    // screen.
    void showReplay(const Record& record) {
        ui = MainUi::load();
        ui->setReplay(*record.replay);
        screen->addChild(ui.get());
        play(0.1);
    }
    // MainUi contains one view for each side, so the cast names the side before converting to the
    // common SideView.
    SideView& leftSide() { return static_cast<LeftSide&>(*ui); }
    SideView& rightSide() { return static_cast<RightSide&>(*ui); }
    engine::Ref<MainUi> ui;
};

TEST_F(ReplayView, HealthChangesImmediatelyAndManaGradually) {
    showReplay(Record({1001, 1002}, {60001}));
    ui->onHeroActivated(Side::kLeft, 0);
    play(0.1);
    EXPECT_THAT(progressPercentages(*leftSide().mainGauge), ElementsAre(100, 40))
        << "both bars rise without an animation";
    // 1000 - 300 leaves 700 of 1000, so health shows 70 at once, while mana still shows 40.
    ui->onHeroStatusChanged(Side::kLeft, 0, battle::HeroStatus::HP, -300);
    ui->onHeroStatusChanged(Side::kLeft, 0, battle::HeroStatus::MP, -40);
    EXPECT_THAT(progressPercentages(*leftSide().mainGauge), ElementsAre(70, 40));
    play(0.2);
    // Halfway from 40 down to 0, with a tolerance of 8 because the exact value depends on the
    // frames.
    EXPECT_NEAR(progressPercentages(*leftSide().mainGauge)[1], 20, 8);
    // Far above the maximum of 1000: the bar must stop at 100.
    ui->onHeroStatusChanged(Side::kLeft, 0, battle::HeroStatus::HP, 9000);
    ui->onHeroStatusChanged(Side::kLeft, 0, battle::HeroStatus::MP, -100);
    play(1);
    EXPECT_THAT(progressPercentages(*leftSide().mainGauge), ElementsAre(100, 0))
        << "negative mana is shown as an empty bar";
    // Mana was 40 - 40 - 100 = -100, so adding 110 gives 10. Had it been reset to 0, the bar would
    // reach 100 instead.
    ui->onHeroStatusChanged(Side::kLeft, 0, battle::HeroStatus::MP, 110);
    play(0.1);
    EXPECT_THAT(progressPercentages(*leftSide().mainGauge), ElementsAre(100, 10))
        << "negative mana must not be reset to 0";
    ui->onHeroStatusChanged(Side::kLeft, 0, battle::HeroStatus::HP, -999999);
    EXPECT_THAT(progressPercentages(*leftSide().mainGauge), ElementsAre(0, 10));
}

TEST_F(ReplayView, ShowsInitialFuryAndHealth) {
    Record record({1001}, {1002, 1003});
    // The message must be edited before showReplay(), which passes it to the view.
    record.replay->mutable_right_hand_side()->set_fury(60);
    record.replay->mutable_right_hand_side()->mutable_members(1)->set_health(250);
    showReplay(record);
    EXPECT_THAT(progressPercentages(*rightSide().furyGauge), ElementsAre(60));
    // 250 of 1000 health is 25 percent.
    EXPECT_THAT(progressPercentages(*rightSide().queue->icon(1)), ElementsAre(25));
    // 1 is the item for fury, as in the "team 1 1 8 0" entry of the playback test. 60 + 40 fills
    // the gauge, and the later -90 leaves 10.
    ui->onTeamStatusChanged(Side::kRight, 1, 40);
    EXPECT_THAT(progressPercentages(*rightSide().furyGauge), ElementsAre(60)) << "fury rises gradually";
    play(1);
    EXPECT_THAT(progressPercentages(*rightSide().furyGauge), ElementsAre(100));
    ui->onTeamStatusChanged(Side::kRight, 1, -90);
    EXPECT_THAT(progressPercentages(*rightSide().furyGauge), ElementsAre(10)) << "fury falls immediately";
}

TEST_F(ReplayView, RestoresActiveHeroAfterAssistingHeroLeaves) {
    showReplay(Record({1001, 1002}, {60001}));
    ui->onHeroActivated(Side::kLeft, 0);
    ui->onHeroActivated(Side::kRight, 0);
    EXPECT_TRUE(sees("赤焰剑士"));
    EXPECT_TRUE(sees("山贼"));
    EXPECT_TRUE(sees("克制")) << "soldiers have an advantage over assassins";
    EXPECT_EQ(&leftSide().currentAvatar(), leftSide().heroAvatar1.get());
    // Hero 1 steps in while hero 0 stays the active one. The view switches to the second avatar
    // and evaluates the advantage for the newcomer.
    ui->onHeroAttackIn(Side::kLeft, 1);
    EXPECT_TRUE(sees("霜语法师"));
    EXPECT_FALSE(sees("克制")) << "mages have no advantage over assassins";
    EXPECT_EQ(&leftSide().currentAvatar(), leftSide().heroAvatar2.get());
    // No new activation is sent, so the view itself must remember that hero 0 was active.
    ui->onHeroAttackOut(Side::kLeft, 1);
    EXPECT_TRUE(sees("赤焰剑士"));
    EXPECT_TRUE(sees("克制"));
    ui->onHeroDied(Side::kLeft, 0);
    EXPECT_FALSE(sees("赤焰剑士"));
    EXPECT_FALSE(sees("克制")) << "the left team has no active hero";
}

// The advantages form a circle: soldier beats assassin, assassin beats barbarian, barbarian beats
// hunter, hunter beats mage and mage beats soldier. Other pairs are neutral.
TEST_F(ReplayView, ShowsWhichHeroHasClassAdvantage) {
    constexpr unsigned kSoldier = 1001, kMage = 1002, kAssassin = 1003, kBarbarian = 1004, kHunter = 1005;
    const struct {
        unsigned leftClassId, rightClassId;
        const char* expectedTimeline;
    } pairs[] = {{kSoldier, kAssassin, "left_win"},   {kAssassin, kSoldier, "right_win"},
                 {kAssassin, kBarbarian, "left_win"}, {kBarbarian, kHunter, "left_win"},
                 {kHunter, kMage, "left_win"},        {kSoldier, kMage, "right_win"},
                 {kSoldier, kBarbarian, ""},          {kMage, kMage, ""}};
    for (const auto& [leftClassId, rightClassId, expectedTimeline] : pairs) {
        showReplay(Record({leftClassId}, {rightClassId}));
        ui->onHeroActivated(Side::kLeft, 0);
        // With only one side active there is nothing to compare yet, so the neutral text is shown.
        EXPECT_TRUE(sees("VS"));
        ui->onHeroActivated(Side::kRight, 0);
        const auto& children = ui->children();
        // Only direct children of the view are searched.
        const auto restrainLabel = std::find_if(children.begin(), children.end(), [](auto* child) {
            return dynamic_cast<RestrainLabel*>(child) != nullptr;
        });
        ASSERT_NE(restrainLabel, children.end());
        // The std::string makes this compare the characters. Two plain char pointers would be
        // compared by address.
        const bool isNeutral = expectedTimeline == std::string();
        EXPECT_EQ(sees("VS"), isNeutral) << leftClassId << " against " << rightClassId;
        EXPECT_EQ(sees("克制"), !isNeutral);
        if (!isNeutral) {
            EXPECT_EQ(timelinePlayerOf(*restrainLabel)->runningTimeline(), expectedTimeline)
                << leftClassId << " against " << rightClassId;
        }
        // The next pair loads a new view, and texts of the old one would otherwise still be found
        // by sees().
        ui->removeFromParent();
    }
}

TEST_F(ReplayView, NumbersHeroesInQueue) {
    showReplay(Record({1001, 1002, 1003, 1004, 1005, 1006, 1007, 1008}, {1001}));
    for (int slot = 0; slot < 8; ++slot) {
        // Slots count from 0 and digits from 1, so slot 0 must show digit_1.png.
        const auto digit = engine::TextureCache::instance().frame("digit_" + std::to_string(slot + 1) + ".png");
        const auto sprites = findNodes<engine::Sprite>(leftSide().queue->icon(slot));
        // Compares the frame objects themselves, and any sprite within the icon may carry the
        // digit.
        EXPECT_TRUE(std::any_of(sprites.begin(), sprites.end(), [&](auto* sprite) { return sprite->frame() == digit; }))
            << "slot " << slot;
    }
}

TEST_F(ReplayView, QueueAdjustsWhenHeroIsActivatedOrDies) {
    // Nine heroes are one more than the queue shows, which gives the ignored death below a hero
    // that exists in the team.
    showReplay(Record({1001, 1002, 1003, 1004, 1005, 1006, 1007, 1008, 1009}, {1001}));
    // Reads the position anew on each call, since the icons move during the test.
    const auto firstIconX = [this] { return leftSide().queue->icon(0)->position().x; };
    const float oldX = firstIconX();
    ui->onHeroActivated(Side::kLeft, 3);
    play(0.5);
    EXPECT_GT(firstIconX(), oldX + 3) << "the larger icon of the active hero must push the first icon aside";
    ui->onHeroDied(Side::kLeft, 3);
    ui->onHeroDied(Side::kLeft, 8);  // ignored: the view only shows heroes 0 to 7 in its queue
    play(0.5);
    // The death must undo the shift completely: the icon returns to exactly the same x, without a
    // tolerance.
    EXPECT_EQ(firstIconX(), oldX);
}

}  // namespace
