// Sends a request to the server on behalf of a screen. Shows a waiting box until the response arrives, then passes the
// response to the screen. If the request fails, a message box offers to retry it.
#pragma once
#include <memory>

#include "engine/Node.h"
#include "net/Contract.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::panel {

/// Optional settings of a server call.
struct ServerCallOptions {
    /// Called before each attempt.
    std::function<void()> began = {};
    /// Whether the player can cancel after a failure. If not, the message box only offers to retry.
    bool canCancel = true;
    std::function<void()> cancelled = {};
    /// Called first after each failure. If it returns true, the screen has handled the failure, and no message box
    /// appears.
    std::function<bool(const net::remote_api::Error&)> failed = {};
    /// Returns whether the screen is playing an animation. The waiting box and the response are held back until it has
    /// ended.
    std::function<bool()> isPlaying = {};
    /// Whether the events in the response are processed before the screen handles the response. If false, the screen
    /// must process them itself.
    bool eventsFirst = true;
};

namespace details {

struct ServerCall {
    engine::Weak<engine::Node> screen;
    message_box::MessageBoxContainer* boxes;  // part of the same object as `screen`
    std::string waitingKey;
    ServerCallOptions options;
    std::function<void(const net::remote_api::Contract&)> handle;
    bool needsLogin = true;

    std::weak_ptr<net::remote_api::Contract> contract;  // weak, because the contract owns this object
    message_box::ShownBox waitingBox;
    bool isAnswered = false;
    unsigned session = 0;
    unsigned stay = 0;    // the screen's `arrival()` when the request was sent
    std::string content;  // URL and input, to recognise a repeated request
};
void start(const std::shared_ptr<ServerCall>& call, const std::shared_ptr<net::remote_api::Contract>& contract);
void answered(const std::shared_ptr<ServerCall>& call, const net::remote_api::Contract& contract);

}  // namespace details

/// Sends the request `Contract`, which is constructed from `args`, and passes the response to `handle`. If the screen
/// is a popup that isn't on the stage yet, the request waits until the popup has been added. `handle` is only called
/// while the screen is visible: if another scene covers it, the response is held back until the screen returns. If the
/// popup has been closed in the meantime, `handle` isn't called, but the events in the response are still processed.
/// Responses that belong to an older session are ignored.
///
///     callServer<contract::friendship::Remove>(this, "REMOVING_FRIEND", [](const auto& answer) { ... }, {}, id);
template <class Contract, class Screen, class Handler, class... Args>
void callServer(Screen* screen, const char* waitingKey, Handler handle, ServerCallOptions options, Args&&... args) {
    auto call = std::make_shared<details::ServerCall>();
    call->screen = screen;
    call->boxes = screen;
    call->waitingKey = waitingKey;
    call->options = std::move(options);
    call->handle = [handle = std::move(handle)](const net::remote_api::Contract& contract) {
        handle(dynamic_cast<const Contract&>(contract));
    };
    call->needsLogin = std::is_base_of_v<net::remote_api::GameContract, Contract>;
    details::start(call, std::make_shared<Contract>(
                             [call](const net::remote_api::Contract& contract) { details::answered(call, contract); },
                             std::forward<Args>(args)...));
}

/// Overload that passes the response to a method of the screen. The method's parameter determines the contract.
///
///     callServer(this, "REMOVING_FRIEND", &Scene::handleRemoveFriend, {}, friendshipId);
template <class Screen, class Base, class Contract, class... Args>
void callServer(Screen* screen, const char* waitingKey, void (Base::*handle)(const Contract&),
                ServerCallOptions options, Args&&... args) {
    callServer<Contract>(
        screen, waitingKey, [screen, handle](const Contract& contract) { (screen->*handle)(contract); },
        std::move(options), std::forward<Args>(args)...);
}

}  // namespace qorv::panel
