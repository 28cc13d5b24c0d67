// The server call of a screen: a waiting box, the call, the box away, and then the screen's own step, or a box that
// offers to send the same call again.
#pragma once
#include <memory>

#include "engine/Node.h"
#include "net/Contract.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::panel {

/// What a screen may want otherwise.
struct ServerCallOptions {
    /// Before each try.
    std::function<void()> began = {};
    /// After a failure; without it only a new try is offered.
    bool canCancel = true;
    std::function<void()> cancelled = {};
    /// Told of each failure first. True: the screen has dealt with it, and no box comes.
    std::function<bool(const net::remote_api::Error&)> failed = {};
    /// While it is true, the player watches something: the waiting box and the answer come after it.
    std::function<bool()> isPlaying = {};
    /// Whether the answer's events change the model before the screen's own step. Else that step hands them on.
    bool eventsFirst = true;
};

namespace details {

struct ServerCall {
    engine::Weak<engine::Node> screen;
    message_box::MessageBoxContainer* boxes;  // a part of the screen
    std::string waitingKey;
    ServerCallOptions options;
    std::function<void(const net::remote_api::Contract&)> handle;
    bool needsLogin = true;

    std::weak_ptr<net::remote_api::Contract> contract;  // which holds this
    message_box::ShownBox waitingBox;
    bool isAnswered = false;
    unsigned session = 0;
    unsigned stay = 0;    // of the popup that has asked
    std::string content;  // what is asked for
};
void start(const std::shared_ptr<ServerCall>& call, const std::shared_ptr<net::remote_api::Contract>& contract);
void answered(const std::shared_ptr<ServerCall>& call, const net::remote_api::Contract& contract);

}  // namespace details

/// `handle` gets the answered contract, with the screen on the stage: one that is covered gets it when it comes back,
/// and a popup that is not shown yet asks when it is. An answer of an older session, or for a popup that was closed
/// since, changes at most the player's data. The arguments are the contract's own.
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

/// The contract is known from the method that takes its answer.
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
