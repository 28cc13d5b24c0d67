#include "TalkingDataSdk.h"

#include <array>
#include <cstdarg>

#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "Entity/Game/UserData/Item.pb.h"
#include "analytics/Analytics.h"
#include "asset_mgr/ItemInfoManager.h"
#include "asset_mgr/ShopTables.h"
#include "global_data/ChargeOptionStorage.h"
#include "utility/Logger.h"

namespace qorv {
namespace {

using Parameters = std::map<std::string, std::string>;

constexpr const char* kVersionKey = "版本";
constexpr const char* kProgressKey = "进度";

void sendEvent(const char* name, const Parameters& parameters) { TDTalkingDataGA::onEvent(name, &parameters); }

std::string formatVersion(std::uint32_t major, std::uint32_t minor, std::uint32_t build) {
    return std::to_string(major) + "." + std::to_string(minor) + "." + std::to_string(build);
}

/// Adds the key-value pairs from the variadic arguments to `parameters`. Existing keys keep their values.
void addPairs(Parameters& parameters, std::va_list pairs) {
    // A null pointer ends the list.
    while (const char* const key = va_arg(pairs, const char*)) {
        const char* const value = va_arg(pairs, const char*);
        if (!value) {
            LOG_INFO("Null value");
            LOG_FAILED_ASSERTION();
        }
        parameters.emplace(key, value ? value : "");
    }
}

}  // namespace

// --- Account

void TalkingDataSdk::init() {
    setAccount(TDTalkingDataGA::getDeviceId().c_str());
    LOG_INFO("Analytics account set");
}

void TalkingDataSdk::setAccount(const char* id) { account_ = TDAccount::setAccount(id); }

void TalkingDataSdk::setName(const char* name) {
    if (account_) account_->setAccountName(name);
}

void TalkingDataSdk::setLevel(std::uint32_t level) {
    if (account_) account_->setLevel(int(level));
}

void TalkingDataSdk::setGameServer(const char* name) {
    if (account_) account_->setGameServer(name);
}

// --- Campaign stages

void TalkingDataSdk::campaignBegan(const char* id) { TDMission::onBegin(id); }
void TalkingDataSdk::campaignCompleted(const char* id) { TDMission::onCompleted(id); }
void TalkingDataSdk::campaignFailed(const char* id, const char* reason) { TDMission::onFailed(id, reason); }

void TalkingDataSdk::campaignFinished(const char* id, bool success, const char* reason) {
    if (success)
        campaignCompleted(id);
    else
        campaignFailed(id, reason);
}

// --- Items and payments

void TalkingDataSdk::purchaseItemFinished(std::uint32_t itemClassId, std::uint32_t count) {
    const auto* const item = asset_mgr::ShopItemInfoManager::instance()->informationForClassId(itemClassId);
    TDItem::onPurchase(item ? item->item_name().c_str() : "unknown", int(count), item ? item->price() : 0);
}

void TalkingDataSdk::itemUseFinished(std::uint32_t itemClassId, std::uint32_t count) {
    const auto item = asset_mgr::ItemInfoManager::instance()->informationForClassId(itemClassId);
    TDItem::onUse(item ? item->name().c_str() : std::to_string(itemClassId).c_str(), int(count));
}

void TalkingDataSdk::chargeRequested(const char* orderId, const char* payIdText, double price) {
    const auto payId = std::uint32_t(std::strtoul(payIdText, nullptr, 10));
    const auto* const option = global_data::ChargeOptionStorage::instance().itemForPayId(payId);
    const bool isDiamondPurchase = option && option->charge_type() == pb::entity::game::shop_data::NORMAL;
    const double diamonds = isDiamondPurchase ? double(option->diamond()) + option->extra_diamond() : 0;
    TDVirtualCurrency::onChargeRequest(orderId, payIdText, price, "CNY", diamonds, "Kestovia");
}

void TalkingDataSdk::chargeFinished(const char* orderId) { TDVirtualCurrency::onChargeSuccess(orderId); }

void TalkingDataSdk::drawHeroFinished(int type) {
    constexpr std::array kTypeNames = {"未知", "猛将", "王将", "神将", "十连抽", "新手", "免费十连抽"};
    const bool isKnownType = type >= 0 && type < int(kTypeNames.size());
    sendEvent("抽取英雄", {{"类型", kTypeNames[isKnownType ? std::size_t(type) : 0]}});
}

// --- Updates

void TalkingDataSdk::contentUpdateBegan(std::uint32_t version) {
    onEventForName("数据更新(begin)", kVersionKey, version);
}

void TalkingDataSdk::contentUpdateFinished(std::uint32_t version) {
    onEventForName("数据更新(successed)", kVersionKey, version);
}

void TalkingDataSdk::contentUpdateFailed(std::uint32_t version, int progress) {
    sendEvent("数据更新(failed)", {{kVersionKey, std::to_string(version)}, {kProgressKey, std::to_string(progress)}});
}

void TalkingDataSdk::clientUpdateBegan(std::uint32_t major, std::uint32_t minor, std::uint32_t build) {
    sendEvent("客户端更新(begin)", {{kVersionKey, formatVersion(major, minor, build)}});
}

void TalkingDataSdk::clientUpdateFinished(std::uint32_t major, std::uint32_t minor, std::uint32_t build) {
    sendEvent("客户端更新(successed)", {{kVersionKey, formatVersion(major, minor, build)}});
}

void TalkingDataSdk::clientUpdateFailed(std::uint32_t major, std::uint32_t minor, std::uint32_t build, int progress) {
    sendEvent("客户端更新(failed)",
              {{kVersionKey, formatVersion(major, minor, build)}, {kProgressKey, std::to_string(progress)}});
}

// --- Server calls

void TalkingDataSdk::contractInvokeBegan(int level, const char* name, ...) {
    if (level > eventLevel_) return;
    Parameters parameters = {{"接口", name}};
    std::va_list pairs;
    va_start(pairs, name);
    addPairs(parameters, pairs);
    va_end(pairs);
    sendEvent("接口调用(begin)", parameters);
}

void TalkingDataSdk::contractInvokeFinished(int level, const char* name) {
    if (level > eventLevel_) return;
    sendEvent("接口调用(successed)", {{"接口", name}});
}

void TalkingDataSdk::contractInvokeFailed(int level, const char* name, const char* reason, ...) {
    if (level > eventLevel_) return;
    Parameters parameters = {{"接口", name}, {"原因", reason}};
    std::va_list pairs;
    va_start(pairs, reason);
    addPairs(parameters, pairs);
    va_end(pairs);
    sendEvent("接口调用(failed)", parameters);
}

void TalkingDataSdk::onEventForName(const char* name, const char* key, std::uint32_t value) {
    sendEvent(name, {{key, std::to_string(value)}});
}

}  // namespace qorv
