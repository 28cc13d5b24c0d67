// The channel SDK: accounts and payments of whoever distributes the game. Its plug-ins answer later, through listeners,
// on the main thread.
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
    /// `info` is the payment as it was asked for.
    virtual void onPayResult(int code, const std::string& message, const Texts& info) = 0;

protected:
    ~PayResultListener() = default;
};

/// The channel's accounts. What a channel offers beyond the login goes by names, and may be missing.
class UserPlugin {
public:
    /// Not owned.
    void setActionListener(ActionListener* listener) { listener_ = listener; }
    ActionListener* actionListener() const { return listener_; }
    void login();
    std::string getUserID() const;
    bool isFunctionSupported(const std::string& name) const;
    void callFuncWithParam(const std::string& name, std::optional<int> parameter = std::nullopt);

private:
    ActionListener* listener_ = nullptr;
};

/// One way to pay.
class IapPlugin {
public:
    /// Not owned.
    void setResultListener(PayResultListener* listener) { listener_ = listener; }
    PayResultListener* resultListener() const { return listener_; }
    void payForProduct(const Texts& product);
    /// Of the newest payment that has a number.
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
    /// Destroys them; calls under way are never answered.
    void unloadAllPlugins();
    std::string getChannelId() const;

    /// Null when the channel has none.
    UserPlugin* userPlugin() { return user_ ? &*user_ : nullptr; }
    std::map<std::string, IapPlugin>& iapPlugins() { return iap_; }

private:
    std::optional<UserPlugin> user_;
    std::map<std::string, IapPlugin> iap_;
};

}  // namespace anysdk::framework
