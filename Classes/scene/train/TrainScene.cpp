#include "scene/train/TrainScene.h"

#include "Entity/Game/UserData/HeroDevelopData.pb.h"
#include "Routes.h"
#include "net/contract/Heroes.h"
#include "panel/tutorial/Guide.h"
#include "scene/FormationRefresh.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::scene::train {

namespace contract = net::remote_api::contract::game::user_data;
using panel::callServer;
using panel::tutorial::Guide;
using user_data::PlayerData;

Scene::Scene() : ViewScene(Ident::kTrain) {
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool Scene::init(Ident returnTo, const HeroDataPtr& hero) {
    if (!ViewScene::init()) return false;
    returnIdent_ = returnTo;
    hero_ = hero;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->setHero(hero);
    return makePopup(confirmPanel_, &Scene::onConfirmPanelClosed, "confirm panel");
}

void Scene::onEnter() {
    ViewScene::onEnter();
    invokeHeroGet();
}

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) return goBack();
    const bool hasPotions = PlayerData::instance().itemQuantityForClassId(kTrainPotion) >= potionsFor(mainUi_->mode());
    if (hasPotions || panel::wasResponseLost<contract::HeroDevelop>(this, hero_->key(), mainUi_->mode() + 1))
        invokeHeroDevelop();
    else
        askForPotions();
}

void Scene::askForPotions() {
    Guide::refuse();
    auto* const box = showQuestionMessageBox(utility::localizedString("NO_ENOUGH_TRAIN_POTION"));
    if (!box) return;
    box->setAnswers("ARENA", "ABORT", [](Buttons button) {
        if (button == kOk) routes::toArena();
    });
}

void Scene::goBack() {
    const bool fighterHasChanged = developed_ && PlayerData::instance().formation().exist(hero_);
    leaveWithFormation(this, fighterHasChanged, [this] { routes::backFromRaising(returnIdent_); });
}

void Scene::onConfirmPanelClosed(int reason) {
    if (reason == kAccepted) return invokeHeroDevelopConfirm();
    showNotification(utility::localizedString("DEVELOPING_ABORT"));
}

// --- Server calls

void Scene::invokeHeroGet() {
    const auto show = [this](const contract::HeroGet& answer) { mainUi_->setHeroStatus(answer.hero().status()); };
    callServer<contract::HeroGet>(this, "GET_HERO_STATUS", show, {.cancelled = [this] { goBack(); }}, hero_->key());
}

void Scene::invokeHeroDevelop() {
    const auto offer = [this](const contract::HeroDevelop& answer) {
        mainUi_->refreshPlayerData();
        developResult_ = std::make_shared<ConfirmUi::Result>(answer.result());
        confirmPanel_->view()->setResultForHero(*developResult_, mainUi_->heroStatus());
        addChild(confirmPanel_.get());
        onDevelopSuccessed();
    };
    callServer<contract::HeroDevelop>(this, "DEVELOPING_HERO", offer, {}, hero_->key(), mainUi_->mode() + 1);
}

void Scene::invokeHeroDevelopConfirm() {
    const auto accepted = [this](const auto&) {
        mainUi_->refreshWithData(*developResult_);
        developed_ = true;
    };
    callServer<contract::HeroDevelopConfirm>(this, "CONFIRMING_DEVELOP_HERO", accepted, {}, hero_->key(),
                                             developResult_);
}

// --- Tutorial

bool SceneWithTutorial::init(Ident returnTo, const HeroDataPtr& hero) {
    if (!Scene::init(returnTo, hero)) return false;
    Guide::of(this).show<panel::tutorial::TutorialUi_step59>(mainUi_->trainButton());
    return true;
}

void SceneWithTutorial::onDevelopSuccessed() { Guide::of(this).end(); }

}  // namespace qorv::scene::train

void qorv::routes::toTraining(scene::Ident returnTo, const std::shared_ptr<user_data::HeroData>& hero) {
    scene::loading::goTo<scene::train::Scene>(returnTo, hero);
}
void qorv::routes::toTrainingGuided(scene::Ident returnTo, const std::shared_ptr<user_data::HeroData>& hero) {
    scene::loading::goTo<scene::train::SceneWithTutorial>(returnTo, hero);
}
