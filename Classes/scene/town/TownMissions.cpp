// Implements the town's popups and shows the mission queue entries that are meant for the town.
#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/UserData/OnlineRewardData.pb.h"
#include "Routes.h"
#include "net/contract/Battle.h"
#include "net/contract/Player.h"
#include "panel/ServerCall.h"
#include "scene/town/TownScene.h"
#include "user_data/OnlineRewardData.h"
#include "user_data/PlayerData.h"
#include "user_data/ReplayData.h"

namespace qorv::scene::town {

namespace contract = net::remote_api::contract::game;
using mission::Entry;
using panel::callServer;

// --- Popups

void Scene::onPlayerStatusClosed(int reason) {
    if (reason == panel::player_status::kCharge) routes::pushCharge();
}

void Scene::onMoneyExchangeClosed(int reason) {
    if (reason == panel::money_exchange::kCharge) routes::pushCharge();
}

void Scene::takeOnlineReward() {
    auto& reward = user_data::OnlineRewardData::instance();
    if (!reward.canBeTaken()) return;
    const auto show = [this, &reward](const contract::user_data::OnlineRewardGet& answer) {
        const auto& next = answer.nextReward();
        reward.orderNo = next.order_no();
        reward.setRemainingSecond(float(next.remaining_second()), float(next.total_second()), next.reward_left_times());
        mainUi_->refresh();
        showItemReceivedPanel(answer.loots());
    };
    callServer<contract::user_data::OnlineRewardGet>(this, "TAKING_ONLINE_REWARD", show, {}, reward.orderNo);
}

/// Shows the rewards one at a time. If there are several, a list of all rewards follows.
void Scene::showItemReceivedPanel(const Loots& loots) {
    if (!itemReceivedPanel_ && !makePopup(itemReceivedPanel_, &Scene::onItemReceivedPanelClosed, "item received panel"))
        return;
    itemReceivedPanel_->setLoots(std::make_shared<const Loots>(loots));
    if (!itemReceivedPanel_->parent()) addChild(itemReceivedPanel_.get());
}

void Scene::onItemReceivedPanelClosed(int reason) {
    const auto loots = itemReceivedPanel_->view()->loots();
    if (reason == panel::item_received::kListClosed && loots && loots->size() > 1)
        routes::pushRewardList(Ident::kTown, loots);
}

void Scene::fightDemo() {
    const auto show = [](const contract::battle_data::Fight& answer) {
        const auto replay = std::make_shared<pb::entity::game::battle_data::Replay>(answer.replay());
        const std::uint32_t viewer = user_data::PlayerData::instance().status().player_id();
        routes::toBattle({Ident::kTown, battle::TutorialBattle::kNone, false},
                         user_data::ReplayData::replayDataForPlayback(replay, viewer));
    };
    callServer<contract::battle_data::Fight>(this, "ENTERING FIGHT DEMO", show, {});
}

// --- Mission queue entries

bool Scene::preloadEntry(const Entry& entry) { return !tutorial_.prepare(entry); }

bool Scene::showEntry(const Entry& entry) {
    switch (entry.kind) {
        case Entry::kDisplayNewsboard:
            news_.show(*static_cast<const mission::DisplayNewsboard&>(entry).payload);
            return true;
        case Entry::kDisplayLoginReward:
            return showLoginReward(static_cast<const mission::DisplayLoginReward&>(entry));
        case Entry::kDisplayPlayerLevelUp:
            return showGain(entry);
        case Entry::kDisplayRewardList:
            endMissions();
            routes::toRewardList(Ident::kTown, static_cast<const mission::DisplayRewardList&>(entry).payload);
            return true;
        case Entry::kEnterTutorial:
        case Entry::kEnableFeature:
            return tutorial_.begin(entry);
        default:
            return false;
    }
}

bool Scene::showLoginReward(const mission::DisplayLoginReward& entry) {
    loginRewardPanel_ = uniqued_from_object(createNode<panel::login_reward::LoginRewardPanel>(entry.payload));
    if (!loginRewardPanel_) return true;
    showAnnouncementBar(false);
    loginRewardPanel_->closedCallback = [this](int) { showAnnouncementBar(true); };
    addChild(loginRewardPanel_.get());
    return true;
}

}  // namespace qorv::scene::town
