#include "scene/equipment/EquipList.h"

#include "asset_mgr/MiscConfig.h"
#include "control/DisplayData.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/Sorting.h"
#include "utility/Labels.h"
#include "utility/StatusValues.h"

namespace qorv::scene::equipment {

using control::SuitIcon;
using control::tableview::Item;
using user_data::EquipmentData;
using user_data::PlayerData;
using user_data::RecordList;

LAYOUT_CLASS(EquipListItemLayer);
LAYOUT_CLASS(EquipListView);

// --- Row

void EquipListItemLayer::onLayoutLoaded() {
    initWidget(suitIcon_);
    initWidget(rating_);
    initWearer();
    initWidget(levelLabel_, control::LevelLabel::kNormal, asset_mgr::MiscConfig::instance()->maxEquipmentLevel());
}

void EquipListItemLayer::setEquipment(const EquipmentData& equipment, bool showsPrice) {
    const auto& row = equipment.information();
    constexpr unsigned kSmallPicture = 0;
    control::showPicture(icon_.get(), control::displayDataOf(row, kSmallPicture).picture);
    nameLabel_->setText(row.name());
    qualityIcon_->setQuality(row.quality());
    levelLabel_->setLevel(equipment.message().level());
    rating_->setRating(equipment.message().refine_level());
    isSuitActive_ = equipment.message().is_suit_active();
    suitIcon_->setVisible(row.suit_class_id() != 0);
    suitIcon_->setState(isSuitActive_ ? SuitIcon::kComplete : SuitIcon::kNormal);

    const auto [attribute, value] = equipment.baseModifier();
    modifierTitleLabel_->setText(utility::getStatusTitle(attribute));
    setLabel(modifierValueLabel_.get(), value, "+");

    const bool isWeapon = row.category() == Category::Equipment_Category_WEAPON;
    priceInfoNode_->setVisible(showsPrice);
    setLabelForNumber(priceLabel_.get(), equipment.priceForSell());
    vocationInfoNode_->setVisible(isWeapon && !showsPrice);
    if (isWeapon) vocationIcon_->setVocation(row.vocation());

    showWearer(equipment.heroEquipped().get());
    showButtons(equipment.canBeRefined(), !equipment.maxLevelReached());
}

void EquipListItemLayer::setItemState(Item::State state) {
    const bool isHighlighted = state != Item::kNormal;
    playTimelineOf(background_.get(), isHighlighted ? "selected" : "normal");
    levelLabel_->setHighlight(isHighlighted);
    if (!isSuitActive_) suitIcon_->setState(isHighlighted ? SuitIcon::kHighlight : SuitIcon::kNormal);
}

void EquipListItemLayer::setItemMode(control::tableview::OperationMode mode) {
    isClickable_ = mode == control::tableview::kClickable;
    // Show both buttons for now. Lists set the mode before they fill the row, and `setEquipment` then hides the buttons
    // that the equipment doesn't need.
    const bool canRefine = true, canEnhance = true;
    showButtons(canRefine, canEnhance);
}

void EquipListItemLayer::showButtons(bool canRefine, bool canEnhance) {
    refineButton_->setVisible(isClickable_ && canRefine);
    refineButtonLabel_->setVisible(isClickable_ && canRefine);
    enhanceButton_->setVisible(isClickable_ && canEnhance);
    enhanceButtonLabel_->setVisible(isClickable_ && canEnhance);
}

// --- List

void EquipListView::listAllEquipmentsForCategory(Category category) {
    showsPrices_ = false;
    setEquipments(PlayerData::instance().equipmentsForCategory(category));
}

void EquipListView::listIdleEquipmentsForCategory(Category category) {
    showsPrices_ = true;
    setEquipments(PlayerData::instance().idleEquipmentsForCategory(category));
}

void EquipListView::listEquipmentsForHeroEquip(Category category, const EquipmentDataPtr& wornEquipment) {
    showsPrices_ = false;
    setEquipments(PlayerData::instance().equipmentsForCategory(category), wornEquipment);
}

void EquipListView::setEquipments(RecordList<EquipmentData> equipments, const EquipmentDataPtr& selectedEquipment) {
    const bool isSelectedFirst =
        user_data::sortWithSelectedFirst(equipments, selectedEquipment, user_data::isBetter<EquipmentData>);
    setRows(std::make_shared<const RecordList<EquipmentData>>(std::move(equipments)));
    if (isSelectedFirst) select(0);
}

EquipmentDataPtr EquipListView::equipmentForIndex(unsigned index) const {
    return index < rowCount() ? rows()->at(index) : nullptr;
}

engine::Node* EquipListView::firstEnhanceButton() const {
    unsigned index = 0;
    while (index < rowCount() && equipmentForIndex(index)->maxLevelReached()) ++index;
    const EquipListItemLayer* const row = visibleRow(index);  // null if no equipment can be enhanced
    return row ? row->enhanceButton() : nullptr;
}

}  // namespace qorv::scene::equipment
