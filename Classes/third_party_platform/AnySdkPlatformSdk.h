// Implementation of `PlatformSdk` that uses the plug-ins of the channel SDK (the app store's login and payment
// library).
#pragma once
#include <set>
#include <vector>

#include "channel/Channel.h"
#include "global_data/PerLoginFile.h"
#include "third_party_platform/PlatformSdk.h"

namespace third_party_platform {

class AnySdkPlatformSdk : public PlatformSdk {
public:
    /// A payment that this client started, or that a plug-in reported as finished.
    struct Payment {
        std::string orderId;
        std::string productId = {};
        float price = 0;
        qorv::global_data::Login payer = {};  // may be unknown in a reported payment; check `isValid()`
        bool operator==(const Payment&) const = default;
    };

    const char* name() const override { return "anysdk"; }
    void login(Callback callback) override;
    void logout(Callback callback) override;
    void registerNewAccount(Callback callback) override;
    bool switchAccount(Callback callback) override;
    void improve(Callback callback) override;
    using PlatformSdk::pay;
    void pay(const PayInfo& info, Callback callback) override;
    std::string platformChannelId() const override;
    int lastErrorCode() const override { return lastErrorCode_; }
    std::string lastErrorMessage() const override { return lastErrorMessage_; }
    bool getSpec(const std::string& key) const override;
    void exit() override;
    void shutdown() override;

    // Called with the results that the plug-ins report.
    void handleLogin(bool ok, int code, const std::string& message);
    void handleLogout(bool ok);
    void handleSwitchAccount(bool ok);
    /// `reportedPayment.orderId` is the newest order ID from the channel SDK. The payment itself can belong to an older
    /// order.
    void handlePayment(bool ok, const Payment& reportedPayment);

private:
    /// Type of the pending request. Prevents a late result of another type from being passed to `callback_`.
    enum class RequestType { kLogin, kPayment, kOther };
    void setPendingRequest(RequestType requestType, Callback callback);
    void assignOrderId(const std::string& orderId, const Payment* reportedPayment = nullptr);
    void addOrderCandidate(const std::string& orderId, const std::string& productId,
                           const qorv::global_data::Login& payer);
    static bool mayBeSamePayment(const Payment& reportedPayment, const Payment& payment);
    void addPaidOrders(const Payment& reportedPayment);
    void addPaidOrder(const Payment& payment, float price);
    void enterMainMenuScene();
    void scheduledEnterMainMenuScene(float);

    RequestType pendingRequest_ = RequestType::kOther;
    Payment newestPayment_;
    std::vector<Payment> paymentsWithoutOrderId_;  // payments since the launch whose order ID isn't certain yet
    // Each order ID, combined with every payment that it may belong to. The match can be uncertain, because some
    // channel SDKs only assign the ID after the payment has started. Entries are never deleted, because the result of a
    // payment may arrive late or more than once.
    std::vector<Payment> orderCandidates_;
    std::set<std::string> ordersInAnalytics_;  // IDs of the orders that were reported to analytics
    bool loginInProgress_ = false;
    int lastErrorCode_ = 0;
    std::string lastErrorMessage_;
};

/// Loads the plug-ins of the channel SDK (the app store's login and payment library), calls their functions and
/// receives their results. The functions of this class have no effect until the plug-ins are loaded.
class PluginChannel final : public anysdk::framework::PayResultListener, public anysdk::framework::ActionListener {
public:
    using UserPlugin = anysdk::framework::UserPlugin;
    using Texts = anysdk::framework::Texts;

    static PluginChannel* getInstance();
    /// Unloads the plug-ins and deletes the instance.
    static void purge();

    void loadPlugins();
    void unloadPlugins();

    /// Returns false if no plug-in is available for the request.
    bool login();
    bool pay(const Texts& product);
    /// Returns the newest payment's order ID, or an empty string if the channel SDK hasn't assigned one.
    std::string newestOrderId() const;
    bool logout() { return callFunction("logout"); }
    bool accountSwitch();
    void pause() { callFunction("pause"); }
    void exit() { callFunction("exit"); }
    bool hasExitPage() const { return isFunctionSupported("exit"); }
    bool isFunctionSupported(const std::string& name) const;
    void getAnnouncementInfo();
    void showToolBar(int position) { callFunction("showToolBar", position); }
    std::string getChannelId() const;
    void refreshUserInfo(const UserPlugin* plugin);

    void onActionResult(UserPlugin* plugin, int code, const std::string& message) override;
    void onPayResult(int code, const std::string& message, const Texts& info) override;

private:
    PluginChannel() = default;
    ~PluginChannel() { unloadPlugins(); }
    UserPlugin* userPlugin() const;
    bool callFunction(const char* name, std::optional<int> parameter = std::nullopt);

    static PluginChannel* instance_;
    bool loaded_ = false;
};

}  // namespace third_party_platform
