#include "channel/Channel.h"

#include "channel/Script.h"
#include "engine/Clock.h"
#include "engine/Java.h"
#include "engine/Scheduler.h"

namespace channel {
namespace {

/// Queue for the SDK's simulated responses. Each response is delivered in the frame after the call.
class Answers : public engine::Object {
public:
    void add(std::function<void()> answer) {
        due_.push_back(std::move(answer));
        engine::Scheduler::instance().scheduleOnce(this, &Answers::give, 0);
    }
    void forget() { due_.clear(); }

private:
    void give(float) {
        for (const auto& answer : std::exchange(due_, {})) answer();
    }
    std::vector<std::function<void()>> due_;
};

Answers& answers() {
    static auto* const all = new Answers;
    return *all;
}

void note(const std::string& call) { script().calls.push_back(call); }

void answerLater(const std::string& call, void (*tell)(int code, const std::string& message)) {
    const auto answer = script().answers.find(call);
    if (answer != script().answers.end())
        answers().add([tell, given = answer->second] { tell(given.code, given.message); });
}

/// Notifies the game's servers of a payment, as a real channel's server does. The Java application sends the request.
void tellServers(const std::string& state) {
    if (script().order.empty()) return;
    engine::callJava("host/ChannelServer", "tellPayment", "(Ljava/lang/String;)V",
                     {"order_id: \"" + script().order + "\" state: " + state});
}

/// Returns a payment's product, server and player as text. Omits those that the game hasn't specified.
std::string purposeOf(const std::map<std::string, std::string>& product) {
    std::string purpose;
    for (const auto& [name, field] :
         {std::pair("Product_Id", "pay_id"), {"Server_Id", "server_id"}, {"Role_Id", "player_id"}})
        if (const auto entry = product.find(name); entry != product.end())
            purpose += std::string(" ") + field + ": " + entry->second;
    return purpose;
}

}  // namespace

Script& script() {
    static auto* const current = new Script;
    return *current;
}

void tellAction(int code, const std::string& message) {
    auto* const plugin = anysdk::framework::AgentManager::getInstance()->userPlugin();
    if (plugin && plugin->actionListener()) plugin->actionListener()->onActionResult(plugin, code, message);
}

void tellPayment(int code, const std::string& message) {
    if (code == 0 || code == 7) tellServers("PAID");
    if (code >= 1 && code <= 4) tellServers("GIVEN_UP");
    auto& plugins = anysdk::framework::AgentManager::getInstance()->iapPlugins();
    if (plugins.empty() || !plugins.begin()->second.resultListener()) return;
    const auto info = script().product;  // a copy: the listener may start another payment
    plugins.begin()->second.resultListener()->onPayResult(code, message, info);
}

}  // namespace channel

namespace anysdk::framework {

using channel::script;

void UserPlugin::login() {
    channel::note("login");
    channel::answerLater("login", &channel::tellAction);
}

std::string UserPlugin::getUserID() const { return script().userId; }

bool UserPlugin::isFunctionSupported(const std::string& name) const {
    return script().supportedFunctions.contains(name);
}

void UserPlugin::callFuncWithParam(const std::string& name, std::optional<int> parameter) {
    if (!isFunctionSupported(name)) return;
    channel::note(parameter ? name + ' ' + std::to_string(*parameter) : name);
    channel::answerLater(name, &channel::tellAction);
}

std::string IapPlugin::getOrderId() const { return script().newestOrder; }

void IapPlugin::payForProduct(const Texts& product) {
    static unsigned orders = 0;
    channel::note("pay");
    script().product = product;
    // The random part keeps order numbers unique if two instances of the game start a payment in the same second.
    script().order = std::to_string(engine::wallTime()) + '-' + std::to_string(++orders) + '-' +
                     std::to_string(engine::randomNumber());
    if (script().numbersAtOnce) script().newestOrder = script().order;
    channel::tellServers("OPEN" + channel::purposeOf(product));
    channel::answerLater("pay", &channel::tellPayment);
}

AgentManager* AgentManager::getInstance() {
    static auto* const manager = new AgentManager;
    return manager;
}

void AgentManager::init(const std::string& appKey, const std::string& appSecret, const std::string& privateKey,
                        const std::string& loginServer) {
    script().settings = {appKey, appSecret, privateKey, loginServer};
}

void AgentManager::loadAllPlugins() {
    if (script().hasUserPlugin) user_.emplace();
    for (const std::string& name : script().iapPlugins) iap_.try_emplace(name);
}

void AgentManager::unloadAllPlugins() {
    channel::answers().forget();
    user_.reset();
    iap_.clear();
}

std::string AgentManager::getChannelId() const { return script().channelId; }

}  // namespace anysdk::framework
