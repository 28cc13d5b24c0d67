#include "channel/Channel.h"

#include "channel/Simulation.h"
#include "engine/Clock.h"
#include "engine/Java.h"
#include "engine/Scheduler.h"

namespace channel {
namespace {

/// Queue for the SDK's simulated responses. Each response is delivered in the frame after the call.
class ResponseQueue : public engine::Object {
public:
    void add(std::function<void()> deliverResponse) {
        pendingResponses_.push_back(std::move(deliverResponse));
        engine::Scheduler::instance().scheduleOnce(this, &ResponseQueue::deliverResponses, /*delay=*/0);
    }
    void clear() { pendingResponses_.clear(); }

private:
    void deliverResponses(float) {
        // Empty the queue first, because the client may call the SDK again while it handles a response.
        const auto responses = std::exchange(pendingResponses_, {});
        for (const auto& deliverResponse : responses) deliverResponse();
    }
    std::vector<std::function<void()>> pendingResponses_;
};

ResponseQueue& responseQueue() {
    static auto* const instance = new ResponseQueue;
    return *instance;
}

void recordCall(const std::string& call) { simulation().calls.push_back(call); }

/// Passes the simulated response for `functionName` to `reportResult` in the next frame. Does nothing if `simulation()`
/// has no response for this function.
void respondLater(const std::string& functionName, void (*reportResult)(int code, const std::string& message)) {
    const auto it = simulation().responses.find(functionName);
    if (it == simulation().responses.end()) return;
    const Response response = it->second;
    responseQueue().add([reportResult, response] { reportResult(response.code, response.message); });
}

/// Notifies the game servers of a payment, as a real app store's payment server does. The Java application sends the
/// request.
void notifyServers(const std::string& state) {
    if (simulation().order.empty()) return;  // no payment has been started
    engine::callJava("host/ChannelServer", "reportPayment", "(Ljava/lang/String;)V",
                     {"order_id: \"" + simulation().order + "\" state: " + state});
}

/// Formats the payment's product, server and player as message fields for `notifyServers`. Omits missing parameters.
std::string describePurchase(const std::map<std::string, std::string>& purchaseParameters) {
    constexpr std::pair<const char*, const char*> kMessageFields[] = {
        {"Product_Id", "pay_id"}, {"Server_Id", "server_id"}, {"Role_Id", "player_id"}};
    std::string description;
    for (const auto& [parameterName, fieldName] : kMessageFields) {
        const auto parameter = purchaseParameters.find(parameterName);
        if (parameter != purchaseParameters.end())
            description += std::string(" ") + fieldName + ": " + parameter->second;
    }
    return description;
}

}  // namespace

Simulation& simulation() {
    static auto* const instance = new Simulation;
    return *instance;
}

void reportActionResult(int code, const std::string& message) {
    auto* const plugin = anysdk::framework::AgentManager::getInstance()->userPlugin();
    if (plugin && plugin->actionListener()) plugin->actionListener()->onActionResult(plugin, code, message);
}

void reportPaymentResult(int code, const std::string& message) {
    // Result codes: 0 and 7 mean success, 1 to 4 mean failure. After any other code, the payment is still pending.
    const bool isPaid = code == 0 || code == 7;
    const bool hasFailed = code >= 1 && code <= 4;
    if (isPaid) notifyServers("PAID");
    if (hasFailed) notifyServers("GIVEN_UP");
    auto& plugins = anysdk::framework::AgentManager::getInstance()->iapPlugins();
    if (plugins.empty()) return;
    auto* const listener = plugins.begin()->second.resultListener();  // the game only uses the first plug-in
    const auto info = simulation().product;                           // a copy: another payment would overwrite it
    if (listener) listener->onPayResult(code, message, info);
}

}  // namespace channel

namespace anysdk::framework {

using channel::simulation;

void UserPlugin::login() {
    channel::recordCall("login");
    channel::respondLater("login", &channel::reportActionResult);
}

std::string UserPlugin::getUserID() const { return simulation().userId; }

bool UserPlugin::isFunctionSupported(const std::string& name) const {
    return simulation().supportedFunctions.contains(name);
}

void UserPlugin::callFuncWithParam(const std::string& name, std::optional<int> parameter) {
    if (!isFunctionSupported(name)) return;
    channel::recordCall(parameter ? name + ' ' + std::to_string(*parameter) : name);
    channel::respondLater(name, &channel::reportActionResult);
}

std::string IapPlugin::getOrderId() const { return simulation().latestOrder; }

void IapPlugin::payForProduct(const Texts& product) {
    static unsigned orderCount = 0;
    channel::recordCall("pay");
    simulation().product = product;
    // The random part keeps order numbers unique if two instances of the game start a payment in the same second.
    simulation().order = std::to_string(engine::wallTime()) + '-' + std::to_string(++orderCount) + '-' +
                         std::to_string(engine::randomNumber());
    // Some app stores assign the order number later. A test simulates this by setting `latestOrder` itself.
    if (simulation().assignsOrderImmediately) simulation().latestOrder = simulation().order;
    channel::notifyServers("OPEN" + channel::describePurchase(product));
    channel::respondLater("pay", &channel::reportPaymentResult);
}

AgentManager* AgentManager::getInstance() {
    static auto* const manager = new AgentManager;
    return manager;
}

void AgentManager::init(const std::string& appKey, const std::string& appSecret, const std::string& privateKey,
                        const std::string& loginServer) {
    simulation().settings = {appKey, appSecret, privateKey, loginServer};
}

void AgentManager::loadAllPlugins() {
    if (simulation().hasUserPlugin) user_.emplace();
    for (const std::string& name : simulation().iapPlugins) iap_.try_emplace(name);
}

void AgentManager::unloadAllPlugins() {
    channel::responseQueue().clear();
    user_.reset();
    iap_.clear();
}

std::string AgentManager::getChannelId() const { return simulation().channelId; }

}  // namespace anysdk::framework
