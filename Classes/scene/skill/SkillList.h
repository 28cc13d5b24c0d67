// List of the player's skills. Used to manage skills, to choose one for a hero, and to choose the skills that an
// upgrade consumes.
#pragma once
#include "control/Icons.h"
#include "control/WearerLabel.h"
#include "control/tableview/TableList.h"
#include "panel/message_box/MessageBoxContainer.h"
#include "user_data/HeroData.h"
#include "user_data/SkillData.h"

namespace qorv::scene::skill {

using HeroDataPtr = std::shared_ptr<user_data::HeroData>;
using SkillDataPtr = std::shared_ptr<user_data::SkillData>;
using Skills = user_data::RecordList<user_data::SkillData>;

/// Codes reported when the player taps a row or its button.
enum SkillRowCode { kShowSkill, kUpgradeSkill };

class SkillListItemLayer : public LayoutWidget<SkillListItemLayer, engine::Layer>, public control::WearerLabel {
public:
    static constexpr auto kClass = "scene::skill::SkillListItemLayer";
    static constexpr auto kLayout = "interface/%s/skill_scene/fragment/skill_list_item";
    static void bind(Binding<SkillListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(synthetizeButton_),
                         LAYOUT_MEMBER(synthetizeButtonLabel_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(manaLabel_),
                         LAYOUT_MEMBER(effectLabel_), LAYOUT_MEMBER(qualityIcon_), LAYOUT_MEMBER(vocationIcon_),
                         LAYOUT_MEMBER(levelLabel_)});
        bindWearer(binding);
        binding.buttonHandlers(&SkillListItemLayer::clickCallback, {{"onSynthetizeButtonClicked", kUpgradeSkill}});
        binding.widgetClasses<control::QualityIcon, control::LevelLabel, control::VocationIcon>();
    }
    std::function<void(int action)> clickCallback;

    void onLayoutLoaded();
    void setSkill(const user_data::SkillData& skill);
    void setItemState(control::tableview::Item::State state);
    /// Hides the upgrade button unless the list is in `kClickable` mode.
    void setItemMode(control::tableview::OperationMode mode);
    engine::Node* upgradeButton() const { return synthetizeButton_.get(); }

private:
    void refreshUpgradeButton(bool canUpgrade);

    bool isClickable_ = true;
    Owned<engine::Node> background_;
    Owned<engine::Sprite> icon_;
    Owned<engine::Node> synthetizeButton_, synthetizeButtonLabel_;
    Owned<engine::TextLabel> nameLabel_, manaLabel_, effectLabel_;
    Owned<control::QualityIcon> qualityIcon_;
    Owned<control::VocationIcon> vocationIcon_;
    Owned<control::LevelLabel> levelLabel_;
};

/// List of skills. To update it after the player's skills change, call one of the `list...` methods again.
class SkillListView : public control::tableview::SharedRowList<SkillListView, SkillListItemLayer, const Skills,
                                                               TouchPriority::kSceneLists>,
                      public panel::message_box::MessageBoxContainer {
public:
    static constexpr auto kClass = "scene::skill::SkillListView";
    static void bind(Binding<SkillListView>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }
    SkillListView() : MessageBoxContainer(this) {}

    /// Lists all skills, with the highest levels first.
    void listAllSkills();
    void listSkillForEquip(const user_data::HeroData& hero, SkillSlot slot);
    /// Lists the skills that an upgrade of `skillToUpgrade` can consume. `selectedSkills` come first and are selected.
    /// The others follow, with the lowest levels first.
    void listSkillForSynthetize(const user_data::SkillData& skillToUpgrade, const Skills& selectedSkills);

    /// Returns null if the index is out of range.
    SkillDataPtr skillWithIndex(unsigned index) const;
    /// Returns the index of the first skill that can be upgraded, or the number of rows if there is none.
    unsigned firstUpgradableIndex() const;
    /// Returns the upgrade button of the first skill that can be upgraded. Returns null if the button isn't visible.
    engine::Node* firstUpgradeButton() const;
    static void show(SkillListItemLayer& row, const SkillDataPtr& skill) { row.setSkill(*skill); }

private:
    void setSkills(Skills skills);
    void maxSelectionReached() override;
};

}  // namespace qorv::scene::skill
