#include "panel/ServerCall.h"

#include <algorithm>

#include "engine/Director.h"
#include "engine/Scheduler.h"
#include "global_data/AccountManager.h"
#include "mission/MissionFlow.h"
#include "net/Client.h"
#include "net/PlayerVersion.h"
#include "panel/tutorial/Guide.h"
#include "protobuf/Messages.h"
#include "utility/Localization.h"
#include "utility/Session.h"

namespace qorv::panel {
namespace details {

using message_box::MessageBoxWithButton;
using net::remote_api::Contract;
using net::remote_api::Error;

namespace {

/// A request that has failed. If its response was lost, the server may still have processed it. So if the player
/// repeats the action on the same screen, the new request reuses the failed request's idempotency key, so that the
/// server doesn't process it twice.
struct Failure {
    engine::Weak<engine::Node> screen;
    std::string requestContent;
    std::string idempotencyKey;
    bool isResponseLost;  // false if the server refused the request
    message_box::MessageBoxHandle box;
    std::string playerVersion;  // version of the player's data on the client when the request was sent
    bool isOfSameRequest(const engine::Node* otherScreen, const std::string& otherContent) const {
        return requestContent == otherContent && screen.lock().get() == otherScreen;
    }
};
std::vector<Failure>& failures() {
    static auto* const failures = new std::vector<Failure>;
    return *failures;
}

std::string currentPlayerVersion() { return net::PlayerVersion::instance().requestHeader(); }

/// Forgets the failures on this screen for which `isOutdated` returns true. Keeps those whose message box is still
/// open, because the player can retry the request there.
void forgetFailures(const engine::Node* screen, const std::function<bool(const Failure&)>& isOutdated) {
    std::erase_if(failures(), [&](const Failure& failure) {
        return failure.screen.lock().get() == screen && !failure.box.isOpen() && isOutdated(failure);
    });
}

/// Returns the URL and the input of a request that hasn't been signed yet.
std::string requestContentOf(const Contract& contract) {
    std::string requestContent = contract.url();
    if (const auto* const messageContract = dynamic_cast<const net::remote_api::MessageContract*>(&contract))
        requestContent += pb::serialize(messageContract->input<google::protobuf::MessageLite>());
    return requestContent;
}

/// Called when a request succeeds. Closes the message boxes about earlier failures of the same request and discards
/// these failures.
void forgetFailuresOf(const ServerCall& call) {
    std::erase_if(failures(), [&](const Failure& failure) {
        const bool isOfSameRequest = failure.isOfSameRequest(call.screen.lock().get(), call.requestContent);
        if (isOfSameRequest) failure.box.remove();
        const bool isScreenDestroyed = !failure.screen.lock();
        return isOfSameRequest || isScreenDestroyed;
    });
}

bool isAnimating(const ServerCall& call) { return call.options.isAnimating && call.options.isAnimating(); }

/// Returns whether the screen belongs to a scene. Returns false for a popup that hasn't been added yet or was closed.
bool isInScene(engine::Node* screen) {
    return dynamic_cast<engine::Scene*>(screen->selfAndAncestors().back().get()) != nullptr;
}

/// Calls functions in the next frame, even if the screens that scheduled them no longer exist.
class NextFrame : public engine::Object {
public:
    static void call(std::function<void()> function) {
        static auto* const frame = new NextFrame;
        frame->calls_.push_back(std::move(function));
        engine::Scheduler::instance().scheduleOnce(frame, &NextFrame::callFunctions, 0);
    }

private:
    void callFunctions(float) {
        for (const auto& call : std::exchange(calls_, {})) call();
    }
    std::vector<std::function<void()>> calls_;
};

bool isFromOldSession(const ServerCall& call) {
    const auto contract = call.contract.lock();
    return contract && contract->belongsToSession() && call.session != utility::Session::number();
}

/// Calls `onReady` as soon as the screen is visible and isn't playing an animation. If another scene covers the screen,
/// this function waits until the screen is visible again. If the player has closed the screen since the request was
/// sent, it calls `onScreenClosed` instead.
void whenScreenIsReady(const std::shared_ptr<ServerCall>& call, std::function<void()> onReady,
                       std::function<void()> onScreenClosed = {}) {
    if (isFromOldSession(*call)) return;
    const auto screen = call->screen.lock();
    const bool isClosed = !screen || !isInScene(screen.get()) || screen->attachGeneration() != call->screenGeneration;
    if (isClosed) return safeCallFunction(onScreenClosed);
    const bool isVisible = screen->isOnScreen() && engine::Director::instance().isInTopScene(screen.get());
    if (isVisible && !isAnimating(*call)) return onReady();
    NextFrame::call([=] { whenScreenIsReady(call, onReady, onScreenClosed); });
}

void showWaitingBox(const std::shared_ptr<ServerCall>& call) {
    if (call->hasResponse) return;
    call->waitingBox = call->messageBoxes->showCallMessageBox(utility::localizedString(call->waitingKey));
}

void sendRequest(const std::shared_ptr<ServerCall>& call, const std::shared_ptr<Contract>& contract) {
    if (call->needsLogin && global_data::AccountManager::instance().reloginRequired_)
        return call->messageBoxes->showLoginExpiredMessageBox();
    // Do this before each attempt: if the server has refused the last one, the contract has a new key. This doesn't
    // prove that the server hasn't carried out an earlier attempt.
    for (const Failure& failure : failures())
        if (failure.isResponseLost && failure.isOfSameRequest(call->screen.lock().get(), call->requestContent))
            contract->setIdempotencyKey(failure.idempotencyKey);
    safeCallFunction(call->options.onSend);
    call->hasResponse = false;
    call->playerVersion = currentPlayerVersion();
    if (isAnimating(*call))
        whenScreenIsReady(call, [call] { showWaitingBox(call); });
    else
        showWaitingBox(call);
    net::Client::instance()->invoke(contract);
}

void handleFailure(const std::shared_ptr<ServerCall>& call, const std::shared_ptr<Contract>& contract) {
    const Error& error = contract->error();
    const bool isHandledByScreen = call->options.onFailed && call->options.onFailed(error);
    if (isHandledByScreen) return;
    if (call->needsLogin && global_data::AccountManager::instance().reloginRequired_)
        return call->messageBoxes->showLoginExpiredMessageBox();
    const auto retryOrCancel = [call, contract](MessageBoxWithButton::Buttons button) {
        if (button == MessageBoxWithButton::kOk) return sendRequest(call, contract);
        tutorial::Guide::onActionFailed();
        safeCallFunction(call->options.onCancelled);
    };
    auto* const box =
        call->messageBoxes->showSystemMessageBox(error.message().empty() ? error.title() : error.message());
    if (!box) return;
    box->setButtons("RETRY", call->options.canCancel ? "CANCEL" : nullptr, retryOrCancel);
    const bool isResponseLost = error.kind() != Error::kContactError;
    failures().push_back(
        {call->screen, call->requestContent, contract->idempotencyKey(), isResponseLost, box, call->playerVersion});
}

void processEvents(const Contract& response) {
    constexpr bool kCheckNow = true;  // offers the events to the current scene immediately
    mission::MissionFlow::instance().putMissionsWithEventList(response.events(), kCheckNow);
}

}  // namespace

void startCall(const std::shared_ptr<ServerCall>& call, const std::shared_ptr<Contract>& contract) {
    const auto screen = call->screen.lock();
    // Actions only run while the screen is in a scene. So if it is a popup that hasn't been added yet, the call starts
    // when it has been added.
    if (!isInScene(screen.get()))
        return screen->runAction(engine::callAfter(0, [call, contract] { startCall(call, contract); }));
    call->contract = contract;
    call->session = utility::Session::number();
    call->screenGeneration = screen->attachGeneration();
    call->requestContent = requestContentOf(*contract);
    sendRequest(call, contract);
}

void onResponse(const std::shared_ptr<ServerCall>& call, const Contract& response) {
    call->hasResponse = true;
    call->waitingBox.remove();
    if (isFromOldSession(*call)) return LOG_INFO("Ignored a response from an older session");

    const bool succeeded = response.error().kind() == Error::kNoError;
    if (succeeded)
        LOG_INFO("Successed!");
    else
        LOG_INFO("%s:%s", response.error().title().c_str(), response.error().message().c_str());
    // The events of a failed response are processed before `handleFailure` is called, because they can report that the
    // login has expired.
    const bool processEventsFirst = !succeeded || call->options.processEventsFirst;
    if (processEventsFirst) processEvents(response);

    if (succeeded) forgetFailuresOf(*call);

    const auto contract = call->contract.lock();
    const auto handleResult = [=] {
        if (!succeeded) return handleFailure(call, contract);
        safeCallFunction(call->options.onSucceeded);
        call->handleResponse(*contract);
    };
    // If the player has closed the screen, it can't process the events itself anymore.
    const auto processRemainingEvents = [=] {
        if (!processEventsFirst) processEvents(*contract);
    };
    whenScreenIsReady(call, handleResult, processRemainingEvents);
}

bool wasResponseLost(const engine::Node& screen, const Contract& contract) {
    const std::string requestContent = requestContentOf(contract);
    int refusals = 0;  // since the last lost response
    for (auto failure = failures().rbegin(); failure != failures().rend(); ++failure) {
        if (!failure->isOfSameRequest(&screen, requestContent)) continue;
        if (failure->isResponseLost) return refusals <= kMaxIgnoredRefusals;
        ++refusals;
    }
    return false;
}

}  // namespace details

void forgetLostResponses(const engine::Node* screen) {
    details::forgetFailures(screen, [](const details::Failure&) { return true; });
}

void forgetRecoveredResponses(const engine::Node* screen) {
    details::forgetFailures(screen, [](const details::Failure& failure) {
        return failure.playerVersion != details::currentPlayerVersion();
    });
}

}  // namespace qorv::panel
