#include "scene/formation/FormationScene.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "Routes.h"
#include "net/contract/Heroes.h"
#include "panel/OpenFeature.h"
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
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool Scene::init(TutorialTask task) {
    if (!ViewScene::init()) return false;
    task_ = task;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->equipmentIconClickedCallback = [this](int category) { onEquipmentIconClicked(category); };
    mainUi_->skillIconClickedCallback = [this](int slot) { onSkillIconClicked(slot); };
    mainUi_->icons().choiceCallback = [this](unsigned index) { onIconChosen(index); };
    mainUi_->icons().setLocked(task != TutorialTask::kNone);
    mainUi_->heroes().itemClickedCallback = [this](unsigned place) {
        if (task_ == TutorialTask::kNone && place < PlayerData::instance().formation().queue().size())
            showSelectHeroScene(int(place));
    };
    if (!makePopup(heroDetailPanel_, &Scene::onHeroDetailPanelClosed, "hero detail panel") ||
        !makePopup(equipmentDetailPanel_, &Scene::onEquipmentDetailPanelClosed, "equipment detail panel") ||
        !makePopup(skillDetailPanel_, &Scene::onSkillDetailPanelClosed, "skill detail panel"))
        return false;
    equipmentDetailPanel_->view()->setModifiable(true);
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    showCurrentPlace();
}

void Scene::onEnterTransitionFinished() {
    ViewScene::onEnterTransitionFinished();
    if (mainUi_->icons().chosen() == control::IconStrip::kNone) mainUi_->icons().choose(unsigned(selectedIndex_));
    showTutorial();
}

Scene::HeroDataPtr Scene::currentSelectedHero() const {
    if (selectedIndex_ == kNoPlace) return nullptr;
    return PlayerData::instance().formation().heroForIndex(unsigned(selectedIndex_));
}

Scene::HeroDataPtr Scene::tappedHero() const {
    auto hero = currentSelectedHero();
    if (hero) return hero;
    LOG_INFO("Invalid selected index");
    ASSERTION_LINE();
    return nullptr;
}

void Scene::onIconChosen(unsigned index) {
    const bool isViewAll = mainUi_->icons().heroIcon(index)->type() == HeroIcon::kViewAll;
    selectedIndex_ = isViewAll ? kNoPlace : int(index);
    showCurrentPlace();
    if (task_ == TutorialTask::kPlaceHeroes && !isViewAll && !currentSelectedHero())
        showSelectHeroScene(selectedIndex_);
}

void Scene::showCurrentPlace() {
    if (selectedIndex_ == kNoPlace) return mainUi_->setDisplayMode(MainUi::kHeroList);
    const auto hero = currentSelectedHero();
    if (hero) mainUi_->detail().refreshWithHero(*hero);
    mainUi_->setDisplayMode(hero ? MainUi::kDetail : MainUi::kEmpty);
}

// --- Player input

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) return routes::toTown();
    if (task_ != TutorialTask::kNone) return;
    if (button == MainUi::kDeploy) return SceneSwitcher::push(createNode<deploy::Scene>(), false);
    if (selectedIndex_ == kNoPlace) {
        LOG_INFO("Invalid selected index");
        return ASSERTION_LINE();
    }
    if (button == MainUi::kSelectHero || button == MainUi::kReplace) return showSelectHeroScene(selectedIndex_);
    const auto hero = tappedHero();
    if (!hero) return;
    heroDetailPanel_->view()->setHero(hero);
    addChild(heroDetailPanel_.get());
}

void Scene::showSelectHeroScene(int place) {
    const bool isTaught = task_ == TutorialTask::kPlaceHeroes;
    if (isTaught || PlayerData::instance().haveIdleHero()) {
        isPickerVisited_ = true;
        return SceneSwitcher::push(createNode<SwitchHeroScene>(unsigned(place), isTaught), false);
    }
    auto* const box = showQuestionMessageBox(localizedString("NO_IDLE_HERO"));
    if (!box) return;
    box->setAnswers("GOTO_SHOP_SCENE", "ABORT", [](Buttons button) {
        if (button == kOk) routes::toShop(Ident::kFormation);
    });
}

void Scene::onEquipmentIconClicked(int category) {
    const auto hero = tappedHero();
    if (!hero || !isTaught(TutorialTask::kEquip)) return;
    const auto piece = hero->equipmentWithCategory(category);
    if (!piece) return showSelectEquipmentScene(hero, category);
    equipmentDetailPanel_->view()->setEquipment(piece, equipment::Category(category));
    addChild(equipmentDetailPanel_.get());
}

void Scene::showSelectEquipmentScene(const HeroDataPtr& hero, int category) {
    const bool isTaught = task_ == TutorialTask::kEquip;
    if (isTaught || PlayerData::instance().haveEquipmentForCategory(category)) {
        isPickerVisited_ = true;
        return SceneSwitcher::push(createNode<SwitchEquipmentScene>(hero, equipment::Category(category), isTaught),
                                   false);
    }
    tellThatNoneIsThere("NO_AVAILABLE_EQUIPMENT");
}

