// Popup with the details of a skill or of its fragments. Its buttons upgrade or replace the skill, or assemble a new
// one from fragments.
#pragma once
#include "control/VocationIcons.h"
#include "panel/PossessionPopup.h"
#include "user_data/HeroData.h"
#include "user_data/SkillData.h"

namespace qorv::scene::battle {
class AnimationNode;
}

namespace qorv::scene::skill {

class DetailContentPanel : public LayoutWidget<DetailContentPanel, engine::Layer>, public control::VocationIcons {
public:
    static constexpr auto kClass = "scene::skill::DetailContentPanel";
    static void bind(Binding<DetailContentPanel>& binding) {
        binding.members({LAYOUT_MEMBER(descriptionLabel_), LAYOUT_MEMBER(effectLabel_), LAYOUT_MEMBER(vocationRow_)});
        bindVocationIcons(binding, {"soldierIcon_", "mageIcon_", "assassinIcon_", "barbarianIcon_", "hunterIcon_"});
    }
    void onLayoutLoaded() {
        constexpr int kNoVocation = 0;
        highlightVocation(kNoVocation);
    }
    void setSkill(const user_data::SkillData& skill);
    void setFragment(const user_data::SkillFragmentData& fragment);

private:
    void showDescriptionAndVocation(const pb::entity::game::user_data::Skill_Information& skillRow);

    Owned<engine::TextLabel> descriptionLabel_, effectLabel_;
    Owned<engine::Node> vocationRow_;
};

using panel::kReplace;
using panel::kUnequip;
enum DetailPanelCloseReason { kUpgrade = kUnequip + 1, kAssemble };

class DetailUi : public panel::PossessionPopup<DetailUi, DetailContentPanel> {
public:
    static constexpr auto kClass = "scene::skill::DetailUi";
    static constexpr auto kLayout = "interface/%s/skill_scene/detail_ui";
    static void bind(Binding<DetailUi>& binding) {
        binding.members({LAYOUT_MEMBER(synthetizeButton_), LAYOUT_MEMBER(effectNode_)});
        binding.handlers({{"onSynthetizeButtonClicked", &DetailUi::onSynthetizeButtonClicked},
                          {"onAssembleButtonClicked", &DetailUi::onAssembleButtonClicked},
                          {"onSourceButtonClicked", &DetailUi::onSourceButtonClicked}});
        bindPossession(binding);
    }
    DetailUi();
    ~DetailUi() override;
    void onLayoutLoaded();
    void onEnter() override;
    void onExit() override;

    /// Shows a skill. If a hero uses it, pass the hero's skill slot as `slot`: the slot determines which buttons are
    /// visible, and the scene can read it with `skillSlot()` after the popup closes. Without a slot, the visible
    /// buttons depend on `setModifiable` and the level of the skill.
    void setSkill(const std::shared_ptr<user_data::SkillData>& skill, SkillSlot slot = {});
    void setFragment(const std::shared_ptr<user_data::SkillFragmentData>& fragment);

    /// Returns the skill from the last call to `setSkill`, or null if the player no longer owns it.
    std::shared_ptr<user_data::SkillData> skill() const;
    SkillSlot skillSlot() const { return slot_; }

private:
    /// Shows the skill's name, picture and quality, and how many of its fragments the player has.
    void showHeading(const pb::entity::game::user_data::Skill_Information& skillRow);
    const char* enterTimeline() const override { return isFragment_ ? "enter_fragment" : "enter_skill"; }
    const char* exitTimeline() const override { return isFragment_ ? "exit_fragment" : "exit_skill"; }

    // These functions repeat the skill's battle animation, with a pause after each repetition.
    void setEffectAnimation(std::uint32_t animationId);
    void scheduleNextEffect();
    void scheduledAddSkillEffect(float);

    void onSynthetizeButtonClicked();
    void onAssembleButtonClicked();
    void onSourceButtonClicked();

    bool isFragment_ = false;
    SkillSlot slot_ = {};  // `SkillSlot()` if no hero uses the skill
    std::weak_ptr<user_data::SkillData> skill_;
    Owned<engine::Node> synthetizeButton_;
    Owned<engine::Node> effectNode_;
    std::uint32_t animationId_ = 0;
    Owned<battle::AnimationNode> effect_;  // null if the skill has no animation
};
using DetailPanel = control::popup_panel::DefaultPanel<DetailUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::skill
