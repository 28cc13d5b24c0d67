// Simulated channel SDK responses, and a record of the calls to the SDK. By default every call succeeds; tests can
// change that.
#pragma once
#include <array>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace channel {

struct Response {
    int code = 0;  // result code of the plug-in that was called
    std::string message;
};

/// State of the simulated SDK, which tests read and change.
struct Simulation {
    // These two settings are read when the plug-ins are loaded.
    bool hasUserPlugin = true;
    std::vector<std::string> iapPlugins = {"iap"};

    std::string channelId = "000000";
    std::string userId = "sandbox-player";
    std::set<std::string> supportedFunctions = {"logout", "accountSwitch", "showToolBar"};
    /// Responses by function name, each delivered in the frame after the call. Functions that are not listed here never
    /// respond.
    std::map<std::string, Response> responses = {
        {"login", {2, ""}}, {"logout", {7, ""}}, {"accountSwitch", {15, ""}}, {"exit", {12, ""}}, {"pay", {0, ""}}};

    /// Whether a payment receives its order number immediately. If false, the game doesn't know the number until a test
    /// sets `latestOrder`.
    bool assignsOrderImmediately = true;
    std::string latestOrder;

    // Recorded calls: the arguments of `AgentManager::init`, and the names of all functions called.
    std::array<std::string, 4> settings;
    std::vector<std::string> calls;  // such as "login", "pay" or "showToolBar 1"
    /// Parameters and order number of the payment that `reportPaymentResult` reports next. This is the latest payment,
    /// unless a test sets an older one.
    std::map<std::string, std::string> product;
    std::string order;
};

Simulation& simulation();

/// These functions call the client's listener immediately, as if the player had done something on the channel's own
/// pages. Tests use them for late responses and for results that the client hasn't requested. Before it calls the
/// listener, `reportPaymentResult` notifies the game's servers of the payment.
void reportActionResult(int code, const std::string& message = "");
void reportPaymentResult(int code, const std::string& message = "");

}  // namespace channel
