// Fake of the channel SDK (the app store's login and payment library). It records all calls. By default, calls succeed;
// tests can change the responses.
#pragma once
#include <array>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace channel {

struct Response {
    int code = 0;  // result code; the accounts plug-in and the payment plug-ins use different codes
    std::string message;
};

/// State of the fake SDK. Tests read and change it.
struct Simulation {
    // Plug-ins that `AgentManager::loadAllPlugins` creates.
    bool hasUserPlugin = true;
    std::vector<std::string> iapPlugins = {"iap"};

    std::string channelId = "000000";
    std::string userId = "sandbox-player";
    std::set<std::string> supportedFunctions = {"logout", "accountSwitch", "showToolBar"};
    /// Responses by function name, each delivered in the frame after the call. Functions that are not listed here never
    /// respond.
    std::map<std::string, Response> responses = {
        {"login", {2, ""}}, {"logout", {7, ""}}, {"accountSwitch", {15, ""}}, {"exit", {12, ""}}, {"pay", {0, ""}}};

    /// Whether a payment receives its order number immediately. If false, `getOrderId` doesn't return it until a test
    /// sets `latestOrder`.
    bool assignsOrderImmediately = true;
    std::string latestOrder;

    // Recorded calls: the arguments of `AgentManager::init`, and the names of all functions called.
    std::array<std::string, 4> settings;
    std::vector<std::string> calls;  // such as "login", "pay" or "showToolBar 1"
    /// Parameters and order number of the payment that `reportPaymentResult` reports next. These belong to the latest
    /// payment, unless a test sets those of an older one.
    std::map<std::string, std::string> product;
    std::string order;
};

Simulation& simulation();

/// These functions call the client's listener immediately. Tests use them to simulate late or unsolicited results, such
/// as a logout in the channel's own user interface. `reportPaymentResult` first notifies the game servers of the
/// payment.
void reportActionResult(int code, const std::string& message = "");
void reportPaymentResult(int code, const std::string& message = "");

}  // namespace channel
