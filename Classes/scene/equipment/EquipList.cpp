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
    control::showPicture(icon_.get(), control::displayDataOf(row, 0).picture);
    nameLabel_->setText(row.name());
    qualityIcon_->setQuality(row.quality());
    levelLabel_->setLevel(equipment.message().level());
    rating_->setRating(equipment.message().refine_level());
    isSuitActive_ = equipment.message().is_suit_active();
    suitIcon_->setVisible(row.suit_class_id() != 0);
    suitIcon_->setState(isSuitActive_ ? SuitIcon::kComplete : SuitIcon::kNormal);

    const auto [type, value] = equipment.baseModifier();
    modifierTitleLabel_->setText(utility::getStatusTitle(type));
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
    const bool isChosen = state != Item::kNormal;
    playTimelineOf(background_.get(), isChosen ? "selected" : "normal");
    levelLabel_->setHighlight(isChosen);
    if (!isSuitActive_) suitIcon_->setState(isChosen ? SuitIcon::kHighlight : SuitIcon::kNormal);
}

void EquipListItemLayer::setItemMode(control::tableview::OperationMode mode) {
    isClickable_ = mode == control::tableview::kClickable;
    showButtons(true, true);
}

void EquipListItemLayer::showButtons(bool canRefine, bool canEnhance) {
    refineButton_->setVisible(isClickable_ && canRefine);
    refineButtonLabel_->setVisible(isClickable_ && canRefine);
    enhanceButton_->setVisible(isClickable_ && canEnhance);
    enhanceButtonLabel_->setVisible(isClickable_ && canEnhance);
}

// --- List

void EquipListView::listAllEquipmentsForCategory(Category category) {
    list(PlayerData::instance().equipmentsForCategory(category), nullptr, false);
}

void EquipListView::listIdleEquipmentsForCategory(Category category) {
    list(PlayerData::instance().idleEquipmentsForCategory(category), nullptr, true);
}

void EquipListView::listEquipmentsForHeroEquip(Category category, const EquipmentDataPtr& current) {
    list(PlayerData::instance().equipmentsForCategory(category), current, false);
}

void EquipListView::list(RecordList<EquipmentData> equipments, const EquipmentDataPtr& current, bool showsPrices) {
    const bool leads = user_data::sortWithChosenFirst(equipments, current, user_data::isBetter<EquipmentData>);
    showsPrices_ = showsPrices;
    setRows(std::make_shared<const RecordList<EquipmentData>>(std::move(equipments)));
    if (leads) select(0);
}

EquipmentDataPtr EquipListView::equipmentForIndex(unsigned index) const {
    return index < rowCount() ? rows()->at(index) : nullptr;
}

engine::Node* EquipListView::firstEnhanceButton() const {
    unsigned index = 0;
    while (index < rowCount() && equipmentForIndex(index)->maxLevelReached()) ++index;
    const EquipListItemLayer* const row = visibleRow(index);
    return row ? row->enhanceButton() : nullptr;
}

}  // namespace qorv::scene::equipment
