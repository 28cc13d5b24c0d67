// The texts of a battle: what floats up from a hero, the name of a skill, and who has the better of whom.
#pragma once
#include <array>

#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "scene/battle/PlayedOnce.h"
#include "scene/battle/ReplayListener.h"

namespace qorv::pb::entity::game::battle_data {
class Action_AddVisualEffectData_Label;
}

namespace qorv::scene::battle {

using Label = pb::entity::game::battle_data::Action_AddVisualEffectData_Label;

/// A word, an amount, or both, as the label's type wants it.
class EffectLabel : public LayoutWidget<EffectLabel> {
public:
    static constexpr auto kClass = "scene::battle::EffectLabel";
    static void bind(Binding<EffectLabel>& b) { b.members({BOUND(textNode_)}); }
    /// False without the fonts.
    bool init() override;
    void onLayoutLoaded();
    void setLabel(const Label& label);
    void onEnter() override;

private:
    Owned<engine::Node> textNode_;
    std::array<Owned<control::LabelAtlasWithKerning>, 3> numbers_;  // gain, loss, critical loss
    const char* timeline_ = "attack_buff";
};

class PopupLabel : public PlayedOnce<PopupLabel, LayoutWidget<PopupLabel>> {
public:
    static constexpr auto kClass = "scene::battle::PopupLabel";
    static constexpr auto kLayout = "interface/%s/battle_scene/fragment/popup_label";
    static void bind(Binding<PopupLabel>& b) { b.members({BOUND(label_)}).embeds<EffectLabel>(); }
    void onLayoutLoaded() { finishLayout(label_); }
    void setLabel(const Label& label) { label_->setLabel(label); }
    void onEnter() override;

private:
    Owned<EffectLabel> label_;
};

/// Flies in from the side of the hero who uses the skill; from the left for the centre.
class SkillNameLabel : public PlayedOnce<SkillNameLabel, LayoutWidget<SkillNameLabel>> {
public:
    static constexpr auto kClass = "scene::battle::SkillNameLabel";
    static constexpr auto kLayout = "interface/%s/battle_scene/fragment/skill_name_label";
    static void bind(Binding<SkillNameLabel>& b) { b.members({BOUND(nameLabel_)}); }
    void setSkill(Side side, const std::string& name);
    void onEnter() override;

private:
    Owned<engine::TextLabel> nameLabel_;
    Side side_ = Side::kLeft;
};

/// The vocations that face each other. Each has the better of exactly one other.
class RestrainLabel : public LayoutWidget<RestrainLabel> {
public:
    static constexpr auto kClass = "scene::battle::RestrainLabel";
    static void bind(Binding<RestrainLabel>& b) {
        b.members({BOUND(leftVocationIcon_), BOUND(rightVocationIcon_)}).embeds<control::VocationIcon>();
    }
    void onLayoutLoaded();
    /// 0 for nobody.
    void setVocation(Side side, int vocation);

private:
    Owned<control::VocationIcon> leftVocationIcon_;
    Owned<control::VocationIcon> rightVocationIcon_;
    std::array<int, 2> vocations_{};  // left, right
};

}  // namespace qorv::scene::battle
