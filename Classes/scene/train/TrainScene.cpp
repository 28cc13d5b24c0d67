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
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init(Ident returnTo, const HeroDataPtr& hero) {
    if (!ViewScene::init()) return false;
    returnIdent_ = returnTo;
    hero_ = hero;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->setHero(hero);
    return createPopup(confirmPanel_, &Scene::onConfirmPanelClosed, "confirm panel");
}

void Scene::onEnter() {
    ViewScene::onEnter();
    invokeHeroGet();
}

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) return goBack();
    const std::uint32_t ownedPotions = PlayerData::instance().itemQuantityForClassId(kTrainPotion);
    const bool hasEnoughPotions = ownedPotions >= requiredPotionsFor(mainUi_->mode());
    if (hasEnoughPotions)
        invokeHeroDevelop();
    else
        showNotEnoughPotionsMessageBox();
}

void Scene::showNotEnoughPotionsMessageBox() {
    Guide::onActionFailed();
    auto* const messageBox = showQuestionMessageBox(utility::localizedString("NO_ENOUGH_TRAIN_POTION"));
    if (!messageBox) return;
    messageBox->setButtons("ARENA", "ABORT", [](Buttons button) {
        if (button == kOk) routes::toArena();
    });
}

void Scene::goBack() {
    const bool hasFormationChanged = developed_ && PlayerData::instance().formation().exist(hero_);
    refreshFormationAndLeave(this, hasFormationChanged, [this] { routes::leaveUpgradeScene(returnIdent_); });
}

void Scene::onConfirmPanelClosed(int reason) {
    if (reason == kAccepted) return invokeHeroDevelopConfirm();
    showNotification(utility::localizedString("DEVELOPING_ABORT"));
}

// --- Server calls

void Scene::invokeHeroGet() {
    const auto showAttributes = [this](const contract::HeroGet& response) {
        mainUi_->setHeroStatus(response.hero().status());
    };
    callServer<contract::HeroGet>(this, "GET_HERO_STATUS", showAttributes, {.onCancelled = [this] { goBack(); }},
                                  hero_->key());
}

void Scene::invokeHeroDevelop() {
    const int serverMode = mainUi_->mode() + 1;  // the server numbers the kinds of training from 1
    const auto showResult = [this](const contract::HeroDevelop& response) {
        mainUi_->refreshPlayerData();
        developResult_ = std::make_shared<ConfirmUi::Result>(response.result());
        confirmPanel_->view()->setResultForHero(*developResult_, mainUi_->heroStatus());
        addChild(confirmPanel_.get());
        onDevelopSuccessed();  // ends the tutorial, if there is one
    };
    callServer<contract::HeroDevelop>(this, "DEVELOPING_HERO", showResult, {}, hero_->key(), serverMode);
}

void Scene::invokeHeroDevelopConfirm() {
    const auto showNewAttributes = [this](const auto&) {
        mainUi_->refreshWithData(*developResult_);
        developed_ = true;
    };
    // Show the result again if the player cancels after a failed request. Otherwise, the result would be lost, although
    // the player has already paid for it.
    const auto offerAgain = [this] { addChild(confirmPanel_.get()); };
    callServer<contract::HeroDevelopConfirm>(this, "CONFIRMING_DEVELOP_HERO", showNewAttributes,
                                             {.onCancelled = offerAgain}, hero_->key(), developResult_);
}

// --- Tutorial

bool SceneWithTutorial::init(Ident returnTo, const HeroDataPtr& hero) {
    if (!Scene::init(returnTo, hero)) return false;
    Guide::of(this).show<panel::tutorial::TutorialUi_step59>(mainUi_->trainButton());
    return true;
}

void SceneWithTutorial::onDevelopSuccessed() { Guide::of(this).endStep(); }

}  // namespace qorv::scene::train

void qorv::routes::toTraining(scene::Ident returnTo, const std::shared_ptr<user_data::HeroData>& hero) {
    scene::loading::goTo<scene::train::Scene>(returnTo, hero);
}
void qorv::routes::toTrainingTutorial(scene::Ident returnTo, const std::shared_ptr<user_data::HeroData>& hero) {
    scene::loading::goTo<scene::train::SceneWithTutorial>(returnTo, hero);
}
