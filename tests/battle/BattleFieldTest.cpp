// Tests for `battle_v2::BattleField`, a compact view of a team in a battle. The game ships no layout file for this
// class, so the fixture creates one.
#include "battle/Record.h"
#include "interface/Screen.h"
#include "scene/battle_v2/BattleField.h"

using namespace qorv;

namespace {

// Makes the view loadable from a layout that the test supplies. The %s in kLayout stands where the
// fixture's path has the language, zh.
struct TestField : LayoutWidget<TestField, scene::battle_v2::BattleField> {
    static constexpr auto kClass = "test::BattleFieldTest";
    static constexpr auto kLayout = "interface/%s/test/field";
    // Inside this struct, BattleField means the base class, not the fixture declared below. The
    // qualified call is needed, as an unqualified one would call this method again without end.
    void onLayoutLoaded() { BattleField::onLayoutLoaded(); }
};

// Writes the layout, loads the view from it and puts it on the screen, so each test starts with a
// visible field that has no team yet.
class BattleField : public Interface {
protected:
    /// Adds a text and a timeline (animation) for each state to `layout`. Playing a state's timeline shows its text and
    /// hides the others. `textSuffix` is appended to each text.
    static void addStates(std::string& layout, const std::vector<std::string>& stateNames,
                          const std::string& textSuffix = "") {
        // The state name alone is the ID, while the text also carries the suffix: state "hit" with
        // suffix " 2" shows "hit 2".
        for (const std::string& state : stateNames)
            layout += "    Text id=" + state + " text=\"" + state + textSuffix + "\" visible=no\n";
        // Each timeline sets all the texts, not just its own. Otherwise the text of the previous
        // state would stay visible and sees() couldn't tell the states apart.
        for (const std::string& visibleState : stateNames) {
            layout += "    timeline " + visibleState + "\n";
            for (const std::string& state : stateNames)
                layout += "      " + state + " visible 0=" + (state == visibleState ? "yes" : "no") + "\n";
        }
    }
    static std::string createLayout() {
        std::string layout = R"(test::BattleFieldTest size=480x100
  control::NameLabel member=heroName_ at=10,90
    Text member=prefixLabel_
    Text member=nameLabel_
  control::QualityIcon member=qualityIcon_ at=380,90
)";
        // These lines are indented below the quality icon, so a visible "s" is a grade, not a hero
        // state.
        addStates(layout, {"none", "d", "c", "b", "a", "s"});
        for (int heroIndex = 1; heroIndex <= 5; ++heroIndex) {
            // The icons are centered on multiples of 80, from 80 to 400, within the width of 480.
            const std::string heroNumber = std::to_string(heroIndex), iconX = std::to_string(heroIndex * 80);
            layout +=
                "  scene::battle_v2::HeroIcon member=heroIcon" + heroNumber + "_ size=60x60 at=" + iconX + ",40\n";
            layout += "    control::AnimationNode member=frame_\n";
            layout += "    Sprite member=icon_ frame=star.png\n    Sprite member=hpProgressSprite_ frame=star.png\n";
            // The hero number in the suffix makes the same state distinguishable between the five
            // icons.
            addStates(layout, {"normal", "dead", "attack", "hit"}, " " + heroNumber);
        }
        return layout;
    }
    BattleField() {
        // The file must exist before load() reads it.
        write(".com.kestovia.tovas/library/DLC/interface/zh/test/field.layout", createLayout());
        field = TestField::load();
        screen->addChild(field.get());
    }
    engine::Ref<TestField> field;
};

TEST_F(BattleField, ShowsStatesOfFirstFiveHeroes) {
    // Index 1 is a monster because its class ID is above 60000. With seven members, the indices 5
    // and 6 exist in the team but have no icon.
    const battle::Record record({1001, 60001, 1002, 1003, 1004, 1005, 1006}, {});
    field->setTeam(record.replay->left_hand_side());
    // Texts count heroes from 1 while the calls below count from 0, so index 1 shows up as "hit
    // 2".
    EXPECT_TRUE(sees("normal 5"));

    field->onHeroActivated(1);
    EXPECT_FALSE(sees("s")) << "monsters have no quality grade";
    // No index is passed: the motion applies to the hero activated before.
    field->onMotion(2);
    EXPECT_TRUE(sees("attack 2"));
    field->onStatusChanged(1, battle::HeroStatus::HP, -100);
    EXPECT_TRUE(sees("hit 2"));
    // Returns to the attack state first. Without this, "hit 2" would still be showing from the
    // damage above and the healing check would prove nothing.
    field->onMotion(2);
    field->onStatusChanged(1, battle::HeroStatus::HP, 50);
    EXPECT_TRUE(sees("attack 2")) << "healing must not show the hit state";

    field->onHeroDead(1);
    field->onMotion(1);
    EXPECT_TRUE(sees("dead 2") || sees("hit 2"));
    // ~0u is the largest index and catches a bounds check done with signed numbers. Nothing is
    // expected of these calls except that they return.
    for (const std::uint32_t invalidIndex : {5u, 6u, ~0u}) {  // the view only has five heroes
        field->onHeroActivated(invalidIndex);
        field->onHeroDead(invalidIndex);
        field->onStatusChanged(invalidIndex, battle::HeroStatus::HP, -1);
    }
    auto* const label = engine::TextLabel::create();
    label->setText("ouch");
    // 4 is the last index that has an icon.
    field->addPopupLabel(label, 4);
    EXPECT_TRUE(sees("ouch"));
}

}  // namespace
