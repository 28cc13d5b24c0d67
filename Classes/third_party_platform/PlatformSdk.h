// Interface to the SDK of the distribution channel, which provides accounts and payments.
#pragma once
#include <cstdint>
#include <deque>
#include <functional>
#include <string>

#include "engine/Object.h"
#include "global_data/PerLoginFile.h"

namespace third_party_platform {

/// The player's channel SDK account. Empty until the player has logged in through the SDK.
struct ChannelUserInfo {
    std::string channelUserName;  // name to display
    std::string channelUserId;
    std::string channelToken;
};

class PlatformSdk : public engine::Object {
public:
    using ChannelUserInfo = third_party_platform::ChannelUserInfo;
    using Callback = std::function<void(bool ok)>;

    struct PayInfo {
        std::uint32_t productId = 0;  // `pay_id` of the top-up option
        std::string iapProductId;
        int price = 0;
        std::string productName;
        std::string productDescription;
        std::uint32_t distributionChannelId = 0;
        std::uint32_t serverId = 0;
        std::uint32_t roleId = 0;
        std::uint32_t roleLevel = 0;
        std::string roleName;
        std::string userId;
    };

    PlatformSdk();

    virtual const char* name() const = 0;

    // Each function calls its callback once, immediately or later. Only one request can be pending: a new request
    // replaces the callback of the previous one.
    virtual void login(Callback callback) = 0;
    virtual void logout(Callback callback) = 0;
    virtual void registerNewAccount(Callback callback) = 0;
    /// Starts an account switch. Returns false if the channel SDK doesn't support it. The result is passed to the title
    /// scene, not to `callback`.
    virtual bool switchAccount(Callback callback) = 0;
    virtual void improve(Callback callback) = 0;
    virtual void pay(const PayInfo& info, Callback callback) = 0;
    /// Starts a payment for the current player.
    void pay(std::uint32_t productId, const std::string& iapProductId, int price, const std::string& productName,
             const std::string& productDescription, Callback callback);

    virtual const ChannelUserInfo& channelUserInfo() const { return channelUserInfo_; }
    virtual void setChannelUserInfo(const ChannelUserInfo& info) { channelUserInfo_ = info; }
    virtual std::uint32_t channelId() const { return channelId_; }
    virtual std::string platformChannelId() const { return {}; }
    virtual int lastErrorCode() const { return 0; }
    virtual std::string lastErrorMessage() const { return {}; }
    /// Returns whether the channel SDK supports a feature: "improve", "need_create_order" or "exitable".
    virtual bool getSpec(const std::string& key) const;

    virtual void exit();
    virtual void shutdown() = 0;

    // Orders that the server has processed. `takeFinishedOrderId` returns the current player's successful orders, one
    // per call.
    bool hasFinishedOrder() const;
    virtual bool takeFinishedOrderId(std::string& out);
    virtual void orderFinished(const std::string& orderId, bool success);
    void receiptReceived(const std::string& orderId);

    virtual void getuiClientIdReceived(const std::string& id);

protected:
    /// Passes the result to the callback of the pending request. First clears `callback_`, because the callback may
    /// start another request.
    void finishRequest(bool ok);

    std::uint32_t channelId_;
    ChannelUserInfo channelUserInfo_;
    std::deque<std::pair<qorv::global_data::Login, std::string>> finishedOrderIds_;  // each with the player who paid
    Callback callback_;
};

PlatformSdk* sharedPlatformSdk();

}  // namespace third_party_platform
