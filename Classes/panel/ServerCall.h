// Sends a request to the server on behalf of a screen. Shows a loading indicator until the response arrives, then
// passes the response to the screen. If the request fails, a message box lets the player retry it.
#pragma once
#include <memory>

#include "engine/Node.h"
#include "net/Contract.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::panel {

/// Optional settings for a server call.
struct ServerCallOptions {
    /// Called before each attempt to send the request or its cancellation.
    std::function<void()> onSend = {};
    /// Whether the player can cancel after a failure. If not, the message box only has the button "Try again".
    bool canCancel = true;
    /// Called if the player cancels after a failure. Not called if the server has already carried out the request,
    /// because the screen then receives the response. If the cancellation fails too, this function is still called, but
    /// the player must log in before the next server call. Exception: if the call's `requiresResponse()` is true, the
    /// player must retry the cancellation.
    std::function<void()> onCancelled = {};
    /// Called after each failure. Must return true if the screen has handled the failure itself; otherwise, a message
    /// box offers to retry the request.
    std::function<bool(const net::remote_api::Error&)> onFailed = {};
    /// Returns whether the screen is playing an animation. The loading indicator isn't shown, and the response isn't
    /// handled, until the animation has ended.
    std::function<bool()> isAnimating = {};
    /// Whether to process the response's events (changes to the player's data, and popups) before the screen handles
    /// the response. If false, the screen must process them itself.
    bool processEventsFirst = true;
};

namespace details {

/// State of a server call, from the first attempt until the screen has handled the response.
struct ServerCall {
    engine::Weak<engine::Node> screen;
    /// Points to the same object as `screen`. Only valid while `screen` exists.
    message_box::MessageBoxContainer* messageBoxes;
    std::string waitingKey;
    ServerCallOptions options;
    std::function<void(const net::remote_api::Contract&)> handleResponse;
    bool needsLogin = true;

    std::weak_ptr<net::remote_api::Contract> contract;  // weak, because the contract owns this object
    message_box::MessageBoxHandle box;                  // the loading indicator, or the box that offers to retry
    bool hasResponse = false;
    bool isReplaced = false;          // whether the screen has requested the same data again
    bool isResponseRepeated = false;  // whether the server may have sent the response before
    bool isInBackground = false;      // no loading indicator, and no message after a failure
    unsigned session = 0;
    /// The screen's `attachGeneration()` when the request was sent. A different value means that the player has closed
    /// the screen since then.
    unsigned screenGeneration = 0;
};
void startCall(const std::shared_ptr<ServerCall>& call, const std::shared_ptr<net::remote_api::Contract>& contract);
void onResponse(const std::shared_ptr<ServerCall>& call, const net::remote_api::Contract& response);

}  // namespace details

/// Sends a request of class `Contract`, which is constructed from `args`, and passes the response to `handleResponse`.
/// `waitingKey` is the key of the text in the loading indicator.
///
/// If the screen is a popup that hasn't been added to a scene yet, the request waits until it has been added.
/// `handleResponse` is only called while the screen is visible: if another scene covers the screen, the response is
/// delayed until the screen is visible again. If the player has closed the screen before the response arrives,
/// `handleResponse` isn't called, but the events in the response are still processed. The same happens if the screen
/// has sent the same kind of `GameQuery` again: only the latest one counts. If the player has returned to the title
/// screen or switched accounts since the request was sent, the response is ignored.
///
///     callServer<contract::friendship::Remove>(this, "REMOVING_FRIEND", [](const auto& response) { ... }, {}, id);
template <class Contract, class Screen, class Handler, class... Args>
void callServer(Screen* screen, const char* waitingKey, Handler handleResponse, ServerCallOptions options,
                Args&&... args) {
    auto call = std::make_shared<details::ServerCall>();
    call->screen = screen;
    call->messageBoxes = screen;
    call->waitingKey = waitingKey;
    call->options = std::move(options);
    call->handleResponse = [handleResponse = std::move(handleResponse)](const net::remote_api::Contract& response) {
        handleResponse(dynamic_cast<const Contract&>(response));
    };
    call->needsLogin = std::is_base_of_v<net::remote_api::GameContract, Contract>;
    const auto onResponse = [call](const net::remote_api::Contract& response) { details::onResponse(call, response); };
    details::startCall(call, std::make_shared<Contract>(onResponse, std::forward<Args>(args)...));
}

/// Overload that passes the response to `handleResponse`, a member function of the screen. The parameter type of
/// `handleResponse` determines which request is sent.
///
///     callServer(this, "REMOVING_FRIEND", &Scene::handleRemoveFriend, {}, friendshipId);
template <class Screen, class Base, class Contract, class... Args>
void callServer(Screen* screen, const char* waitingKey, void (Base::*handleResponse)(const Contract&),
                ServerCallOptions options, Args&&... args) {
    callServer<Contract>(
        screen, waitingKey, [screen, handleResponse](const Contract& response) { (screen->*handleResponse)(response); },
        std::move(options), std::forward<Args>(args)...);
}

}  // namespace qorv::panel
