// Interface to the channel SDK (the app store's login and payment library).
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

    // Unless noted otherwise, each function calls its callback once, immediately or later. Only one request can be
    // pending: a new request replaces the callback of the previous one, which is then never called.
    virtual void login(Callback callback) = 0;
    /// `callback` is never called: after a logout, the game opens the login screen and then the title scene.
    virtual void logout(Callback callback) = 0;
    virtual void registerNewAccount(Callback callback) = 0;
    /// Starts an account switch. Returns false if the app store's SDK doesn't support it. `callback` is never called;
    /// the title scene receives the result instead.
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

    // Results of orders. `takeFinishedOrderId` pops the ID of one of the current player's successful orders. It returns
    // false if there is none.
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
