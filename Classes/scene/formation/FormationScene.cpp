#include "scene/formation/FormationScene.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "Routes.h"
#include "net/contract/Heroes.h"
#include "panel/FeatureCheck.h"
#include "panel/ServerCall.h"
#include "panel/tutorial/Guide.h"
#include "scene/SceneSwitcher.h"
#include "scene/deploy/DeployScene.h"
#include "scene/formation/Pickers.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::scene::formation {

namespace contract = net::remote_api::contract::game;
using panel::callServer;
using user_data::PlayerData;
using utility::localizedString;
using utility::SceneSwitcher;

Scene::Scene() : ViewScene(Ident::kFormation) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init(TutorialTask task) {
    if (!ViewScene::init()) return false;
    task_ = task;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->equipmentIconClickedCallback = [this](int category) { onEquipmentIconClicked(category); };
    mainUi_->skillIconClickedCallback = [this](int slot) { onSkillIconClicked(slot); };
    mainUi_->slotIcons().iconSelectedCallback = [this](unsigned iconIndex) { onIconSelected(iconIndex); };
    // During a tutorial, prevent the player from scrolling the strip of slot icons. The icons still respond to taps,
    // because the tutorial points at them.
    mainUi_->slotIcons().setLocked(task != TutorialTask::kNone);
    mainUi_->slotOverview().itemClickedCallback = [this](unsigned slotIndex) {
        const bool isUnlocked = slotIndex < PlayerData::instance().formation().queue().size();
        if (task_ == TutorialTask::kNone && isUnlocked) showSelectHeroScene(int(slotIndex));
    };
    if (!createPopup(heroDetailPanel_, &Scene::onHeroDetailPanelClosed, "hero detail panel") ||
        !createPopup(equipmentDetailPanel_, &Scene::onEquipmentDetailPanelClosed, "equipment detail panel") ||
        !createPopup(skillDetailPanel_, &Scene::onSkillDetailPanelClosed, "skill detail panel"))
        return false;
    equipmentDetailPanel_->view()->setModifiable(true);
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    showSelectedSlot();
}

void Scene::onEnterTransitionFinished() {
    ViewScene::onEnterTransitionFinished();
    const bool isFirstVisit = mainUi_->slotIcons().selectedIndex() == control::IconStrip::kNone;
    if (isFirstVisit) mainUi_->slotIcons().select(unsigned(selectedIndex_));
    showTutorial();
}

Scene::HeroDataPtr Scene::currentSelectedHero() const {
    if (selectedIndex_ == kAllSlots) return nullptr;
    return PlayerData::instance().formation().heroForIndex(unsigned(selectedIndex_));
}

Scene::HeroDataPtr Scene::selectedHeroOrLogError() const {
    auto hero = currentSelectedHero();
    if (hero) return hero;
    LOG_INFO("Invalid selected index");
    LOG_FAILED_ASSERTION();
    return nullptr;
}

void Scene::onIconSelected(unsigned iconIndex) {
    const bool isOverviewIcon = mainUi_->slotIcons().heroIcon(iconIndex)->type() == HeroIcon::kViewAll;
    selectedIndex_ = isOverviewIcon ? kAllSlots : int(iconIndex);
    showSelectedSlot();
    const bool isEmptySlot = !isOverviewIcon && !currentSelectedHero();
    if (task_ == TutorialTask::kPlaceHeroes && isEmptySlot) showSelectHeroScene(selectedIndex_);
}

void Scene::showSelectedSlot() {
    if (selectedIndex_ == kAllSlots) return mainUi_->setDisplayMode(MainUi::kHeroList);
    const auto hero = currentSelectedHero();
    if (hero) mainUi_->heroDetail().refreshWithHero(*hero);
    mainUi_->setDisplayMode(hero ? MainUi::kDetail : MainUi::kEmpty);
}

// --- Player input

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) return routes::toTown();
    if (task_ != TutorialTask::kNone) return;
    if (button == MainUi::kDeploy) return SceneSwitcher::push(createNode<deploy::Scene>(), /*animated=*/false);
    // The remaining buttons need a selected slot. They are hidden in the overview of all slots, but respond to taps
    // until the animation that hides them has ended.
    if (selectedIndex_ == kAllSlots) {
        LOG_INFO("Invalid selected index");
        return LOG_FAILED_ASSERTION();
    }
    if (button == MainUi::kSelectHero || button == MainUi::kReplace) return showSelectHeroScene(selectedIndex_);
    // The only remaining button is `kDetails`.
    const auto hero = selectedHeroOrLogError();
    if (!hero) return;
    heroDetailPanel_->view()->setHero(hero);
    addChild(heroDetailPanel_.get());
}

