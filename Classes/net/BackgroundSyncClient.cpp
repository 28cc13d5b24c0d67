#include "net/BackgroundSyncClient.h"

#include <algorithm>
#include <limits>

#include "Contract/Game/UserData/DataSyncInput.pb.h"
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "Entity/Game/UserData/DataSyncData.pb.h"
#include "asset_mgr/MiscConfig.h"
#include "engine/Scheduler.h"
#include "global_data/AccountManager.h"
#include "global_data/AnnouncementStorage.h"
#include "global_data/MessageStorage.h"
#include "mission/MissionFlow.h"
#include "net/Client.h"
#include "net/builder/DataSyncInputDataBuilder.h"
#include "net/contract/Player.h"
#include "net/http/Connection.h"
#include "third_party_platform/PlatformSdk.h"
#include "user_data/ItemData.h"
#include "user_data/OnlineRewardData.h"
#include "user_data/PlayerData.h"
#include "utility/Logger.h"
#include "utility/Session.h"

namespace qorv::net {

using global_data::AccountManager;
using pb::entity::game::config::DataSyncConfig;
using pb::entity::game::user_data::DataSyncInputData;
using remote_api::contract::game::user_data::DataSync;
using user_data::PlayerData;

namespace {

constexpr std::uint32_t kMinIntervalSeconds = 5;
constexpr float kImmediateSyncDelay = 0.01f;  // seconds
constexpr int kMaxConsecutiveFailures = 15;

struct SyncInterval {
    DataSyncInputData::SyncType type;
    std::uint32_t (DataSyncConfig::*seconds)() const;
};
constexpr SyncInterval kSyncIntervals[] = {
    {DataSyncInputData::PLAYERINFO, &DataSyncConfig::player_info_interval},
    {DataSyncInputData::DIAMOND, &DataSyncConfig::diamond_info_interval},
    {DataSyncInputData::MESSAGE, &DataSyncConfig::message_info_interval},
    {DataSyncInputData::ONLINE_REWARD, &DataSyncConfig::online_reward_info_interval},
    {DataSyncInputData::ITEM_USE_LIMITATION, &DataSyncConfig::item_use_limitation_info_interval},
    {DataSyncInputData::NEWS, &DataSyncConfig::news_list_interval},
    {DataSyncInputData::ORDER_INFO, &DataSyncConfig::order_info_interval},
};

}  // namespace

BackgroundSyncClient* BackgroundSyncClient::instance() {
    static auto* const client = new BackgroundSyncClient;
    return client;
}

BackgroundSyncClient::BackgroundSyncClient() : connection_(new http::Connection) {
    TRACE_CONSTRUCTION();
    if (!connection_->init()) LOG_INFO("httpConnection_->init() failed!");  // not fatal: each request retries `init()`
}

// --- Delegates

void BackgroundSyncClient::addDelegateForBitmask(Delegate* delegate, std::uint32_t bitmask) {
    const auto existingEntry = std::find_if(delegateEntries_.begin(), delegateEntries_.end(),
                                            [&](const DelegateEntry& entry) { return entry.delegate == delegate; });
    if (existingEntry != delegateEntries_.end()) {
        LOG_INFO("delegate already added!");
        existingEntry->bitmask = bitmask;
    } else {
        delegateEntries_.push_back({delegate, bitmask});
    }
    const bool hasNeededDataChanged = updateNeededData();
    updateInterval();
    if (isRequestRunning_) {
        if (hasNeededDataChanged) isNextSyncImmediate_ = true;  // the running sync doesn't include the new data types
        return;
    }
    unscheduleSync();
    sendRequest();
}

void BackgroundSyncClient::removeDelegate(Delegate* delegate) {
    const auto removedCount =
        std::erase_if(delegateEntries_, [&](const DelegateEntry& entry) { return entry.delegate == delegate; });
    if (removedCount == 0) {
        LOG_INFO("Can't find delegate!");
        return;
    }
    updateNeededData();
    updateInterval();
    if (!needsSync()) unscheduleSync();
}

void BackgroundSyncClient::restart() {
    consecutiveFailures_ = 0;  // lets the client sync again if it has stopped after too many failures
    if (isRequestRunning_) return;
    unscheduleSync();
    sendRequest();
}

void BackgroundSyncClient::resume() {
    consecutiveFailures_ = 0;  // lets the client sync again if it has stopped after too many failures
    if (!isRequestRunning_ && needsSync()) scheduleSync();
}

/// Combines the bitmasks of all delegates into `neededData_`. Returns whether it has changed.
bool BackgroundSyncClient::updateNeededData() {
    const std::uint32_t oldNeededData = neededData_;
    neededData_ = 0;
    for (const DelegateEntry& entry : delegateEntries_) neededData_ |= entry.bitmask;
    return neededData_ != oldNeededData;
}

void BackgroundSyncClient::updateInterval() {
    if (!needsSync()) return;
    const DataSyncConfig& config = asset_mgr::MiscConfig::instance()->message().data_sync_config();
    interval_ = std::numeric_limits<std::uint32_t>::max();
    for (const SyncInterval& interval : kSyncIntervals)
        if (neededData_ & interval.type) interval_ = std::min(interval_, (config.*interval.seconds)());
    if (interval_ >= kMinIntervalSeconds) return;
    LOG_INFO("Interval (%u) too small!", interval_);
    interval_ = kMinIntervalSeconds;
}

// --- Requests

void BackgroundSyncClient::sendRequest() {
    if (isRequestRunning_) {
        LOG_INFO("request already running?");
        return;
    }
    if (!needsSync()) {
        LOG_INFO("empty bitmask?");
        return;
    }
    if (!dataSync_)
        dataSync_ =
            std::make_shared<DataSync>([this](const remote_api::Contract& contract) { handleDataSync(contract); });
    if (AccountManager::instance().getui_hasNewClientId()) neededData_ |= DataSyncInputData::PUSH_ID;

    // Save the current session, server ID and response count, so that a stale response can be detected.
    requestedData_ = neededData_;
    if (isDiamondCountOutdated_) requestedData_ |= DataSyncInputData::DIAMOND;
    requestSession_ = utility::Session::number();
    responseCountBeforeRequest_ = Client::instance()->responseCount();
    requestServerId_ = AccountManager::instance().serverId_;
    dataSync_->setBitmask(requestedData_);
    const http::RequestPtr request = dataSync_->createRequest();
    request->responseCallback = [this](const http::ResponsePtr& response) { handleResponse(response); };
    connection_->addRequest(request);
    isRequestRunning_ = true;
}

void BackgroundSyncClient::scheduleSync() {
    auto& scheduler = engine::Scheduler::instance();
    if (scheduler.isScheduled(this, &BackgroundSyncClient::onScheduledSync)) return;
    const float delay = isNextSyncImmediate_ ? kImmediateSyncDelay : float(interval_);
    scheduler.scheduleOnce(this, &BackgroundSyncClient::onScheduledSync, delay);
    isNextSyncImmediate_ = false;
}

void BackgroundSyncClient::onScheduledSync(float) { sendRequest(); }

void BackgroundSyncClient::unscheduleSync() {
    engine::Scheduler::instance().unschedule(this, &BackgroundSyncClient::onScheduledSync);
}

void BackgroundSyncClient::handleResponse(const http::ResponsePtr& response) {
    dataSync_->handleResponse(response);
    dataSync_->dispatch();
    isRequestRunning_ = false;
    if (needsSync() && consecutiveFailures_ < kMaxConsecutiveFailures) scheduleSync();
}

// --- Responses

bool BackgroundSyncClient::isRequestForCurrentPlayer() const {
    return requestSession_ == utility::Session::number() && requestServerId_ == AccountManager::instance().serverId_;
}

void BackgroundSyncClient::handleDataSync(const remote_api::Contract& contract) {
    if (contract.error().kind() != remote_api::Error::kNoError) return handleFailedSync(contract);
    consecutiveFailures_ = 0;
    if (isRequestForCurrentPlayer()) return handleSuccessfulSync(static_cast<const DataSync&>(contract));
    // The response is for the previous player, so sync again for the current one, if a delegate still needs data.
    isNextSyncImmediate_ = needsSync();
}

void BackgroundSyncClient::handleFailedSync(const remote_api::Contract& contract) {
    LOG_INFO("%s:%s", contract.error().title().c_str(), contract.error().message().c_str());
    ++consecutiveFailures_;
    // Process the events even if the sync was rejected: they can report that the login has expired.
    if (isRequestForCurrentPlayer())
        mission::MissionFlow::instance().putMissionsWithEventList(contract.events(), false);
}

void BackgroundSyncClient::handleSuccessfulSync(const DataSync& dataSync) {
    const DataSyncInputData& requestData = dataSync.input<pb::contract::game::user_data::DataSyncInput>().data();
    remote_api::builder::entity::game::user_data::DataSyncInputDataBuilder::confirm(requestData);
    mission::MissionFlow::instance().putMissionsWithEventList(dataSync.events(), false);
    applySyncData(dataSync.result());
    if (isInRequest(DataSyncInputData::PUSH_ID) && dataSync.result().push_id_confirmed())
        confirmPushId(requestData.push_id());
    notifyDelegates(dataSync.result());
    LOG_INFO("Data synchroized!");
}

void BackgroundSyncClient::applySyncData(const SyncData& data) {
    // If another call received a response while this sync was running, the player values in `data` may be stale. Ignore
    // them and sync again immediately. That sync always includes the diamond balance, because the events of this sync
    // may have overwritten it with an old value.
    isDiamondCountOutdated_ = responseCountBeforeRequest_ != Client::instance()->responseCount();
    if (isDiamondCountOutdated_)
        isNextSyncImmediate_ = true;
    else
        applyPlayerValues(data);
    if (isInRequest(DataSyncInputData::NEWS)) applyAnnouncements(data);
    if (isInRequest(DataSyncInputData::ORDER_INFO)) applyOrders(data);
}

void BackgroundSyncClient::applyPlayerValues(const SyncData& data) {
    PlayerData& player = PlayerData::instance();
    if (isInRequest(DataSyncInputData::PLAYERINFO) && data.has_player_info()) player.updateWithInfo(data.player_info());
    if (isInRequest(DataSyncInputData::MESSAGE) && data.has_message_info()) {
        const auto& counts = data.message_info();
        global_data::MessageStorage::instance().newMessageCount_ =
            counts.message_count_system() + counts.message_count_reward() + counts.message_count_friend();
    }
    if (isInRequest(DataSyncInputData::DIAMOND) && data.has_diamond_info())
        player.setItemQuantityForClassId(kDiamond, data.diamond_info().current_diamond());
    if (isInRequest(DataSyncInputData::ONLINE_REWARD) && data.has_online_reward_info()) {
        const auto& reward = data.online_reward_info();
        user_data::OnlineRewardData::instance().setRemainingSecond(
            float(reward.remaining_second()), float(reward.total_second()), reward.reward_left_times());
    }
}

void BackgroundSyncClient::applyAnnouncements(const SyncData& data) {
    auto& announcements = global_data::AnnouncementStorage::instance();
    announcements.putTemplates(data.news_template_list());
    for (const auto& announcement : data.news_list()) announcements.putAnnouncement(announcement);
}

void BackgroundSyncClient::applyOrders(const SyncData& data) {
    auto& platform = *third_party_platform::sharedPlatformSdk();
    for (const auto& order : data.order_info()) {
        LOG_INFO("Order: %s stat:%d", order.order_id().c_str(), order.order_stat());
        if (order.order_stat() == pb::entity::game::user_data::SUCCESS)
            platform.orderFinished(order.order_id(), true);
        else if (order.order_stat() == pb::entity::game::user_data::INVALID)
            platform.orderFinished(order.order_id(), false);
        else if (order.order_stat() == pb::entity::game::user_data::RECEIPT_CONFIRMED)
            platform.receiptReceived(order.order_id());
    }
}

/// Called when the server has stored the push ID from the last request.
void BackgroundSyncClient::confirmPushId(const std::string& sentPushId) {
    AccountManager& account = AccountManager::instance();
    // If the push ID has changed since the request was sent, the new one still has to be sent.
    if (sentPushId != account.getui_getClientId()) return;
    account.getui_setUploaded();
    neededData_ &= ~std::uint32_t(DataSyncInputData::PUSH_ID);
}

void BackgroundSyncClient::notifyDelegates(const SyncData& data) {
    // Iterate over a copy: a delegate may add or remove delegates, or close the scene that owns them.
    const std::vector<DelegateEntry> entriesBeforeNotification = delegateEntries_;
    for (const auto& [delegate, bitmask] : entriesBeforeNotification) {
        const bool wasRemoved = std::none_of(delegateEntries_.begin(), delegateEntries_.end(),
                                             [&](const DelegateEntry& entry) { return entry.delegate == delegate; });
        if (wasRemoved) continue;
        // Keep the delegate alive until its function returns.
        const engine::Ref<engine::Object> delegateOwner(dynamic_cast<engine::Object*>(delegate));
        delegate->onDataSynchronized(data);
    }
}

}  // namespace qorv::net
