// List of the player's equipment. Used to manage and sell equipment, and to choose a piece for a hero.
#pragma once
#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "control/WearerLabel.h"
#include "control/tableview/TableList.h"
#include "user_data/EquipmentData.h"

namespace qorv::scene::equipment {

using EquipmentDataPtr = std::shared_ptr<user_data::EquipmentData>;
using Category = pb::entity::game::user_data::Equipment_Category;

/// Codes passed to `itemClickedCallback` when the player taps the row itself, its refine button or its enhance button.
enum EquipRowAction { kShowEquipment, kRefineEquipment, kEnhanceEquipment };

class EquipListItemLayer : public LayoutWidget<EquipListItemLayer, engine::Layer>, public control::WearerLabel {
public:
    static constexpr auto kClass = "scene::equipment::EquipListItemLayer";
    static constexpr auto kLayout = "interface/%s/equipment_scene/fragment/equipment_list_item";
    static void bind(Binding<EquipListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(background_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_),
                         LAYOUT_MEMBER(qualityIcon_), LAYOUT_MEMBER(levelLabel_), LAYOUT_MEMBER(rating_),
                         LAYOUT_MEMBER(suitIcon_), LAYOUT_MEMBER(modifierTitleLabel_),
                         LAYOUT_MEMBER(modifierValueLabel_), LAYOUT_MEMBER(priceInfoNode_), LAYOUT_MEMBER(priceLabel_),
                         LAYOUT_MEMBER(vocationInfoNode_), LAYOUT_MEMBER(vocationIcon_), LAYOUT_MEMBER(refineButton_),
                         LAYOUT_MEMBER(refineButtonLabel_), LAYOUT_MEMBER(enhanceButton_),
                         LAYOUT_MEMBER(enhanceButtonLabel_)});
        bindWearer(binding);
        binding.buttonHandlers(&EquipListItemLayer::clickCallback, {{"onRefineButtonClicked", kRefineEquipment},
                                                                    {"onEnhanceButtonClicked", kEnhanceEquipment}});
        binding.widgetClasses<control::QualityIcon, control::SuitIcon, control::StarRating, control::LevelLabel,
                              control::VocationIcon>();
    }
    std::function<void(int action)> clickCallback;

    void onLayoutLoaded();
    /// Fills the row. If `showsPrice` is true, the selling price is shown. Otherwise, weapon rows show the hero class
    /// that can use the weapon.
    void setEquipment(const user_data::EquipmentData& equipment, bool showsPrice);
    void setItemState(control::tableview::Item::State state);
    /// Hides the buttons unless the list is in `kClickable` mode.
    void setItemMode(control::tableview::OperationMode mode);
    engine::Node* enhanceButton() const { return enhanceButton_.get(); }

private:
    void showButtons(bool canRefine, bool canEnhance);

    bool isClickable_ = true;
    bool isSuitActive_ = false;
    Owned<engine::Node> background_;
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_;
    Owned<control::QualityIcon> qualityIcon_;
    Owned<control::LevelLabel> levelLabel_;
    Owned<control::StarRating> rating_;
    Owned<control::SuitIcon> suitIcon_;
    Owned<engine::TextLabel> modifierTitleLabel_, modifierValueLabel_;
    Owned<engine::Node> priceInfoNode_;
    Owned<engine::TextLabel> priceLabel_;
    Owned<engine::Node> vocationInfoNode_;
    Owned<control::VocationIcon> vocationIcon_;
    Owned<engine::Button> refineButton_;
    Owned<engine::Node> refineButtonLabel_;
    Owned<engine::Button> enhanceButton_;
    Owned<engine::Node> enhanceButtonLabel_;
};

/// List of equipment, best first. To update it after the player's equipment has changed, call one of the `list...`
/// methods again.
class EquipListView : public control::tableview::SharedRowList<EquipListView, EquipListItemLayer,
                                                               const user_data::RecordList<user_data::EquipmentData>,
                                                               TouchPriority::kSceneLists> {
public:
    static constexpr auto kClass = "scene::equipment::EquipListView";
    static void bind(Binding<EquipListView>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(scrollBar_)}).widgetClasses<control::ScrollBar>();
    }

    void listAllEquipmentsForCategory(Category category);
    /// Lists the equipment that the player can sell, with selling prices. Omits equipment worn by heroes in the
    /// formation.
    void listIdleEquipmentsForCategory(Category category);
    /// Lists all equipment of a category, from which the player chooses a piece for a hero. `wornEquipment` is the
    /// piece that the hero currently wears, or null. It becomes the first row and is selected.
    void listEquipmentsForHeroEquip(Category category, const EquipmentDataPtr& wornEquipment);

    /// Returns null if the index is out of range.
    EquipmentDataPtr equipmentForIndex(unsigned index) const;
    /// Returns the enhance button of the first equipment that can be enhanced. Returns null if the button isn't
    /// visible.
    engine::Node* firstEnhanceButton() const;
    void showRow(EquipListItemLayer& row, unsigned index) { row.setEquipment(*rows()->at(index), showsPrices_); }

private:
    /// Sorts and shows the equipment. If the list contains `selectedEquipment`, it becomes the first row and is
    /// selected.
    void setEquipments(user_data::RecordList<user_data::EquipmentData> equipments,
                       const EquipmentDataPtr& selectedEquipment = nullptr);

    bool showsPrices_ = false;
};

}  // namespace qorv::scene::equipment
