#include "scene/equipment/DetailPopup.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "asset_mgr/MiscConfig.h"
#include "panel/FeatureCheck.h"
#include "user_data/PlayerData.h"

namespace qorv::scene::equipment {

using namespace pb::entity::game::event_data;
using user_data::EquipmentData;
using user_data::EquipmentFragmentData;
using user_data::PlayerData;
using utility::localizedString;

bool checkCanEnhance(panel::message_box::MessageBoxContainer& boxes, const EquipmentData& equipment) {
    if (!panel::checkFeatureUnlocked(boxes, EQUIPMENT_UPGRADE)) return false;
    if (equipment.maxLevelReached()) boxes.showNotification(localizedString("MAX_LEVEL_REACHED"));
    return !equipment.maxLevelReached();
}

bool checkCanRefine(panel::message_box::MessageBoxContainer& boxes, const EquipmentData& equipment) {
    if (!panel::checkFeatureUnlocked(boxes, EQUIPMENT_REFINE)) return false;
    if (!equipment.canBeRefined()) boxes.showNotification(localizedString("MAX_LEVEL_REACHED"));
    return equipment.canBeRefined();
}

LAYOUT_CLASS(DetailUi, "enter_equipment", "enter_fragment", "exit_equipment", "exit_fragment");

void DetailUi::onLayoutLoaded() { initPossession(asset_mgr::MiscConfig::instance()->maxEquipmentLevel()); }

void DetailUi::setEquipment(const std::shared_ptr<EquipmentData>& equipment, Category category) {
    isFragment_ = false;
    equipment_ = equipment;
    category_ = category;
    showHeading(equipment->information());
    showLevel(equipment->message().level());
    if (equipment->message().is_suit_active()) suitIcon()->setState(control::SuitIcon::kComplete);
    refineButton_->setVisible(equipment->canBeRefined());
    enhanceButton_->setVisible(!equipment->maxLevelReached());
    showPage(&DetailContentPanel::setEquipment, *equipment);
}

void DetailUi::setFragment(const std::shared_ptr<EquipmentFragmentData>& fragment) {
    isFragment_ = true;
    showHeading(fragment->information());
    showPage(&DetailContentPanel::setFragment, *fragment);
}

void DetailUi::showHeading(const pb::entity::game::user_data::Equipment_Information& row) {
    const auto fragments = PlayerData::instance().equipmentFragmentForClassId(row.equipment_class_id());
    const std::uint32_t fragmentCount = fragments ? fragments->message().quantity() : 0;
    const bool belongsToSuit = row.suit_class_id() != 0;
    showCommonData(row, row.equipment_class_id(), belongsToSuit, fragmentCount);
    suitIcon()->setState(control::SuitIcon::kNormal);
    const bool isWeapon = row.category() == Category::Equipment_Category_WEAPON;
    weaponCategoryIcon_->setVisible(isWeapon);
    if (isWeapon) weaponCategoryIcon_->setWeaponCategory(row.weapon_category());
}

std::shared_ptr<EquipmentData> DetailUi::equipment() const {
    // Also check the player's data, because a visible list can keep the record alive after the player has lost the
    // equipment.
    const auto equipment = equipment_.lock();
    const bool isOwned = equipment && PlayerData::instance().equipmentForId(equipment->key()) == equipment;
    if (isOwned) return equipment;
    LOG_WARNING("can't lock weak_ptr for equipment");
    return nullptr;
}

// --- Buttons

void DetailUi::onEnhanceButtonClicked() {
    const auto ownedEquipment = equipment();
    if (ownedEquipment && checkCanEnhance(*this, *ownedEquipment)) closeWithReason(kEnhance);
}

void DetailUi::onRefineButtonClicked() {
    const auto ownedEquipment = equipment();
    if (ownedEquipment && checkCanRefine(*this, *ownedEquipment)) closeWithReason(kRefine);
}

void DetailUi::onAssembleButtonClicked() {
    const auto fragments = PlayerData::instance().equipmentFragmentForClassId(classId());
    closeToAssemble(fragments, kAssemble, "NOT_ENOUGH_EQUIPMENT_FRAGMENT");
}

void DetailUi::onSourceButtonClicked() {
    if (classId() != 0) showSource(panel::material_source::kEquipment, classId());
}

}  // namespace qorv::scene::equipment
