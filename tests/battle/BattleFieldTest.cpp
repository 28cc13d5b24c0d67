// Tests for `battle_v2::BattleField`, a compact view of a team in a battle. The game ships no layout for this class, so
// the fixture creates one.
#include "battle/Record.h"
#include "interface/Screen.h"
#include "scene/battle_v2/BattleField.h"

using namespace qorv;

namespace {

struct TestField : LayoutWidget<TestField, scene::battle_v2::BattleField> {
    static constexpr auto kClass = "test::BattleFieldTest";
    static constexpr auto kLayout = "interface/%s/test/field";
    void onLayoutLoaded() { BattleField::onLayoutLoaded(); }
};

class BattleField : public Interface {
protected:
    /// Adds a text node and a timeline to `layout` for each name. Each timeline shows only the text node with its own
    /// name.
    static void addStates(std::string& layout, const std::vector<std::string>& names, const std::string& owner = "") {
        for (const std::string& name : names)
            layout += "    Text id=" + name + " text=\"" + name + owner + "\" visible=no\n";
        for (const std::string& shown : names) {
            layout += "    timeline " + shown + "\n";
            for (const std::string& name : names)
                layout += "      " + name + " visible 0=" + (name == shown ? "yes" : "no") + "\n";
        }
    }
    static std::string layoutOfField() {
        std::string text = R"(test::BattleFieldTest size=480x100
  control::NameLabel member=heroName_ at=10,90
    Text member=prefixLabel_
    Text member=nameLabel_
  control::QualityIcon member=qualityIcon_ at=380,90
)";
        addStates(text, {"none", "d", "c", "b", "a", "s"});
        for (int i = 1; i <= 5; ++i) {
            const std::string n = std::to_string(i), x = std::to_string(i * 80);
            text += "  scene::battle_v2::HeroIcon member=heroIcon" + n + "_ size=60x60 at=" + x + ",40\n";
            text += "    control::AnimationNode member=frame_\n";
            text += "    Sprite member=icon_ frame=star.png\n    Sprite member=hpProgressSprite_ frame=star.png\n";
            addStates(text, {"normal", "dead", "attack", "hit"}, " " + n);
        }
        return text;
    }
    BattleField() {
        write(".com.kestovia.tovas/library/DLC/interface/zh/test/field.layout", layoutOfField());
        field = TestField::load();
        screen->addChild(field.get());
    }
    engine::Ref<TestField> field;
};

TEST_F(BattleField, ShowsStatesOfFirstFiveHeroes) {
    const battle::Record record({1001, 60001, 1002, 1003, 1004, 1005, 1006}, {});
    field->setTeam(record.replay->left_hand_side());
    EXPECT_TRUE(sees("normal 5"));

    field->onHeroActivated(1);
    EXPECT_FALSE(sees("s")) << "monsters have no quality grade";
    field->onMotion(2);
    EXPECT_TRUE(sees("attack 2"));
    field->onStatusChanged(1, battle::HeroStatus::HP, -100);
    EXPECT_TRUE(sees("hit 2"));
    field->onMotion(2);
    field->onStatusChanged(1, battle::HeroStatus::HP, 50);
    EXPECT_TRUE(sees("attack 2")) << "healing must not show the hit state";

    field->onHeroDead(1);
    field->onMotion(1);
    EXPECT_TRUE(sees("dead 2") || sees("hit 2"));
    for (const std::uint32_t nobody : {5u, 6u, ~0u}) {
        field->onHeroActivated(nobody);
        field->onHeroDead(nobody);
        field->onStatusChanged(nobody, battle::HeroStatus::HP, -1);
    }
    auto* const label = engine::TextLabel::create();
    label->setText("ouch");
    field->addPopupLabel(label, 4);
    EXPECT_TRUE(sees("ouch"));
}

}  // namespace
