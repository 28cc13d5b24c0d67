// What the channel SDK answers here, and what it was told. Tests change it; as it stands, everything succeeds.
#pragma once
#include <array>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace channel {

struct Answer {
    int code = 0;
    std::string message;
};

struct Script {
    // Read when the plug-ins are loaded.
    bool hasUserPlugin = true;
    std::vector<std::string> iapPlugins = {"iap"};

    std::string channelId = "000000";
    std::string userId = "sandbox-player";
    std::set<std::string> supportedFunctions = {"logout", "accountSwitch", "showToolBar"};
    /// By the call's name, each given in the next frame. A call without one is never answered.
    std::map<std::string, Answer> answers = {
        {"login", {2, ""}}, {"logout", {7, ""}}, {"accountSwitch", {15, ""}}, {"exit", {12, ""}}, {"pay", {0, ""}}};

    /// A payment has its number as soon as it has begun. Else a test sets `newestOrder`, when the game shall know it.
    bool numbersAtOnce = true;
    std::string newestOrder;

    // What it was told.
    std::array<std::string, 4> settings;
    std::vector<std::string> calls;  // "login", "pay", "showToolBar 1"
    /// The payment that is told of next: what was asked for, and its number. The newest, until a test puts an older one
    /// in its place.
    std::map<std::string, std::string> product;
    std::string order;
};

Script& script();

/// Tells the client at once of what the player has done in the channel's own pages: for late answers, and those that
/// nobody has asked for. Of a payment the channel tells the game's servers first.
void tellAction(int code, const std::string& message = "");
void tellPayment(int code, const std::string& message = "");

}  // namespace channel
