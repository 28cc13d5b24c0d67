// Tests for the floating combat text, such as damage numbers and buffs. Each test is named after the language in which
// it runs.
#include <set>

#include "battle/Record.h"
#include "engine/Storage.h"
#include "interface/Screen.h"
#include "scene/battle/BattleLabels.h"
#include "utility/Localization.h"

using namespace qorv;
using battle::Label;
using scene::battle::PopupLabel;

namespace {

// Sets the device language from the name of the running test, so a test must be named after a
// language code such as zh. As the first base of BattleLabels, it is constructed before Interface,
// which therefore starts with the language already chosen.
struct Language {
    Language() { engine::setDeviceLanguage(testing::UnitTest::GetInstance()->current_test_info()->name()); }
};
class BattleLabels : public Language, public Interface {
protected:
    /// For each label type in `textsByType`, shows a label and checks that exactly the listed strings are visible.
    void expectTexts(const std::vector<std::pair<Label::Type, std::vector<std::string>>>& textsByType) {
        // The union of all lists lets each label be checked for texts that it must not show. In
        // zh, for example, ATTACK_BUFF must show "攻击" and must not show "-120".
        std::set<std::string> allTexts;
        for (const auto& [type, texts] : textsByType) allTexts.insert(texts.begin(), texts.end());
        // One label object is reused for all types, so anything left over from the previous type
        // is reported as an unexpected text. This reference keeps it alive after it leaves the
        // screen.
        engine::Ref<PopupLabel> popupLabel = PopupLabel::load();
        for (const auto& [type, texts] : textsByType) {
            Label label;
            label.set_type(type);
            // The number and the text differ on purpose: "-120" on the screen comes from the text
            // value, "+30" from the number.
            label.set_value(30);
            label.set_text_value("-120");
            popupLabel->setLabel(label);
            popupLabel->setPosition({240, 160});
            screen->addChild(popupLabel.get());
            // Stops partway through the animation, while the texts are still visible.
            play(0.25);
            saveScreenshot(utility::Singleton<utility::Localization>::instance().language() + "-label-" +
                           std::to_string(type));
            for (const std::string& text : allTexts)
                EXPECT_EQ(sees(text), std::count(texts.begin(), texts.end(), text) > 0)
                    << "label type " << type << ", text " << text;
            // Lets the animation end. The label must have no parent before the next round adds it
            // to the screen again.
            play(1);
            EXPECT_FALSE(popupLabel->parent()) << "the label must remove itself after its animation";
        }
    }
};

TEST_F(BattleLabels, zh) {
    // MANA_BUFF lists "30" besides "+30" because MANA_DEBUFF brings "30" into the union, and it
    // also counts as seen while "+30" is shown.
    expectTexts({{Label::HEALTH_DEBUFF_CRITICAL, {"暴击！", "-120"}},
                 {Label::ATTACK_BUFF, {"攻击"}},
                 {Label::ATTACK_DEBUFF, {"攻击"}},
                 {Label::DEFENSE_BUFF, {"防御"}},
                 {Label::SPEED_DEBUFF, {"速度"}},
                 {Label::INTELLIGENCE_BUFF, {"智力"}},
                 {Label::HEALTH_BUFF, {"-120"}},
                 {Label::HEALTH_DEBUFF, {"-120"}},
                 {Label::MANA_BUFF, {"怒气", "+30", "30"}},
                 {Label::MANA_DEBUFF, {"怒气", "30"}},
                 {Label::CRITICAL, {"暴击！"}},
                 {Label::FIRST_BLOOD, {"第一滴血"}},
                 {Label::INVINCIBLE, {"免疫"}}});
}
TEST_F(BattleLabels, en) {
    // No entry lists a plain "30" here, so it isn't checked and MANA_BUFF needs only "+30".
    expectTexts({{Label::HEALTH_DEBUFF_CRITICAL, {"Critical!", "-120"}},
                 {Label::DEFENSE_DEBUFF, {"Defence"}},
                 {Label::MANA_BUFF, {"Rage", "+30"}},
                 {Label::FIRST_BLOOD, {"First blood"}},
                 {Label::INVINCIBLE, {"Immune"}}});
}

}  // namespace
