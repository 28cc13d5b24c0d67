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
    releaseUnused();
    TRACE_CONSTRUCTION();
}

bool Scene::init() {
    if (!ViewScene::init()) return false;
    mainUi_->buttonCallback = [](int) { routes::toTown(); };
    mainUi_->setItemClickedCallback([this](unsigned index, int code) { onItemClicked(index, code); });
    mainUi_->catalogChangedCallback = [this](MessageCategory) { checkEmptyList(); };
    if (!makePopup(messagePanel_, "message panel")) return false;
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

void Scene::onDataSynchronized(const BackgroundSyncClient::Answer& data) {
    const auto& mails = data.message_info();
    if (mails.message_count_system() || mails.message_count_reward() || mails.message_count_friend())
        invokeMessageGet();
}

// --- Player input

void Scene::onItemClicked(unsigned index, int code) {
    const Message* const message = mainUi_->messageForIndex(index);
    if (!message) return;
    switch (code) {
        case kAccept:
        case kReject:
            return invokeFriendEstablish(*message, code == kAccept);
        case kTake:
            return invokePackageOpen(*message);
        case kSendMessage:
            return showSendMessagePanel(*message);
        case kRevenge:
        case kArena:
            return playbackReplay(*message);
        default:
            return;
    }
}

void Scene::showSendMessagePanel(const Message& message) {
    panel::send_message::writeTo(this, *messagePanel_, message.unknown_id(), message.sender_name());
}

void Scene::checkEmptyList() {
    if (mainUi_->listEmpty())
        showNotification(
            localizedString(mainUi_->catalogFilter() == REWARD ? "EMPTY_REWARD_LIST" : "EMPTY_MESSAGE_LIST"));
}

// --- Server calls

void Scene::invokeMessageGet() {
    if (isFetching_) return;
    isFetching_ = true;
    const auto keep = [this](const contract::user_data::MessageGet& answer) {
        isFetching_ = false;
        MessageStorage::instance().putMessages(answer.messages());
        MessageStorage::instance().save();
        mainUi_->refresh();
        checkEmptyList();
    };
    callServer<contract::user_data::MessageGet>(this, "SYNC_MESSAGE", keep,
                                                {.cancelled = [this] { isFetching_ = false; }});
}

void Scene::invokeFriendEstablish(const Message& message, bool agree) {
    const auto show = [this, message, agree](const auto&) { showHandled(message, agree ? ACCEPTED : REJECTED); };
    callServer<contract::friendship::Establish>(this, "ESTABLING_FRIENDSHIP", show, {}, message, agree);
}

void Scene::invokePackageOpen(const Message& message) {
    const auto show = [this, message](const contract::user_data::PackageOpen& answer) {
        showHandled(message, ACCEPTED);
        panel::item_received::showRewards(this, answer.result().items());
    };
    callServer<contract::user_data::PackageOpen>(this, "OPENING_PACKAGE", show, {}, message);
}

/// Marks a message as handled. Looks up the message by its ID, because the mailbox may have changed since the request
/// was sent.
void Scene::showHandled(const Message& answered, HandleMethod method) {
    auto& storage = MessageStorage::instance();
    if (Message* const message = storage.messageForId(answered.message_id(), answered.category())) {
        message->set_handled(true);
        message->set_handle_method(method);
    }
    storage.save();
    mainUi_->refreshWithMessage(answered.message_id());
}

// --- Replays

void Scene::playbackReplay(const Message& message) {
    const std::string& url = message.fight_replay_url();
    if (url.empty()) return void(showNotification(localizedString("REPLAY_UNAVAILABLE")));
    const auto& kept = ReplayStorage::instance();
    const auto replay = kept.isReplayCachedForUrl(url) ? kept.replayForUrl(url) : nullptr;
    if (!replay) return invokeDownloadReplay(url, message.fight_replay_player_id());
    showBattle(replay, message.fight_replay_player_id());
}

void Scene::invokeDownloadReplay(const std::string& url, std::uint32_t viewerPlayerId) {
    using Download = net::remote_api::DownloadableContract<Replay>;
    const auto show = [this, url, viewerPlayerId](const Download& answer) {
        const auto replay = std::make_shared<Replay>(answer.result());
        ReplayStorage::instance().cacheReplayWithUrl(replay, url);
        showBattle(replay, viewerPlayerId);
    };
    callServer<Download>(this, "DOWNLOAD_REPLAY", show, {}, url);
}

void Scene::showBattle(const std::shared_ptr<Replay>& replay, std::uint32_t viewerPlayerId) {
    const auto battle = user_data::ReplayData::replayDataForPlayback(replay, viewerPlayerId);
    battle->skippable = true;
    gotoBattleScene(battle);
}

void Scene::gotoBattleScene(const std::shared_ptr<user_data::ReplayData>& battle) { routes::toBattle(ident_, battle); }

}  // namespace qorv::scene::message

void qorv::routes::toMailbox() { scene::loading::goTo<scene::message::Scene>(); }
