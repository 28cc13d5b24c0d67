// Implements the town's popups, and shows entries of the mission queue (popups and tutorials that the server has
// requested).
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
    if (reason == panel::player_status::kCharge) routes::pushChargeScene();
}

void Scene::onMoneyExchangeClosed(int reason) {
    if (reason == panel::money_exchange::kCharge) routes::pushChargeScene();
}

void Scene::takeOnlineReward() {
    auto& reward = user_data::OnlineRewardData::instance();
    if (!reward.canBeClaimed()) return;
    const auto onRewardClaimed = [this, &reward](const contract::user_data::OnlineRewardGet& response) {
        const auto& nextReward = response.nextReward();
        reward.orderNo = nextReward.order_no();
        reward.setRemainingSecond(float(nextReward.remaining_second()), float(nextReward.total_second()),
                                  nextReward.reward_left_times());
        mainUi_->refresh();
        showItemReceivedPanel(response.loots());
    };
    callServer<contract::user_data::OnlineRewardGet>(this, "TAKING_ONLINE_REWARD", onRewardClaimed, {}, reward.orderNo);
}

/// Shows the rewards one at a time. If there are several, a list of all rewards follows.
void Scene::showItemReceivedPanel(const Loots& loots) {
    if (!itemReceivedPanel_) createPopup(itemReceivedPanel_, &Scene::onItemReceivedPanelClosed, "item received panel");
    if (!itemReceivedPanel_) return;  // the popup couldn't be created
    itemReceivedPanel_->setLoots(std::make_shared<const Loots>(loots));
    if (!itemReceivedPanel_->parent()) addChild(itemReceivedPanel_.get());
}

void Scene::onItemReceivedPanelClosed(int reason) {
    const auto loots = itemReceivedPanel_->view()->loots();
    const bool hasSeveralRewards = loots && loots->size() > 1;
    if (reason == panel::item_received::kListClosed && hasSeveralRewards) routes::pushRewardList(Ident::kTown, loots);
}

void Scene::playDemoBattle() {
    const auto showBattle = [](const contract::battle_data::Fight& response) {
        const auto replay = std::make_shared<pb::entity::game::battle_data::Replay>(response.replay());
        const std::uint32_t viewerPlayerId = user_data::PlayerData::instance().status().player_id();
        constexpr bool kShowAdvert = false;
        routes::toBattle({Ident::kTown, battle::TutorialBattle::kNone, kShowAdvert},
                         user_data::ReplayData::replayDataForPlayback(replay, viewerPlayerId));
    };
    callServer<contract::battle_data::Fight>(this, "ENTERING FIGHT DEMO", showBattle, {});
}

// --- Mission queue entries

bool Scene::preloadEntry(const Entry& entry) {
    const bool hasTutorial = tutorial_.prepare(entry);
    return !hasTutorial;  // a visit to the town shows at most one tutorial, so later entries aren't prepared
}

bool Scene::showEntry(const Entry& entry) {
    switch (entry.kind) {
        case Entry::kDisplayNewsboard:
            newsController_.show(*static_cast<const mission::DisplayNewsboard&>(entry).payload);
            return true;
        case Entry::kDisplayLoginReward:
            return showLoginReward(static_cast<const mission::DisplayLoginReward&>(entry));
        case Entry::kDisplayPlayerLevelUp:
            return showPostBattleEntry(entry);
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

/// Shows the popup with the login reward. Always returns true, so that the entry is removed from the queue even if the
/// popup can't be created.
bool Scene::showLoginReward(const mission::DisplayLoginReward& entry) {
    loginRewardPanel_ = uniqued_from_object(createNode<panel::login_reward::LoginRewardPanel>(entry.payload));
    if (!loginRewardPanel_) return true;
    showAnnouncementBar(false);
    loginRewardPanel_->closedCallback = [this](int) { showAnnouncementBar(true); };
    addChild(loginRewardPanel_.get());
    return true;
}

}  // namespace qorv::scene::town
