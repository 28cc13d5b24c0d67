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

constexpr std::uint32_t kShortestInterval = 5;
constexpr float kSoon = 0.01f;
constexpr int kMaxFailures = 15;

struct Interval {
    DataSyncInputData::SyncType type;
    std::uint32_t (DataSyncConfig::*seconds)() const;
};
constexpr Interval kIntervals[] = {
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
    const auto known = std::find_if(listeners_.begin(), listeners_.end(),
                                    [&](const Listener& listener) { return listener.delegate == delegate; });
    if (known != listeners_.end()) {
        LOG_INFO("delegate already added!");
        known->bitmask = bitmask;
    } else {
        listeners_.push_back({delegate, bitmask});
    }
    const bool hasChanged = updateBitmask();
    updateInterval();
    if (isRunning_) {
        isNextSoon_ |= hasChanged;
        return;
    }
    unscheduleSync();
    sendRequest();
}

void BackgroundSyncClient::removeDelegate(Delegate* delegate) {
    const auto removed =
        std::erase_if(listeners_, [&](const Listener& listener) { return listener.delegate == delegate; });
    if (removed == 0) {
        LOG_INFO("Can't find delegate!");
        return;
    }
    updateBitmask();
    updateInterval();
    if (bitmask_ == 0) unscheduleSync();
}

void BackgroundSyncClient::restart() {
    failures_ = 0;
    if (isRunning_) return;
    unscheduleSync();
    sendRequest();
}

void BackgroundSyncClient::resume() {
    failures_ = 0;
    if (!isRunning_ && bitmask_ != 0) scheduleSync();
}

/// Recalculates the bitmask. Returns whether it changed.
bool BackgroundSyncClient::updateBitmask() {
    const std::uint32_t before = bitmask_;
    bitmask_ = 0;
    for (const Listener& listener : listeners_) bitmask_ |= listener.bitmask;
    return bitmask_ != before;
}

void BackgroundSyncClient::updateInterval() {
    if (bitmask_ == 0) return;
    const DataSyncConfig& config = asset_mgr::MiscConfig::instance()->message().data_sync_config();
    interval_ = std::numeric_limits<std::uint32_t>::max();
    for (const Interval& interval : kIntervals)
        if (bitmask_ & interval.type) interval_ = std::min(interval_, (config.*interval.seconds)());
    if (interval_ >= kShortestInterval) return;
    LOG_INFO("Interval (%u) too small!", interval_);
    interval_ = kShortestInterval;
}

// --- Requests

void BackgroundSyncClient::sendRequest() {
    if (isRunning_) {
        LOG_INFO("request already running?");
        return;
    }
    if (bitmask_ == 0) {
        LOG_INFO("empty bitmask?");
        return;
    }
    if (!dataSync_)
        dataSync_ = std::make_shared<DataSync>([this](const remote_api::Contract& call) { handleDataSync(call); });
    if (AccountManager::instance().getui_hasNewClientId()) bitmask_ |= DataSyncInputData::PUSH_ID;

    sentBitmask_ = bitmask_ | (asksForDiamonds_ ? std::uint32_t(DataSyncInputData::DIAMOND) : 0);
    sentInSession_ = utility::Session::number();
    sentAfterAnswers_ = Client::instance()->answers();
    sentFromServer_ = AccountManager::instance().serverId_;
    dataSync_->setBitmask(sentBitmask_);
    const http::RequestPtr request = dataSync_->createRequest();
    request->responseCallback = [this](const http::ResponsePtr& response) { handleResponse(response); };
    connection_->addRequest(request);
    isRunning_ = true;
}

void BackgroundSyncClient::scheduleSync() {
    auto& scheduler = engine::Scheduler::instance();
    if (scheduler.isScheduled(this, &BackgroundSyncClient::onScheduledSync)) return;
    scheduler.scheduleOnce(this, &BackgroundSyncClient::onScheduledSync, isNextSoon_ ? kSoon : float(interval_));
    isNextSoon_ = false;
}

void BackgroundSyncClient::onScheduledSync(float) { sendRequest(); }

void BackgroundSyncClient::unscheduleSync() {
    engine::Scheduler::instance().unschedule(this, &BackgroundSyncClient::onScheduledSync);
}

void BackgroundSyncClient::handleResponse(const http::ResponsePtr& response) {
    dataSync_->handleResponse(response);
    dataSync_->dispatch();
    isRunning_ = false;
    if (bitmask_ != 0 && failures_ < kMaxFailures) scheduleSync();
}

