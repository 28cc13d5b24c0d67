// The channel as the channel SDK gives it: the platform that the game asks, and the listener of the SDK's plug-ins.
#pragma once
#include <set>
#include <vector>

#include "channel/Channel.h"
#include "global_data/LoginFile.h"
#include "third_party_platform/PlatformSdk.h"

namespace third_party_platform {

class AnySdkPlatformSdk : public PlatformSdk {
public:
    /// As it was begun, and as it is answered.
    struct Payment {
        std::string orderId;
        std::string productId = {};
        float price = 0;
        qorv::global_data::Login payer = {};  // counts in an answer only when it is whole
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

    // What the plug-ins have answered.
    void handleLogin(bool ok, int code, const std::string& message);
    void handleLogout(bool ok);
    void handleSwitchAccount(bool ok);
    /// With the channel's newest order, which may be another than the one that is answered.
    void handlePayment(bool ok, const Payment& told);

private:
    /// What the pending answer belongs to: a late one of another kind must not be taken for it.
    enum class Question { kLogin, kPayment, kOther };
    void expect(Question question, Callback callback);
    void noteNewestOrder(const std::string& orderId, const Payment* answered = nullptr);
    static bool canMean(const Payment& told, const Payment& payment);
    void addPaidOrders(const Payment& told);
    void enterMainMenuScene();
    void scheduledEnterMainMenuScene(float);

    Question question_ = Question::kOther;
    Payment newestPayment_;
    std::vector<Payment> unnumbered_;  // that have begun in this run
    std::vector<Payment> numbered_;    // each number with all that it can mean; an answer may come late, or again
    std::set<std::string> reported_;   // to analytics
    bool loginInProgress_ = false;
    int lastErrorCode_ = 0;
    std::string lastErrorMessage_;
};

/// Loads the plug-ins for the host, calls them, and hears their answers. All of it does nothing while they are not
/// loaded.
class PluginChannel final : public anysdk::framework::PayResultListener, public anysdk::framework::ActionListener {
public:
    using UserPlugin = anysdk::framework::UserPlugin;
    using Texts = anysdk::framework::Texts;

    static PluginChannel* getInstance();
    /// Deletes it, and unloads the plug-ins.
    static void purge();

    void loadPlugins();
    void unloadPlugins();

    /// False when there is nobody to ask.
    bool login();
    bool pay(const Texts& product);
    /// Of the newest payment; empty when it has no number, or not yet.
    std::string newestOrder() const;
    bool logout() { return callFunction("logout"); }
    bool accountSwitch();
    void pause() { callFunction("pause"); }
    void exit() { callFunction("exit"); }
    bool hasExitPage() const { return isFunctionSupported("exit"); }
    bool isFunctionSupported(const std::string& name) const;
    void getAnnouncementInfo();
    void showToolBar(int place) { callFunction("showToolBar", place); }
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
