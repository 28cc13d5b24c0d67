#include "scene/equipment/ManageScene.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "Entity/Game/UserData/EquipmentSynthesisData.pb.h"
#include "Routes.h"
#include "panel/OpenFeature.h"
#include "panel/tutorial/Guide.h"
#include "scene/equipment/SellScene.h"
#include "scene/loading/LoadingScene.h"
#include "utility/Localization.h"

namespace qorv::scene::equipment {

ManageScene::ManageScene() : FragmentScene(Ident::kEquipmentManage, "ASSEMBLING_EQUIPMENT") {
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool ManageScene::init() {
    if (!FragmentScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->pieces().itemClickedCallback = [this](unsigned index, int code) { onEquipmentClicked(index, code); };
    mainUi_->tabShownCallback = [this](CatalogFilter) { checkEmptyList(); };
    return true;
}

void ManageScene::onEnter() {
    FragmentScene::onEnter();
    checkEmptyList();
}

void ManageScene::checkEmptyList() {
    static constexpr const char* kNotes[] = {"EMPTY_WEAPON_LIST", "EMPTY_ARMOR_LIST", "EMPTY_ACCESSORY_LIST",
                                             "EMPTY_EQUIPMENT_FRAGMENT_LIST"};
    emptyListNote_.remove();
    if (mainUi_->isEmptyList()) emptyListNote_ = showNotification(utility::localizedString(kNotes[mainUi_->tab()]));
}

// --- Player input

void ManageScene::onButtonClicked(int button) {
    ManageUi::clearState();
    if (button == ManageUi::kSell) gotoSellScene();
    if (button == ManageUi::kFormation) routes::toFormation();
    if (button == ManageUi::kExit) routes::toTown();
}

void ManageScene::onEquipmentClicked(unsigned index, int code) {
    const EquipmentDataPtr piece = mainUi_->pieces().equipmentForIndex(index);
    if (!piece) return;
    if (code == kShowEquipment) showDetail(&DetailUi::setEquipment, piece, Category());
    if (code == kRefineEquipment) gotoRefineScene(piece);
    if (code == kEnhanceEquipment) gotoEnhanceScene(piece);
}

void ManageScene::onDetailPanelClosed(int reason) {
    if (reason == kAssemble) return assemble(detailPanel_->view()->classId());
    if (reason != kEnhance && reason != kRefine) return;
    const EquipmentDataPtr piece = detailPanel_->view()->equipment();
    if (!piece) return;
    reason == kEnhance ? gotoEnhanceScene(piece) : gotoRefineScene(piece);
}

// --- Navigation to other scenes

void ManageScene::gotoSellScene() {
    if (!panel::isFeatureOpen(*this, pb::entity::game::event_data::EQUIPMENT_SELL)) return;
    mainUi_->saveState();
    utility::SceneSwitcher::replace(createNode<SellScene>(mainUi_->tab()));
}

void ManageScene::gotoEnhanceScene(const EquipmentDataPtr& piece) {
    if (!mayEnhance(*this, *piece)) return;
    mainUi_->saveState();
    routes::toEnhancing(ident_, piece);
}

void ManageScene::gotoRefineScene(const EquipmentDataPtr& piece) {
    if (!mayRefine(*this, *piece)) return;
    mainUi_->saveState();
    routes::toRefining(ident_, piece);
}

// --- Tutorial

bool ManageSceneWithTutorial::init() {
    ManageUi::clearState();
    if (!ManageScene::init()) return false;
    panel::tutorial::Guide::of(this).show<panel::tutorial::TutorialUi_step42>([this]() -> std::vector<engine::Node*> {
        engine::Node* const button = mainUi_->pieces().firstEnhanceButton();
        return button ? std::vector{button} : std::vector<engine::Node*>();
    });
    return true;
}

/// During the tutorial, opens the forge even if the feature isn't unlocked yet. After the tutorial, behaves like the
/// base class.
void ManageSceneWithTutorial::gotoEnhanceScene(const EquipmentDataPtr& piece) {
    if (!panel::tutorial::Guide::of(this).isBusy()) return ManageScene::gotoEnhanceScene(piece);
    routes::toEnhancingGuided(ident_, piece);
}

}  // namespace qorv::scene::equipment

void qorv::routes::toEquipment() { scene::loading::goTo<scene::equipment::ManageScene>(); }
void qorv::routes::toEquipmentGuided() { scene::loading::goTo<scene::equipment::ManageSceneWithTutorial>(); }
