/*
 * Loads the daily quests from the server whenever the scene is entered or reloaded, and claims the
 * reward of a chest when the player taps it. `init` connects the callbacks of the main view and
 * creates both popups, which are added to the scene when they are needed. Responses go straight to
 * the main view, which holds what is displayed.
 */
#include "scene/daily_quest/DailyQuestScene.h"

#include "Routes.h"
#include "net/contract/Player.h"
#include "panel/ServerCall.h"
#include "scene/loading/LoadingScene.h"
#include "utility/SoundManager.h"

namespace qorv::scene::daily_quest {

namespace contract = net::remote_api::contract::game::user_data;
using panel::callServer;

Scene::Scene() : ViewScene(Ident::kDailyQuest) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->chestClickedCallback = [this](std::uint32_t points) { invokeDailyTaskBonusGet(points); };
    return createPopup(itemReceivedPanel_, "item received panel") &&
           createPopup(instructionPanel_, "instruction panel");
}

void Scene::onEnter() {
    ViewScene::onEnter();
    constexpr bool kLoops = true;
    utility::SoundManager::instance().playMusic("media/music/campaign.mp3", kLoops);
    invokeDailyTask();
}

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kInstruction) addChild(instructionPanel_.get());
    if (button == MainUi::kExit) routes::toTown();
}

void Scene::invokeDailyTask() {
    const auto handleResponse = [this](const contract::DailyTask& response) {
        mainUi_->refreshWithData(response.data());
    };
    // Without this first response there are no quests to show, so cancelling leads back to the
    // town. Claiming a chest passes no such handler.
    callServer<contract::DailyTask>(this, "REFRESHING", handleResponse, {.onCancelled = [] { routes::toTown(); }});
}

void Scene::invokeDailyTaskBonusGet(std::uint32_t points) {
    const auto handleResponse = [this](const contract::DailyTaskBonusGet& response) {
        for (const DailyTaskBonus& bonus : response.data().bonus_details()) mainUi_->updateBonus(bonus);
        mainUi_->refreshProgressNodes();
        // Copies the items out of the response, so that the popup can keep them after the response
        // is gone. They are set before the popup is added.
        itemReceivedPanel_->setLoots(std::make_shared<const Loots>(response.data().bonus_items()));
        addChild(itemReceivedPanel_.get());
    };
    callServer<contract::DailyTaskBonusGet>(this, "REFRESHING", handleResponse, {}, points);
}

}  // namespace qorv::scene::daily_quest

void qorv::routes::toDailyQuests() { scene::loading::goTo<scene::daily_quest::Scene>(); }
