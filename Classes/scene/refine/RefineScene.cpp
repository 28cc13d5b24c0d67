#include "scene/refine/RefineScene.h"

#include "Entity/Game/UserData/EquipmentRefineData.pb.h"
#include "Routes.h"
#include "net/contract/Items.h"
#include "panel/ServerCall.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/EquipmentData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/StatusValues.h"

namespace qorv::scene::refine {

using net::remote_api::contract::game::user_data::EquipmentRefine;
using user_data::EquipmentData;
using user_data::PlayerData;
using utility::localizedString;

LAYOUT_CLASS(MainUi, "enter");
LAYOUT_CLASS(ResultUi);

namespace {

/// The attribute that the next refinement increases, with its value before and after.
struct AttributeChange {
    pb::entity::common::StatusType type;
    int oldValue, newValue;
};
AttributeChange changeByNextRefinement(const EquipmentData& equipment) {
    const int equipmentLevel = int(equipment.message().level());
    const int nextRefineLevel = int(equipment.message().refine_level()) + 1;
    const auto type = utility::getValidStatusType(equipment.modifierFromRefiningForLevel(nextRefineLevel));
    const int oldValue = utility::getStatusValue(equipment.modifier(), type);
    const int oldBonus = equipment.modifierValueFromRefining();
    const int newBonus = equipment.modifierValueFromRefiningForLevel(nextRefineLevel);
    int newValue = oldValue - oldBonus + newBonus;
    // If the first refinement adds a new attribute, this attribute also receives the bonuses for all levels that the
    // equipment has already reached.
    const bool isNewAttribute = nextRefineLevel == 1 && type != equipment.baseModifier().first;
    if (isNewAttribute)
        newValue += utility::getStatusValue(equipment.information().upgrade_modifier(), type) * equipmentLevel;
    return {type, oldValue, newValue};
}

}  // namespace

// --- Views

void MainUi::onLayoutLoaded() {
    initWidget(itemCard_);
    initWidget(rating_);
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    playTimeline("enter");
}

void MainUi::refresh(const EquipmentDataPtr& equipment) {
    itemCard_->setEquipment(equipment);
    rating_->setRating(equipment->message().refine_level());
    // Despite their names, the "medicine" labels show tears, the item that refining consumes.
    setLabel(currentMedicineLabel_.get(), PlayerData::instance().itemQuantityForClassId(kRefineTear));
    if (equipment->maxRefineLevelReached()) {
        medicineRequirementLabel_->setText("---");
        return incrementLabel_->setState(control::IncrementLabel::kMax);
    }
    setLabel(medicineRequirementLabel_.get(), equipment->tearsRequiredForRefine());
    const AttributeChange change = changeByNextRefinement(*equipment);
    incrementLabel_->setValues(utility::getStatusTitle(change.type), unsigned(change.oldValue),
                               unsigned(change.newValue));
}

void ResultUi::setResult(const pb::entity::game::user_data::EquipmentRefineOutputData& result) {
    rating_->setRating(result.refine_level_to());
    if (result.modifier_changes().empty()) {
        LOG_WARNING("Empty modifier changes");
        return incrementLabel_->setValues("---", 0, 0);
    }
    const auto& change = result.modifier_changes(0);
    incrementLabel_->setValues(utility::getStatusTitle(change.type()), change.from(), change.to());
}

// --- Scene

bool Scene::init(Ident returnTo, const EquipmentDataPtr& equipment) {
    if (!equipment || !ViewScene::init()) return false;
    returnIdent_ = returnTo;
    equipment_ = equipment;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->refresh(equipment_);
    return createResultPanel();
}

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) goBack();
    if (button == MainUi::kRefine) refineEquipment();
}

void Scene::refineEquipment() {
    const std::uint32_t playerLevel = PlayerData::instance().status().level();
    if (maxLevelReached())
        showNotification(localizedString("MAX_LEVEL_REACHED"));
    else if (playerLevel < equipment_->levelRequiredForRefine())
        showNotification(localizedString("NO_ENOUGH_LEVELS_FOR_REFINE"));
    else if (!equipment_->haveEnoughTearsForRefine())
        showNotification(localizedString("NO_ENOUGH_TEARS"));
    else
        invokeEquipmentRefine();
}

void Scene::invokeEquipmentRefine() {
    const auto showRefinedEquipment = [this](const EquipmentRefine& response) {
        mainUi_->refresh(equipment_);
        showResult(response.result());
    };
    panel::callServer<EquipmentRefine>(this, "REFINING_EQUIPMENT", showRefinedEquipment, {}, equipment_->key(),
                                       equipment_->tearsRequiredForRefine());
}

bool Scene::maxLevelReached() const { return equipment_->maxRefineLevelReached(); }
void Scene::goBack() { routes::leaveUpgradeScene(returnIdent_); }

}  // namespace qorv::scene::refine

void qorv::routes::toRefining(scene::Ident returnTo, const std::shared_ptr<user_data::EquipmentData>& equipment) {
    scene::loading::goTo<scene::refine::Scene>(returnTo, equipment);
}