void Scene::showSelectHeroScene(int slotIndex) {
    const bool isTutorialStep = task_ == TutorialTask::kPlaceHeroes;
    if (isTutorialStep || PlayerData::instance().haveIdleHero()) {
        hasOpenedPicker_ = true;
        return SceneSwitcher::push(createNode<SwitchHeroScene>(unsigned(slotIndex), isTutorialStep),
                                   /*animated=*/false);
    }
    auto* const messageBox = showQuestionMessageBox(localizedString("NO_IDLE_HERO"));
    if (!messageBox) return;
    messageBox->setButtons("GOTO_SHOP_SCENE", "ABORT", [](Buttons button) {
        if (button == kOk) routes::toShop(Ident::kFormation);
    });
}

void Scene::onEquipmentIconClicked(int category) {
    const auto hero = selectedHeroOrLogError();
    if (!hero || !isAllowedByTutorial(TutorialTask::kEquip)) return;
    const auto wornEquipment = hero->equipmentWithCategory(category);
    if (!wornEquipment) return showSelectEquipmentScene(hero, category);
    equipmentDetailPanel_->view()->setEquipment(wornEquipment, equipment::Category(category));
    addChild(equipmentDetailPanel_.get());
}

void Scene::showSelectEquipmentScene(const HeroDataPtr& hero, int category) {
    const bool isTutorialStep = task_ == TutorialTask::kEquip;
    if (isTutorialStep || PlayerData::instance().haveEquipmentForCategory(category)) {
        hasOpenedPicker_ = true;
        return SceneSwitcher::push(
            createNode<SwitchEquipmentScene>(hero, equipment::Category(category), isTutorialStep), /*animated=*/false);
    }
    showNothingAvailableMessage("NO_AVAILABLE_EQUIPMENT");
}

void Scene::onSkillIconClicked(int slot) {
    const auto hero = selectedHeroOrLogError();
    if (!hero || !isAllowedByTutorial(TutorialTask::kLearn)) return;
    if (const auto equippedSkill = hero->skillForSlot(SkillSlot(slot))) {
        skillDetailPanel_->view()->setSkill(equippedSkill, SkillSlot(slot));
        return addChild(skillDetailPanel_.get());
    }
    if (!panel::checkFeatureUnlocked(*this, pb::entity::game::event_data::SKILL)) return;
    const bool canChooseSkill = slot == kSecondSlot || slot == kThirdSlot;
    // The other two slots are for the hero's talent and the skill of the equipment set, which the player can't choose.
    if (canChooseSkill) showSelectSkillScene(hero, SkillSlot(slot));
}

void Scene::showSelectSkillScene(const HeroDataPtr& hero, SkillSlot slot) {
    const bool isTutorialStep = task_ == TutorialTask::kLearn;
    if (isTutorialStep || PlayerData::instance().haveSkillForHeroWithSlot(hero, slot)) {
        hasOpenedPicker_ = true;
        return SceneSwitcher::push(createNode<SwitchSkillScene>(hero, slot, isTutorialStep), /*animated=*/false);
    }
    showNothingAvailableMessage("NO_AVAILABLE_SKILL");
}

void Scene::showNothingAvailableMessage(const char* textKey) {
    auto* const messageBox = showConfirmMessageBox(localizedString(textKey));
    if (messageBox) messageBox->setButtons("CONFIRM", /*cancelKey=*/nullptr, [](Buttons) {});
}

// --- Detail popups

void Scene::onHeroDetailPanelClosed(int reason) {
    if (reason == hero::kReplace) showSelectHeroScene(selectedIndex_);
    const auto hero = currentSelectedHero();
    if (!hero) return;
    if (reason == hero::kTrain) routes::toTraining(ident_, hero);
    if (reason == hero::kInherit) routes::toInheritance(ident_, hero);
}

void Scene::onEquipmentDetailPanelClosed(int reason) {
    const auto hero = currentSelectedHero();
    const auto wornEquipment = equipmentDetailPanel_->view()->equipment();
    if (!hero || !wornEquipment) return;
    if (reason == equipment::kReplace) showSelectEquipmentScene(hero, equipmentDetailPanel_->view()->category());
    if (reason == equipment::kUnequip) invokeHeroUnequip(hero->key(), wornEquipment->key());
    if (reason == equipment::kEnhance) routes::toEnhancing(ident_, wornEquipment);
    if (reason == equipment::kRefine) routes::toRefining(ident_, wornEquipment);
}

