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
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool Scene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->boxCallback = [this](std::uint32_t points) { openBox(points); };
    return makePopup(itemReceivedPanel_, "item received panel") && makePopup(instructionPanel_, "instruction panel");
}

void Scene::onEnter() {
    ViewScene::onEnter();
    utility::SoundManager::instance().playMusic("media/music/campaign.mp3", true);
    askForQuests();
}

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kInstruction) addChild(instructionPanel_.get());
    if (button == MainUi::kExit) routes::toTown();
}

void Scene::askForQuests() {
    const auto show = [this](const contract::DailyTask& answer) { mainUi_->refreshWithData(answer.data()); };
    callServer<contract::DailyTask>(this, "REFRESHING", show, {.cancelled = [] { routes::toTown(); }});
}

void Scene::openBox(std::uint32_t points) {
    const auto show = [this](const contract::DailyTaskBonusGet& answer) {
        for (const DailyTaskBonus& bonus : answer.data().bonus_details()) mainUi_->updateBonus(bonus);
        mainUi_->refreshProgressNodes();
        itemReceivedPanel_->setLoots(std::make_shared<const Loots>(answer.data().bonus_items()));
        addChild(itemReceivedPanel_.get());
    };
    callServer<contract::DailyTaskBonusGet>(this, "REFRESHING", show,
                                            {.cancelled = [this] { mainUi_->refreshProgressNodes(); }}, points);
}

}  // namespace qorv::scene::daily_quest

void qorv::routes::toDailyQuests() { scene::loading::goTo<scene::daily_quest::Scene>(); }
