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
struct Preview {
    pb::entity::common::StatusType type;
    int now, after;
};
Preview previewOf(const EquipmentData& piece) {
    const int next = int(piece.message().refine_level()) + 1, level = int(piece.message().level());
    const auto type = utility::getValidStatusType(piece.modifierFromRefiningForLevel(next));
    const int now = utility::getStatusValue(piece.modifier(), type);
    int after = now - piece.modifierValueFromRefining() + piece.modifierValueFromRefiningForLevel(next);
    // If the first refinement adds a new attribute, this attribute also receives the bonuses for all levels that the
    // equipment has already reached.
    if (next == 1 && type != piece.baseModifier().first)
        after += utility::getStatusValue(piece.information().upgrade_modifier(), type) * level;
    return {type, now, after};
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
    setLabel(currentMedicineLabel_.get(), PlayerData::instance().itemQuantityForClassId(kRefineTear));
    if (equipment->maxRefineLevelReached()) {
        medicineRequirementLabel_->setText("---");
        return incrementLabel_->setState(control::IncrementLabel::kMax);
    }
    setLabel(medicineRequirementLabel_.get(), equipment->tearsRequiredForRefine());
    const Preview preview = previewOf(*equipment);
    incrementLabel_->setValues(utility::getStatusTitle(preview.type), unsigned(preview.now), unsigned(preview.after));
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
    returnTo_ = returnTo;
    equipment_ = equipment;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    refresh();
    return makeResultPanel();
}

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) goBack();
    if (button != MainUi::kRefine) return;
    if (panel::wasResponseLost<EquipmentRefine>(this, equipment_->key(), displayedPrice_))
        return invokeEquipmentRefine();
    if (maxLevelReached()) return void(showNotification(localizedString("MAX_LEVEL_REACHED")));
    if (PlayerData::instance().status().level() < equipment_->levelRequiredForRefine())
        return void(showNotification(localizedString("NO_ENOUGH_LEVELS_FOR_REFINE")));
    if (!equipment_->haveEnoughTearsForRefine()) return void(showNotification(localizedString("NO_ENOUGH_TEARS")));
    invokeEquipmentRefine();
}

void Scene::invokeEquipmentRefine() {
    const auto show = [this](const EquipmentRefine& answer) {
        refresh();
        showResult(answer.result());
    };
    panel::callServer<EquipmentRefine>(this, "REFINING_EQUIPMENT", show, {}, equipment_->key(), displayedPrice_);
}

void Scene::refresh() {
    displayedPrice_ = equipment_->tearsRequiredForRefine();
    mainUi_->refresh(equipment_);
}

bool Scene::maxLevelReached() const { return equipment_->maxRefineLevelReached(); }
void Scene::goBack() { routes::backFromRaising(returnTo_); }

}  // namespace qorv::scene::refine

void qorv::routes::toRefining(scene::Ident returnTo, const std::shared_ptr<user_data::EquipmentData>& equipment) {
    scene::loading::goTo<scene::refine::Scene>(returnTo, equipment);
}