void Scene::onSkillIconClicked(int slot) {
    const auto hero = tappedHero();
    if (!hero || !isTaught(TutorialTask::kLearn)) return;
    if (const auto known = hero->skillForSlot(SkillSlot(slot))) {
        skillDetailPanel_->view()->setSkill(known, SkillSlot(slot));
        return addChild(skillDetailPanel_.get());
    }
    if (!panel::isFeatureOpen(*this, pb::entity::game::event_data::SKILL)) return;
    if (slot == kSecondSlot || slot == kThirdSlot) showSelectSkillScene(hero, SkillSlot(slot));
}

void Scene::showSelectSkillScene(const HeroDataPtr& hero, SkillSlot slot) {
    const bool isTaught = task_ == TutorialTask::kLearn;
    if (isTaught || PlayerData::instance().haveSkillForHeroWithSlot(hero, slot)) {
        isPickerVisited_ = true;
        return SceneSwitcher::push(createNode<SwitchSkillScene>(hero, slot, isTaught), false);
    }
    tellThatNoneIsThere("NO_AVAILABLE_SKILL");
}

void Scene::tellThatNoneIsThere(const char* text) {
    auto* const box = showConfirmMessageBox(localizedString(text));
    if (box) box->setAnswers("CONFIRM", nullptr, [](Buttons) {});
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
    const auto piece = equipmentDetailPanel_->view()->equipment();
    if (!hero || !piece) return;
    if (reason == equipment::kReplace) showSelectEquipmentScene(hero, equipmentDetailPanel_->view()->category());
    if (reason == equipment::kUnequip) invokeHeroUnequip(hero->key(), piece->key());
    if (reason == equipment::kEnhance) routes::toEnhancing(ident_, piece);
    if (reason == equipment::kRefine) routes::toRefining(ident_, piece);
}

void Scene::onSkillDetailPanelClosed(int reason) {
    const auto hero = currentSelectedHero();
    const auto known = skillDetailPanel_->view()->skill();
    const SkillSlot slot = skillDetailPanel_->view()->skillSlot();
    if (!hero || !known) return;
    if (reason == skill::kReplace) showSelectSkillScene(hero, slot);
    if (reason == skill::kUnequip) invokeSkillUnequip(hero->key(), known->key(), slot);
    if (reason == skill::kUpgrade) routes::toSkillUpgrade(ident_, known);
}

void Scene::invokeHeroUnequip(std::uint32_t heroId, std::uint32_t equipmentId) {
    callServer<contract::user_data::HeroEquip>(
        this, "UNEQUIP_PLAYER_EQUIPMENT", [this](const auto&) { showCurrentPlace(); }, {}, heroId, equipmentId, true);
}

void Scene::invokeSkillUnequip(std::uint32_t heroId, std::uint32_t skillId, SkillSlot slot) {
    callServer<contract::user_data::SkillEquip>(
        this, "UNEQUIP_PLAYER_SKILL", [this](const auto&) { showCurrentPlace(); }, {}, heroId, skillId, slot, true);
}

// --- Tutorial

bool Scene::isLearnt() const {
    const auto hero = currentSelectedHero();
    if (!hero) return false;
    if (task_ == TutorialTask::kEquip)
        return hero->equipmentWithCategory(equipment::Category::Equipment_Category_WEAPON) != nullptr;
    return task_ == TutorialTask::kLearn ? hero->skillForSlot(kSecondSlot) != nullptr : isPickerVisited_;
}

void Scene::showTutorial() {
    using namespace panel::tutorial;
    Guide& guide = Guide::of(this);
    const bool isDone = isLearnt();
    const bool isPossible = task_ == TutorialTask::kPlaceHeroes || currentSelectedHero();
    // End the tutorial if no hero is selected, or if the player returned from the selection scene without choosing
    // anything.
    if (task_ != TutorialTask::kNone && !isDone && (isPickerVisited_ || !isPossible)) {
        task_ = TutorialTask::kNone;
        guide.end();
        return mainUi_->icons().setLocked(false);
    }
    engine::Node* const exit = mainUi_->exitButton();
    HeroDetailPanel& detail = mainUi_->detail();
    constexpr unsigned kSecondSkill = 1;
    switch (task_) {
        case TutorialTask::kNone:
            return;
        case TutorialTask::kEquip:
            return isDone ? guide.show<TutorialUi_step13>(exit)
                          : guide.show<TutorialUi_step10>(detail.equipmentIcon(0));
        case TutorialTask::kPlaceHeroes:
            return isDone ? guide.show<TutorialUi_step25>(exit)
                          : guide.show<TutorialUi_step22>(mainUi_->icons().showEmptyPlace());
        case TutorialTask::kLearn:
            return isDone ? guide.show<TutorialUi_step40>(exit)
                          : guide.show<TutorialUi_step37>(detail.skillIcon(kSecondSkill));
    }
}

}  // namespace qorv::scene::formation

namespace qorv::routes {

using scene::formation::Scene;
using scene::formation::TutorialTask;
using scene::loading::goTo;

void toFormation() { goTo<Scene>(TutorialTask::kNone); }
void toFormationToPlaceHeroes() { goTo<Scene>(TutorialTask::kPlaceHeroes); }
void toFormationToEquip() { goTo<Scene>(TutorialTask::kEquip); }
void toFormationToLearn() { goTo<Scene>(TutorialTask::kLearn); }

}  // namespace qorv::routes
