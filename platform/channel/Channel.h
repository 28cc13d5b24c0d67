// Channel SDK: the app store's login and payment library. Its plug-ins report their results asynchronously, by calling
// listeners on the main thread.
#pragma once
#include <map>
#include <optional>
#include <string>

namespace anysdk::framework {

class UserPlugin;
using Texts = std::map<std::string, std::string>;

class ActionListener {
public:
    virtual void onActionResult(UserPlugin* plugin, int code, const std::string& message) = 0;

protected:
    ~ActionListener() = default;
};

class PayResultListener {
public:
    /// `info` contains the parameters that were passed to `payForProduct`.
    virtual void onPayResult(int code, const std::string& message, const Texts& info) = 0;

protected:
    ~PayResultListener() = default;
};

/// Plug-in for the player's account at the channel (the app store). Every channel supports `login`. Optional functions,
/// such as "logout", are called by name with `callFuncWithParam`.
class UserPlugin {
public:
    /// Doesn't take ownership of the listener.
    void setActionListener(ActionListener* listener) { listener_ = listener; }
    ActionListener* actionListener() const { return listener_; }
    void login();
    std::string getUserID() const;
    bool isFunctionSupported(const std::string& name) const;
    void callFuncWithParam(const std::string& name, std::optional<int> parameter = std::nullopt);

private:
    ActionListener* listener_ = nullptr;
};

/// Plug-in for one of the app store's payment methods.
class IapPlugin {
public:
    /// Doesn't take ownership of the listener.
    void setResultListener(PayResultListener* listener) { listener_ = listener; }
    PayResultListener* resultListener() const { return listener_; }
    void payForProduct(const Texts& product);
    /// Returns the most recently assigned order number. Some app stores assign it only after the payment has started;
    /// until then, returns the previous payment's number.
    std::string getOrderId() const;

private:
    PayResultListener* listener_ = nullptr;
};

class AgentManager {
public:
    static AgentManager* getInstance();

    void init(const std::string& appKey, const std::string& appSecret, const std::string& privateKey,
              const std::string& loginServer);
    void loadAllPlugins();
    /// Destroys the plug-ins. Calls that are still in progress never report a result.
    void unloadAllPlugins();
    std::string getChannelId() const;

    /// Returns null if the app store has no user accounts.
    UserPlugin* userPlugin() { return user_ ? &*user_ : nullptr; }
    std::map<std::string, IapPlugin>& iapPlugins() { return iap_; }

private:
    std::optional<UserPlugin> user_;
    std::map<std::string, IapPlugin> iap_;
};

}  // namespace anysdk::framework