void Scene::onSkillDetailPanelClosed(int reason) {
    const auto hero = currentSelectedHero();
    const auto equippedSkill = skillDetailPanel_->view()->skill();
    const SkillSlot slot = skillDetailPanel_->view()->skillSlot();
    if (!hero || !equippedSkill) return;
    if (reason == skill::kReplace) showSelectSkillScene(hero, slot);
    if (reason == skill::kUnequip) invokeSkillUnequip(hero->key(), equippedSkill->key(), slot);
    if (reason == skill::kUpgrade) routes::toSkillUpgrade(ident_, equippedSkill);
}

void Scene::invokeHeroUnequip(std::uint32_t heroId, std::uint32_t equipmentId) {
    constexpr bool shouldUnequip = true;
    callServer<contract::user_data::HeroEquip>(
        this, "UNEQUIP_PLAYER_EQUIPMENT", [this](const auto&) { showSelectedSlot(); }, {}, heroId, equipmentId,
        shouldUnequip);
}

void Scene::invokeSkillUnequip(std::uint32_t heroId, std::uint32_t skillId, SkillSlot slot) {
    constexpr bool shouldUnequip = true;
    callServer<contract::user_data::SkillEquip>(
        this, "UNEQUIP_PLAYER_SKILL", [this](const auto&) { showSelectedSlot(); }, {}, heroId, skillId, slot,
        shouldUnequip);
}

// --- Tutorial

bool Scene::isTutorialTaskDone() const {
    const auto hero = currentSelectedHero();
    if (!hero) return false;
    if (task_ == TutorialTask::kEquip)
        return hero->equipmentWithCategory(equipment::Category::Equipment_Category_WEAPON) != nullptr;
    if (task_ == TutorialTask::kLearn) return hero->skillForSlot(kSecondSlot) != nullptr;
    // `kPlaceHeroes`: during this tutorial, the hero selection scene only opens for an empty slot. If it has been
    // opened and the slot now contains a hero, the player has just placed that hero.
    return hasOpenedPicker_;
}

void Scene::showTutorial() {
    using namespace panel::tutorial;
    Guide& guide = Guide::of(this);
    const bool isTaskDone = isTutorialTaskDone();
    const bool isTaskPossible = task_ == TutorialTask::kPlaceHeroes || currentSelectedHero();
    // End the tutorial if no hero is selected, or if the player returned from the selection scene without choosing
    // anything.
    if (task_ != TutorialTask::kNone && !isTaskDone && (hasOpenedPicker_ || !isTaskPossible)) {
        task_ = TutorialTask::kNone;
        guide.endStep();
        return mainUi_->slotIcons().setLocked(false);
    }
    engine::Node* const exitButton = mainUi_->exitButton();
    constexpr unsigned kWeaponIcon = 0, kSecondSkillIcon = 1;
    switch (task_) {
        case TutorialTask::kNone:
            return;
        case TutorialTask::kEquip:
            if (isTaskDone) return guide.show<TutorialUi_step13>(exitButton);
            return guide.show<TutorialUi_step10>(mainUi_->heroDetail().equipmentIcon(kWeaponIcon));
        case TutorialTask::kPlaceHeroes:
            if (isTaskDone) return guide.show<TutorialUi_step25>(exitButton);
            return guide.show<TutorialUi_step22>(mainUi_->slotIcons().scrollToFirstEmptySlot());
        case TutorialTask::kLearn:
            if (isTaskDone) return guide.show<TutorialUi_step40>(exitButton);
            return guide.show<TutorialUi_step37>(mainUi_->heroDetail().skillIcon(kSecondSkillIcon));
    }
}

}  // namespace qorv::scene::formation

namespace qorv::routes {

using scene::formation::Scene;
using scene::formation::TutorialTask;
using scene::loading::goTo;

void toFormation() { goTo<Scene>(TutorialTask::kNone); }
void toFormationPlacementTutorial() { goTo<Scene>(TutorialTask::kPlaceHeroes); }
void toFormationEquipmentTutorial() { goTo<Scene>(TutorialTask::kEquip); }
void toFormationSkillTutorial() { goTo<Scene>(TutorialTask::kLearn); }

}  // namespace qorv::routes