// --- Responses

bool BackgroundSyncClient::isForCurrentPlayer() const {
    return sentInSession_ == utility::Session::number() && sentFromServer_ == AccountManager::instance().serverId_;
}

void BackgroundSyncClient::handleDataSync(const remote_api::Contract& contract) {
    if (contract.error().kind() != remote_api::Error::kNoError) {
        LOG_INFO("%s:%s", contract.error().title().c_str(), contract.error().message().c_str());
        ++failures_;
        // Process the events even if the sync was rejected: they can report that the login has expired.
        if (isForCurrentPlayer()) mission::MissionFlow::instance().putMissionsWithEventList(contract.events(), false);
        return;
    }
    failures_ = 0;
    if (!isForCurrentPlayer()) {
        isNextSoon_ = bitmask_ != 0;  // the response was for the previous player, so sync again for the current one
        return;
    }
    remote_api::builder::entity::game::user_data::DataSyncInputDataBuilder::confirm(
        dataSync_->input<pb::contract::game::user_data::DataSyncInput>().data());
    mission::MissionFlow::instance().putMissionsWithEventList(dataSync_->events(), false);
    apply(dataSync_->result());
    notify(dataSync_->result());
    LOG_INFO("Data synchroized!");
}

void BackgroundSyncClient::applyFigures(const Answer& data) {
    const auto asked = [this](DataSyncInputData::SyncType type) { return (sentBitmask_ & type) != 0; };
    PlayerData& player = PlayerData::instance();
    if (asked(DataSyncInputData::PLAYERINFO) && data.has_player_info()) player.updateWithInfo(data.player_info());
    if (asked(DataSyncInputData::MESSAGE) && data.has_message_info()) {
        const auto& info = data.message_info();
        global_data::MessageStorage::instance().newMessageCount_ =
            info.message_count_system() + info.message_count_reward() + info.message_count_friend();
    }
    if (asked(DataSyncInputData::DIAMOND) && data.has_diamond_info())
        player.setItemQuantityForClassId(kDiamond, data.diamond_info().current_diamond());
    if (asked(DataSyncInputData::ONLINE_REWARD) && data.has_online_reward_info()) {
        const auto& info = data.online_reward_info();
        user_data::OnlineRewardData::instance().setRemainingSecond(
            float(info.remaining_second()), float(info.total_second()), info.reward_left_times());
    }
}

void BackgroundSyncClient::apply(const Answer& data) {
    const auto asked = [this](DataSyncInputData::SyncType type) { return (sentBitmask_ & type) != 0; };
    // If another call has received a response since this sync was sent, values in this sync's response, such as the
    // number of diamonds, may be outdated. So ignore them and sync again soon. The next sync also requests the number
    // of diamonds, because the events in this response may have set an outdated number.
    asksForDiamonds_ = sentAfterAnswers_ != Client::instance()->answers();
    if (asksForDiamonds_)
        isNextSoon_ = true;
    else
        applyFigures(data);
    if (asked(DataSyncInputData::NEWS)) {
        auto& announcements = global_data::AnnouncementStorage::instance();
        announcements.putTemplates(data.news_template_list());
        for (const auto& entry : data.news_list()) announcements.putAnnouncement(entry);
    }
    if (asked(DataSyncInputData::ORDER_INFO)) {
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
    AccountManager& account = AccountManager::instance();
    const std::string& sentPushId = dataSync_->input<pb::contract::game::user_data::DataSyncInput>().data().push_id();
    // If the push ID has changed since the request was sent, the new one still has to be sent.
    if (asked(DataSyncInputData::PUSH_ID) && data.push_id_confirmed() && sentPushId == account.getui_getClientId()) {
        account.getui_setUploaded();
        bitmask_ &= ~std::uint32_t(DataSyncInputData::PUSH_ID);
    }
}

void BackgroundSyncClient::notify(const Answer& data) {
    // Iterate over a copy: a delegate may add or remove delegates, or close the scene that owns them.
    const std::vector<Listener> all = listeners_;
    for (const Listener& told : all) {
        const bool isStillHere = std::any_of(listeners_.begin(), listeners_.end(),
                                             [&](const Listener& one) { return one.delegate == told.delegate; });
        if (!isStillHere) continue;
        const engine::Ref<engine::Object> alive(dynamic_cast<engine::Object*>(told.delegate));
        told.delegate->onDataSynchronized(data);
    }
}

}  // namespace qorv::net
