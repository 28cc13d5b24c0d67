#include "scene/equipment/DetailPopup.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "asset_mgr/MiscConfig.h"
#include "panel/OpenFeature.h"
#include "user_data/PlayerData.h"

namespace qorv::scene::equipment {

using namespace pb::entity::game::event_data;
using user_data::EquipmentData;
using user_data::EquipmentFragmentData;
using user_data::PlayerData;
using utility::localizedString;

bool mayEnhance(panel::message_box::MessageBoxContainer& boxes, const EquipmentData& piece) {
    if (!panel::isFeatureOpen(boxes, EQUIPMENT_UPGRADE)) return false;
    if (piece.maxLevelReached()) boxes.showNotification(localizedString("MAX_LEVEL_REACHED"));
    return !piece.maxLevelReached();
}

bool mayRefine(panel::message_box::MessageBoxContainer& boxes, const EquipmentData& piece) {
    if (!panel::isFeatureOpen(boxes, EQUIPMENT_REFINE)) return false;
    if (!piece.canBeRefined()) boxes.showNotification(localizedString("MAX_LEVEL_REACHED"));
    return piece.canBeRefined();
}

LAYOUT_CLASS(DetailUi, "enter_equipment", "enter_fragment", "exit_equipment", "exit_fragment");

void DetailUi::onLayoutLoaded() { initPossession(asset_mgr::MiscConfig::instance()->maxEquipmentLevel()); }

void DetailUi::setEquipment(const std::shared_ptr<EquipmentData>& equipment, Category category) {
    isFragment_ = false;
    equipment_ = equipment;
    category_ = category;
    showRow(equipment->information());
    showLevel(equipment->message().level());
    if (equipment->message().is_suit_active()) suitIcon()->setState(control::SuitIcon::kComplete);
    refineButton_->setVisible(equipment->canBeRefined());
    enhanceButton_->setVisible(!equipment->maxLevelReached());
    showPage(&DetailContentPanel::setEquipment, *equipment);
}

void DetailUi::setFragment(const std::shared_ptr<EquipmentFragmentData>& fragment) {
    isFragment_ = true;
    showRow(fragment->information());
    showPage(&DetailContentPanel::setFragment, *fragment);
}

void DetailUi::showRow(const pb::entity::game::user_data::Equipment_Information& row) {
    const auto stack = PlayerData::instance().equipmentFragmentForClassId(row.equipment_class_id());
    showClass(row, row.equipment_class_id(), row.suit_class_id() != 0, stack ? stack->message().quantity() : 0);
    suitIcon()->setState(control::SuitIcon::kNormal);
    const bool isWeapon = row.category() == Category::Equipment_Category_WEAPON;
    weaponCategoryIcon_->setVisible(isWeapon);
    if (isWeapon) weaponCategoryIcon_->setWeaponCategory(row.weapon_category());
}

std::shared_ptr<EquipmentData> DetailUi::equipment() const {
    const auto held = equipment_.lock();
    if (held && PlayerData::instance().equipmentForId(held->key()) == held) return held;
    LOG_WARNING("can't lock weak_ptr for equipment");
    return nullptr;
}

// --- Buttons

void DetailUi::onEnhanceButtonClicked() {
    if (const auto piece = equipment(); piece && mayEnhance(*this, *piece)) closeWithReason(kEnhance);
}

void DetailUi::onRefineButtonClicked() {
    if (const auto piece = equipment(); piece && mayRefine(*this, *piece)) closeWithReason(kRefine);
}

void DetailUi::onAssembleButtonClicked() {
    assemble(PlayerData::instance().equipmentFragmentForClassId(classId()), kAssemble, "NOT_ENOUGH_EQUIPMENT_FRAGMENT");
}

void DetailUi::onSourceButtonClicked() {
    if (classId() != 0) showSource(panel::material_source::kEquipment, classId());
}

}  // namespace qorv::scene::equipment
