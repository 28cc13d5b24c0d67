#include "scene/equipment/ManageScene.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "Entity/Game/UserData/EquipmentSynthesisData.pb.h"
#include "Routes.h"
#include "panel/FeatureCheck.h"
#include "panel/tutorial/Guide.h"
#include "scene/equipment/SellScene.h"
#include "scene/loading/LoadingScene.h"
#include "utility/Localization.h"

namespace qorv::scene::equipment {

ManageScene::ManageScene() : FragmentScene(Ident::kEquipmentManage, "ASSEMBLING_EQUIPMENT") {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool ManageScene::init() {
    if (!FragmentScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->equipments().itemClickedCallback = [this](unsigned index, int action) {
        onEquipmentClicked(index, action);
    };
    mainUi_->tabShownCallback = [this](CatalogFilter) { checkEmptyList(); };
    return true;
}

void ManageScene::onEnter() {
    FragmentScene::onEnter();
    checkEmptyList();
}

void ManageScene::checkEmptyList() {
    // Indexed by `CatalogFilter`.
    static constexpr const char* kTextKeys[] = {"EMPTY_WEAPON_LIST", "EMPTY_ARMOR_LIST", "EMPTY_ACCESSORY_LIST",
                                                "EMPTY_EQUIPMENT_FRAGMENT_LIST"};
    emptyListNotification_.remove();
    if (!mainUi_->isEmptyList()) return;
    emptyListNotification_ = showNotification(utility::localizedString(kTextKeys[mainUi_->tab()]));
}

// --- Player input

void ManageScene::onButtonClicked(int button) {
    // Forget the tab and the scroll position. Only the sell button saves them again, because the sell scene returns to
    // this scene.
    ManageUi::clearState();
    if (button == ManageUi::kSell) gotoSellScene();
    if (button == ManageUi::kFormation) routes::toFormation();
    if (button == ManageUi::kExit) routes::toTown();
}

void ManageScene::onEquipmentClicked(unsigned index, int action) {
    const EquipmentDataPtr equipment = mainUi_->equipments().equipmentForIndex(index);
    if (!equipment) return;
    const Category noSlot = {};  // only the formation scene needs the slot
    if (action == kShowEquipment) showDetail(&DetailUi::setEquipment, equipment, noSlot);
    if (action == kRefineEquipment) gotoRefineScene(equipment);
    if (action == kEnhanceEquipment) gotoEnhanceScene(equipment);
}

void ManageScene::onDetailPanelClosed(int reason) {
    if (reason == kAssemble) return assemble(detailPanel_->view()->classId());
    if (reason != kEnhance && reason != kRefine) return;
    const EquipmentDataPtr equipment = detailPanel_->view()->equipment();
    if (!equipment) return;
    if (reason == kEnhance) gotoEnhanceScene(equipment);
    if (reason == kRefine) gotoRefineScene(equipment);
}

// --- Navigation to other scenes

void ManageScene::gotoSellScene() {
    if (!panel::checkFeatureUnlocked(*this, pb::entity::game::event_data::EQUIPMENT_SELL)) return;
    mainUi_->saveState();
    utility::SceneSwitcher::replace(createNode<SellScene>(mainUi_->tab()));
}

void ManageScene::gotoEnhanceScene(const EquipmentDataPtr& equipment) {
    if (!checkCanEnhance(*this, *equipment)) return;
    mainUi_->saveState();
    routes::toEnhancing(ident_, equipment);
}

void ManageScene::gotoRefineScene(const EquipmentDataPtr& equipment) {
    if (!checkCanRefine(*this, *equipment)) return;
    mainUi_->saveState();
    routes::toRefining(ident_, equipment);
}

// --- Tutorial

bool ManageSceneWithTutorial::init() {
    ManageUi::clearState();
    if (!ManageScene::init()) return false;
    panel::tutorial::Guide::of(this).show<panel::tutorial::TutorialUi_step42>([this]() -> std::vector<engine::Node*> {
        engine::Node* const enhanceButton = mainUi_->equipments().firstEnhanceButton();
        return enhanceButton ? std::vector{enhanceButton} : std::vector<engine::Node*>();
    });
    return true;
}

/// During the tutorial, opens the forge even if the feature isn't unlocked yet. After the tutorial, behaves like the
/// base class.
void ManageSceneWithTutorial::gotoEnhanceScene(const EquipmentDataPtr& equipment) {
    if (!panel::tutorial::Guide::of(this).hasStep()) return ManageScene::gotoEnhanceScene(equipment);
    routes::toEnhancingTutorial(ident_, equipment);
}

}  // namespace qorv::scene::equipment

void qorv::routes::toEquipment() { scene::loading::goTo<scene::equipment::ManageScene>(); }
void qorv::routes::toEquipmentTutorial() { scene::loading::goTo<scene::equipment::ManageSceneWithTutorial>(); }
