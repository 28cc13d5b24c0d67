// Popup with the details of a piece of equipment or of its fragments. Its buttons enhance, refine or replace the piece,
// or assemble a new one from fragments.
#pragma once
#include "panel/PossessionPopup.h"
#include "scene/equipment/DetailContent.h"

namespace qorv::scene::equipment {

using panel::kReplace;
using panel::kUnequip;
/// Additional close reasons, whose values follow those of `PossessionPanelCloseReason`.
enum DetailPanelCloseReason { kEnhance = kUnequip + 1, kRefine, kAssemble };

// Return whether the player can enhance or refine the equipment now. If not, these functions also show a message that
// explains why.
bool checkCanEnhance(panel::message_box::MessageBoxContainer& boxes, const user_data::EquipmentData& equipment);
bool checkCanRefine(panel::message_box::MessageBoxContainer& boxes, const user_data::EquipmentData& equipment);

class DetailUi : public panel::PossessionPopup<DetailUi, DetailContentPanel> {
public:
    using Category = pb::entity::game::user_data::Equipment_Category;

    static constexpr auto kClass = "scene::equipment::DetailUi";
    static constexpr auto kLayout = "interface/%s/equipment_scene/detail_ui";
    static void bind(Binding<DetailUi>& binding) {
        binding.members(
            {LAYOUT_MEMBER(weaponCategoryIcon_), LAYOUT_MEMBER(refineButton_), LAYOUT_MEMBER(enhanceButton_)});
        binding.handlers({{"onEnhanceButtonClicked", &DetailUi::onEnhanceButtonClicked},
                          {"onRefineButtonClicked", &DetailUi::onRefineButtonClicked},
                          {"onAssembleButtonClicked", &DetailUi::onAssembleButtonClicked},
                          {"onSourceButtonClicked", &DetailUi::onSourceButtonClicked}});
        binding.widgetClasses<control::WeaponCategoryIcon>();
        bindPossession(binding);
    }
    void onLayoutLoaded();

    /// Shows a piece of equipment. In the formation scene, `category` is the hero's equipment slot, which the scene
    /// reads with `category()` after the popup has closed.
    void setEquipment(const std::shared_ptr<user_data::EquipmentData>& equipment, Category category = {});
    void setFragment(const std::shared_ptr<user_data::EquipmentFragmentData>& fragment);

    /// Returns the equipment from the last call to `setEquipment`, or null if the player no longer owns it.
    std::shared_ptr<user_data::EquipmentData> equipment() const;
    Category category() const { return category_; }

private:
    /// Shows the data that a piece of equipment shares with its fragments. `row` is the entry in the equipment table.
    void showHeading(const pb::entity::game::user_data::Equipment_Information& row);
    const char* enterTimeline() const override { return isFragment_ ? "enter_fragment" : "enter_equipment"; }
    const char* exitTimeline() const override { return isFragment_ ? "exit_fragment" : "exit_equipment"; }

    void onEnhanceButtonClicked();
    void onRefineButtonClicked();
    void onAssembleButtonClicked();
    void onSourceButtonClicked();

    bool isFragment_ = false;
    Category category_ = {};
    std::weak_ptr<user_data::EquipmentData> equipment_;
    Owned<control::WeaponCategoryIcon> weaponCategoryIcon_;
    Owned<engine::Button> refineButton_, enhanceButton_;
};
using DetailPanel = control::popup_panel::DefaultPanel<DetailUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::equipment
