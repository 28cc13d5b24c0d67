#include "third_party_platform/PlatformSdk.h"

#include <algorithm>

#include "JavaBridge.h"
#include "TalkingDataSdk.h"
#include "engine/Director.h"
#include "global_data/AccountManager.h"
#include "global_data/PlayerStorage.h"
#include "third_party_platform/AnySdkPlatformSdk.h"
#include "user_data/PlayerData.h"
#include "utility/Logger.h"

namespace third_party_platform {

using qorv::global_data::AccountManager;
using qorv::global_data::Login;
using qorv::global_data::PlayerStorage;

namespace {
bool isFromCurrentPlayer(const std::pair<Login, std::string>& order) { return order.first == Login::current(); }
}  // namespace

PlatformSdk::PlatformSdk() : channelId_(qorv::native::channelId()) {}

void PlatformSdk::pay(std::uint32_t productId, const std::string& iapProductId, int price,
                      const std::string& productName, const std::string& productDescription, Callback callback) {
    const auto& account = AccountManager::instance();
    const auto& player = qorv::user_data::PlayerData::instance().status();
    pay({.productId = productId,
         .iapProductId = iapProductId,
         .price = price,
         .productName = productName,
         .productDescription = productDescription,
         .distributionChannelId = channelId(),
         .serverId = account.serverId_,
         .roleId = player.player_id(),
         .roleLevel = player.level(),
         .roleName = player.name(),
         .userId = account.userId_},
        std::move(callback));
}

bool PlatformSdk::getSpec(const std::string&) const { return false; }

void PlatformSdk::exit() { engine::Director::instance().end(); }

bool PlatformSdk::hasFinishedOrder() const {
    return std::any_of(finishedOrderIds_.begin(), finishedOrderIds_.end(), isFromCurrentPlayer);
}

bool PlatformSdk::takeFinishedOrderId(std::string& out) {
    const auto finishedOrder = std::find_if(finishedOrderIds_.begin(), finishedOrderIds_.end(), isFromCurrentPlayer);
    if (finishedOrder == finishedOrderIds_.end()) return false;
    out = std::move(finishedOrder->second);
    finishedOrderIds_.erase(finishedOrder);
    return true;
}

void PlatformSdk::orderFinished(const std::string& orderId, bool success) {
    const bool isNewlyFinished = PlayerStorage::instance().orderFinished(orderId, success);
    if (isNewlyFinished) {
        finishedOrderIds_.emplace_back(Login::current(), orderId);
        qorv::TalkingDataSdk::instance().chargeFinished(orderId.c_str());
    }
    LOG_INFO("order id:%s finished! successed:%d", orderId.c_str(), success);
}

void PlatformSdk::receiptReceived(const std::string& orderId) {
    PlayerStorage::instance().receiptReceived(orderId);
    LOG_INFO("order id:%s receipt received!", orderId.c_str());
}

void PlatformSdk::getuiClientIdReceived(const std::string& id) { AccountManager::instance().getui_setClientId(id); }

void PlatformSdk::finishRequest(bool ok) {
    if (const Callback callback = std::exchange(callback_, nullptr)) callback(ok);
}

PlatformSdk* sharedPlatformSdk() {
    static PlatformSdk* const sharedSdk = new AnySdkPlatformSdk;
    return sharedSdk;
}

}  // namespace third_party_platform
