// List of the player's equipment. Used to manage it, to sell it, and to choose a piece for a hero.
#pragma once
#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "control/WearerMark.h"
#include "control/tableview/TableList.h"
#include "user_data/EquipmentData.h"

namespace qorv::scene::equipment {

using EquipmentDataPtr = std::shared_ptr<user_data::EquipmentData>;
using Category = pb::entity::game::user_data::Equipment_Category;

/// Codes that a row reports when the player taps the row or one of its buttons.
enum EquipRowCode { kShowEquipment, kRefineEquipment, kEnhanceEquipment };

class EquipListItemLayer : public LayoutWidget<EquipListItemLayer, engine::Layer>, public control::WearerMark {
public:
    static constexpr auto kClass = "scene::equipment::EquipListItemLayer";
    static constexpr auto kLayout = "interface/%s/equipment_scene/fragment/equipment_list_item";
    static void bind(Binding<EquipListItemLayer>& b) {
        b.members({BOUND(background_), BOUND(icon_), BOUND(nameLabel_), BOUND(qualityIcon_), BOUND(levelLabel_),
                   BOUND(rating_), BOUND(suitIcon_), BOUND(modifierTitleLabel_), BOUND(modifierValueLabel_),
                   BOUND(priceInfoNode_), BOUND(priceLabel_), BOUND(vocationInfoNode_), BOUND(vocationIcon_),
                   BOUND(refineButton_), BOUND(refineButtonLabel_), BOUND(enhanceButton_), BOUND(enhanceButtonLabel_)});
        bindWearer(b);
        b.codes(&EquipListItemLayer::clickCallback,
                {{"onRefineButtonClicked", kRefineEquipment}, {"onEnhanceButtonClicked", kEnhanceEquipment}});
        b.embeds<control::QualityIcon, control::SuitIcon, control::StarRating, control::LevelLabel,
                 control::VocationIcon>();
    }
    std::function<void(int code)> clickCallback;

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

/// List of equipment, with the best pieces first. To update it after the player's equipment changes, call one of the
/// `list...` methods again.
class EquipListView
    : public control::tableview::SharedRowList<EquipListView, EquipListItemLayer,
                                               const user_data::RecordList<user_data::EquipmentData>, kSceneLists> {
public:
    static constexpr auto kClass = "scene::equipment::EquipListView";
    static void bind(Binding<EquipListView>& b) { b.optionalMembers({BOUND(scrollBar_)}).embeds<control::ScrollBar>(); }

    void listAllEquipmentsForCategory(Category category);
    /// Lists the equipment that the player can sell, with selling prices. Omits equipment worn by heroes in the
    /// formation.
    void listIdleEquipmentsForCategory(Category category);
    /// Lists the equipment that a hero can wear in a slot. `current` is the equipment that the hero currently wears in
    /// this slot, or null. It becomes the first row and is selected.
    void listEquipmentsForHeroEquip(Category category, const EquipmentDataPtr& current);

    /// Returns null if the index is out of range.
    EquipmentDataPtr equipmentForIndex(unsigned index) const;
    /// Returns the enhance button of the first piece that can be enhanced. Returns null if the button isn't visible.
    engine::Node* firstEnhanceButton() const;
    void showRow(EquipListItemLayer& row, unsigned index) { row.setEquipment(*rows()->at(index), showsPrices_); }

private:
    void list(user_data::RecordList<user_data::EquipmentData> equipments, const EquipmentDataPtr& current,
              bool showsPrices);

    bool showsPrices_ = false;
};

}  // namespace qorv::scene::equipment
