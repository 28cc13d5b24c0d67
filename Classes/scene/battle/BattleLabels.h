// Labels in the battle scene: effects on a hero, skill names, and the class advantage between the two opposing heroes.
#pragma once
#include <array>

#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "scene/battle/OneShot.h"
#include "scene/battle/ReplayListener.h"

namespace qorv::pb::entity::game::battle_data {
class Action_AddVisualEffectData_Label;
}

namespace qorv::scene::battle {

using Label = pb::entity::game::battle_data::Action_AddVisualEffectData_Label;

/// Label for an effect on a hero. Depending on the effect, it shows a word, an amount, or both.
class EffectLabel : public LayoutWidget<EffectLabel> {
public:
    static constexpr auto kClass = "scene::battle::EffectLabel";
    static void bind(Binding<EffectLabel>& binding) { binding.members({LAYOUT_MEMBER(textNode_)}); }
    /// Returns false if a font can't be loaded.
    bool init() override;
    void onLayoutLoaded();
    void setLabel(const Label& label);
    void onEnter() override;

private:
    Owned<engine::Node> textNode_;
    std::array<Owned<control::LabelAtlasWithKerning>, 3>
        numberLabels_;  // one each for gains, losses and critical losses
    const char* timelineName_ = "attack_buff";
};

class PopupLabel : public OneShot<PopupLabel, LayoutWidget<PopupLabel>> {
public:
    static constexpr auto kClass = "scene::battle::PopupLabel";
    static constexpr auto kLayout = "interface/%s/battle_scene/fragment/popup_label";
    static void bind(Binding<PopupLabel>& binding) {
        binding.members({LAYOUT_MEMBER(label_)}).widgetClasses<EffectLabel>();
    }
    void onLayoutLoaded() { initWidget(label_); }
    void setLabel(const Label& label) { label_->setLabel(label); }
    void onEnter() override;

private:
    Owned<EffectLabel> label_;
};

/// Label with the name of a skill. It flies in from the side of the hero who uses the skill, or from the left for
/// `Side::kCenter`.
class SkillNameLabel : public OneShot<SkillNameLabel, LayoutWidget<SkillNameLabel>> {
public:
    static constexpr auto kClass = "scene::battle::SkillNameLabel";
    static constexpr auto kLayout = "interface/%s/battle_scene/fragment/skill_name_label";
    static void bind(Binding<SkillNameLabel>& binding) { binding.members({LAYOUT_MEMBER(nameLabel_)}); }
    void setSkill(Side side, const std::string& name);
    void onEnter() override;

private:
    Owned<engine::TextLabel> nameLabel_;
    Side side_ = Side::kLeft;
};

/// Shows the classes of the two opposing heroes, such as soldier or mage, and which hero has the advantage. Each class
/// has an advantage over exactly one other class.
class RestrainLabel : public LayoutWidget<RestrainLabel> {
public:
    static constexpr auto kClass = "scene::battle::RestrainLabel";
    static void bind(Binding<RestrainLabel>& binding) {
        binding.members({LAYOUT_MEMBER(leftVocationIcon_), LAYOUT_MEMBER(rightVocationIcon_)})
            .widgetClasses<control::VocationIcon>();
    }
    void onLayoutLoaded();
    /// Sets the class of the hero on one side. 0 means that there is no hero.
    void setVocation(Side side, int vocation);

private:
    Owned<control::VocationIcon> leftVocationIcon_;
    Owned<control::VocationIcon> rightVocationIcon_;
    int leftVocation_ = 0;  // 0 if there is no hero
    int rightVocation_ = 0;
};

}  // namespace qorv::scene::battle
