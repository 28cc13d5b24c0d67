#include "scene/equipment/DetailPopup.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "asset_mgr/MiscConfig.h"
#include "control/RewardLook.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::scene::equipment {

using namespace pb::entity::game::event_data;
using user_data::EquipmentData;
using user_data::EquipmentFragmentData;
using user_data::PlayerData;
using utility::localizedString;

LAYOUT_CLASS(DetailUi, "enter_equipment", "enter_fragment", "exit_equipment", "exit_fragment");

void DetailUi::onLayoutLoaded() {
    finishPage();
    finishLayout(suitIcon_);
    finishLayout(levelLabel_, control::LevelLabel::kDetail, asset_mgr::MiscConfig::instance()->maxEquipmentLevel());
}

void DetailUi::setEquipment(const std::shared_ptr<EquipmentData>& equipment, Category category) {
    isFragment_ = false;
    equipment_ = equipment;
    category_ = category;
    showClass(equipment->information());
    levelLabel_->setLevel(equipment->message().level());
    refineButton_->setVisible(equipment->canBeRefined());
    enhanceButton_->setVisible(!equipment->maxLevelReached());
    showPage(&DetailContentPanel::setEquipment, *equipment);
}

void DetailUi::setFragment(const std::shared_ptr<EquipmentFragmentData>& fragment) {
    isFragment_ = true;
    showClass(fragment->information());
    showPage(&DetailContentPanel::setFragment, *fragment);
}

void DetailUi::showClass(const pb::entity::game::user_data::Equipment_Information& row) {
    classId_ = row.equipment_class_id();
    control::showPicture(icon_.get(), control::lookOf(row, 1).picture);
    nameLabel_->setText(row.name());
    qualityIcon_->setQuality(row.quality());
    suitIcon_->setVisible(row.suit_class_id() != 0);
    const bool isWeapon = row.category() == Category::Equipment_Category_WEAPON;
    weaponCategoryIcon_->setVisible(isWeapon);
    if (isWeapon) weaponCategoryIcon_->setWeaponCategory(row.weapon_category());
    const auto stack = PlayerData::instance().equipmentFragmentForClassId(classId_);
    storeCountLabel_->setText(
        utility::formatText("ASSEMBLE_REQUIREMENT", stack ? stack->message().quantity() : 0, row.fragment_count()));
}

void DetailUi::setModifiable(bool modifiable) {
    replaceButton_->setVisible(modifiable);
    unequipButton_->setVisible(modifiable);
}

std::shared_ptr<EquipmentData> DetailUi::equipment() const {
    const auto held = equipment_.lock();
    if (held && PlayerData::instance().equipmentForId(held->key()) == held) return held;
    LOG_WARNING("can't lock weak_ptr for equipment");
    return nullptr;
}

// --- Buttons

void DetailUi::onEnhanceButtonClicked() {
    const auto piece = equipment();
    if (!piece || !panel::isFeatureOpen(*this, EQUIPMENT_UPGRADE)) return;
    if (piece->maxLevelReached()) return void(showNotification(localizedString("MAX_LEVEL_REACHED")));
    closeWithReason(kEnhance);
}

void DetailUi::onRefineButtonClicked() {
    const auto piece = equipment();
    if (!piece || !panel::isFeatureOpen(*this, EQUIPMENT_REFINE)) return;
    if (!piece->canBeRefined()) return void(showNotification(localizedString("MAX_LEVEL_REACHED")));
    closeWithReason(kRefine);
}

void DetailUi::onAssembleButtonClicked() {
    const auto stack = PlayerData::instance().equipmentFragmentForClassId(classId_);
    if (!stack) return;
    if (!stack->canAssemble()) return void(showNotification(localizedString("NOT_ENOUGH_EQUIPMENT_FRAGMENT")));
    closeWithReason(kAssemble);
}

void DetailUi::onSourceButtonClicked() {
    if (classId_ != 0) showSource(panel::material_source::kEquipment, classId_);
}

}  // namespace qorv::scene::equipment
