#include "scene/message/MessageScene.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "Entity/Game/UserData/PackageOpenData.pb.h"
#include "Routes.h"
#include "global_data/MessageStorage.h"
#include "global_data/ReplayStorage.h"
#include "net/DownloadableContract.h"
#include "net/contract/Friendship.h"
#include "net/contract/Items.h"
#include "net/contract/Player.h"
#include "panel/ServerCall.h"
#include "panel/item_received/Rewards.h"
#include "panel/send_message/Writing.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/ReplayData.h"
#include "utility/Localization.h"

namespace qorv::scene::message {

using namespace pb::entity::game::message_data;
namespace contract = net::remote_api::contract::game;
using global_data::MessageStorage;
using global_data::ReplayStorage;
using net::BackgroundSyncClient;
using panel::callServer;
using utility::localizedString;

Scene::Scene() : ViewScene(Ident::kMessage) {
    releaseUnusedResources();
    TRACE_CONSTRUCTION();
}

bool Scene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [](int) { routes::toTown(); };
    mainUi_->setItemClickedCallback([this](unsigned index, int rowButton) { onItemClicked(index, rowButton); });
    mainUi_->catalogChangedCallback = [this](MessageCategory) { checkEmptyList(); };
    if (!createPopup(messagePanel_, "message panel")) return false;
    invokeMessageGet();
    return true;
}

void Scene::onEnter() {
    ViewScene::onEnter();
    BackgroundSyncClient::instance()->addDelegateForBitmask(this,
                                                            pb::entity::game::user_data::DataSyncInputData::MESSAGE);
}

void Scene::onExit() {
    ViewScene::onExit();
    BackgroundSyncClient::instance()->removeDelegate(this);
    MessageStorage::instance().save();  // saves which messages the player has read
}

void Scene::onDataSynchronized(const BackgroundSyncClient::SyncData& data) {
    const auto& newMessages = data.message_info();
    const bool hasNewMessages =
        newMessages.message_count_system() || newMessages.message_count_reward() || newMessages.message_count_friend();
    if (hasNewMessages) invokeMessageGet();
}

// --- Player input

void Scene::onItemClicked(unsigned index, int rowButton) {
    const Message* const message = mainUi_->messageForIndex(index);
    if (!message) return;
    switch (rowButton) {
        case kAccept:
        case kReject:
            return invokeFriendEstablish(*message, rowButton == kAccept);
        case kClaimAttachment:
            return invokePackageOpen(*message);
        case kSendMessage:
            return showSendMessagePanel(*message);
        case kWatchRevengeBattle:
        case kWatchArenaBattle:
            return playbackReplay(*message);
        default:
            return;
    }
}

void Scene::showSendMessagePanel(const Message& message) {
    // Only plain text messages have a reply button. For them, `unknown_id` is the sender's player ID.
    const std::uint32_t senderId = message.unknown_id();
    panel::send_message::writeMessageTo(this, *messagePanel_, senderId, message.sender_name());
}

void Scene::checkEmptyList() {
    if (!mainUi_->listEmpty()) return;
    const bool isRewardTab = mainUi_->catalogFilter() == REWARD;
    showNotification(localizedString(isRewardTab ? "EMPTY_REWARD_LIST" : "EMPTY_MESSAGE_LIST"));
}

// --- Server calls

void Scene::invokeMessageGet() {
    const auto onMessagesReceived = [this](const contract::user_data::MessageGet& response) {
        MessageStorage::instance().putMessages(response.messages());
        MessageStorage::instance().save();
        mainUi_->refresh();
        checkEmptyList();
    };
    callServer<contract::user_data::MessageGet>(this, "SYNC_MESSAGE", onMessagesReceived, {});
}

void Scene::invokeFriendEstablish(const Message& message, bool agree) {
    const auto onResponse = [this, message, agree](const contract::friendship::Establish&) {
        markAsHandled(message, agree ? ACCEPTED : REJECTED);
    };
    callServer<contract::friendship::Establish>(this, "ESTABLING_FRIENDSHIP", onResponse, {}, message, agree);
}

void Scene::invokePackageOpen(const Message& message) {
    const auto onPackageOpened = [this, message](const contract::user_data::PackageOpen& response) {
        markAsHandled(message, ACCEPTED);
        panel::item_received::showRewards(this, response.result().items());
    };
    callServer<contract::user_data::PackageOpen>(this, "OPENING_PACKAGE", onPackageOpened, {}, message);
}

/// Marks a message as handled. Looks up the message by its ID, because the mailbox may have changed since the request
/// was sent.
void Scene::markAsHandled(const Message& handledMessage, HandleMethod method) {
    auto& storage = MessageStorage::instance();
    if (Message* const message = storage.messageForId(handledMessage.message_id(), handledMessage.category())) {
        message->set_handled(true);
        message->set_handle_method(method);
    }
    storage.save();
    mainUi_->refreshWithMessage(handledMessage.message_id());
}

// --- Replays

void Scene::playbackReplay(const Message& message) {
    const std::string& url = message.fight_replay_url();
    if (url.empty()) {
        showNotification(localizedString("REPLAY_UNAVAILABLE"));
        return;
    }
    const auto& replayStorage = ReplayStorage::instance();
    const auto cachedReplay = replayStorage.isReplayCachedForUrl(url) ? replayStorage.replayForUrl(url) : nullptr;
    if (cachedReplay)
        showBattle(cachedReplay, message.fight_replay_player_id());
    else
        invokeDownloadReplay(url, message.fight_replay_player_id());
}

void Scene::invokeDownloadReplay(const std::string& url, std::uint32_t viewerPlayerId) {
    using Download = net::remote_api::DownloadableContract<Replay>;
    const auto onReplayDownloaded = [this, url, viewerPlayerId](const Download& response) {
        const auto replay = std::make_shared<Replay>(response.result());
        ReplayStorage::instance().cacheReplayWithUrl(replay, url);
        showBattle(replay, viewerPlayerId);
    };
    callServer<Download>(this, "DOWNLOAD_REPLAY", onReplayDownloaded, {}, url);
}

void Scene::showBattle(const std::shared_ptr<Replay>& replay, std::uint32_t viewerPlayerId) {
    const auto battle = user_data::ReplayData::replayDataForPlayback(replay, viewerPlayerId);
    battle->skippable = true;
    gotoBattleScene(battle);
}

void Scene::gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) { routes::toBattle(ident_, battle); }

}  // namespace qorv::scene::message

void qorv::routes::toMailbox() { scene::loading::goTo<scene::message::Scene>(); }
