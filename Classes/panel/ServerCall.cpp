#include "panel/ServerCall.h"

#include <map>

#include "engine/Director.h"
#include "engine/Scheduler.h"
#include "global_data/AccountManager.h"
#include "mission/MissionFlow.h"
#include "net/Client.h"
#include "panel/ReloadableScreen.h"
#include "panel/tutorial/Guide.h"
#include "utility/Localization.h"
#include "utility/Session.h"

namespace qorv::panel {
namespace details {

using message_box::MessageBoxWithButton;
using net::remote_api::Contract;
using net::remote_api::ContractId;
using net::remote_api::Error;

namespace {

bool isAnimating(const ServerCall& call) { return call.options.isAnimating && call.options.isAnimating(); }

/// Returns whether the screen is part of a scene. Returns false for a popup that hasn't been added yet or has been
/// closed.
bool isInScene(engine::Node* screen) {
    return dynamic_cast<engine::Scene*>(screen->selfAndAncestors().back().get()) != nullptr;
}

/// Calls functions in the next frame. Unlike `Node::runAction`, this also works while the screen is covered or after it
/// has been destroyed.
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
/// waits until the screen is visible again. If the player has closed the screen, or if the screen has sent the same
/// query again, calls `onNotNeeded` instead.
void whenScreenIsReady(const std::shared_ptr<ServerCall>& call, std::function<void()> onReady,
                       std::function<void()> onNotNeeded = {}) {
    if (isFromOldSession(*call)) return;
    const auto screen = call->screen.lock();
    const bool isClosed = !screen || !isInScene(screen.get()) || screen->attachGeneration() != call->screenGeneration;
    if (isClosed || call->isReplaced) return safeCallFunction(onNotNeeded);
    const bool isVisible = screen->isOnScreen() && engine::Director::instance().isInTopScene(screen.get());
    if (isVisible && !isAnimating(*call)) return onReady();
    NextFrame::call([=] { whenScreenIsReady(call, onReady, onNotNeeded); });
}

void showWaitingBox(const std::shared_ptr<ServerCall>& call) {
    if (call->hasResponse || call->isInBackground) return;
    call->box = call->messageBoxes->showCallMessageBox(utility::localizedString(call->waitingKey));
}

void sendRequest(const std::shared_ptr<ServerCall>& call, const std::shared_ptr<Contract>& contract) {
    if (call->needsLogin && global_data::AccountManager::instance().reloginRequired_)
        return call->messageBoxes->showLoginExpiredMessageBox();
    safeCallFunction(call->options.onSend);
    call->hasResponse = false;
    call->isResponseRepeated = contract->isOutcomeUnknown();
    if (isAnimating(*call))
        whenScreenIsReady(call, [call] { showWaitingBox(call); });
    else
        showWaitingBox(call);
    net::Client::instance()->invoke(contract);
}

void endCancelledCall(const ServerCall& call, Contract& contract) {
    contract.giveUp();
    tutorial::Guide::onActionFailed();
    safeCallFunction(call.options.onCancelled);
}

/// Called if the player cancels after a failure. If the response was lost, asks the server to cancel the request, or to
/// return the response again if the request has already been carried out. Without this, the screen could show outdated
/// data, such as an old price.
void cancelCall(const std::shared_ptr<ServerCall>& call, const std::shared_ptr<Contract>& contract) {
    if (!contract->isOutcomeUnknown()) return endCancelledCall(*call, *contract);
    contract->requestCancellation();
    call->waitingKey = "CANCELLING";
    sendRequest(call, contract);
}

void handleFailure(const std::shared_ptr<ServerCall>& call, const std::shared_ptr<Contract>& contract) {
    if (call->isInBackground) return dynamic_cast<ReloadableScreen&>(*call->screen.lock()).onReloadFailed();
    const Error& error = contract->error();
    const bool isHandledByScreen = call->options.onFailed && call->options.onFailed(error);
    if (isHandledByScreen) return;
    const bool isCancellation = contract->isCancellationRequested();
    const bool mustRetry = contract->isOutcomeUnknown() && contract->requiresResponse();
    if (isCancellation && !mustRetry) return endCancelledCall(*call, *contract);
    if (call->needsLogin && global_data::AccountManager::instance().reloginRequired_)
        return call->messageBoxes->showLoginExpiredMessageBox();
    const auto retryOrCancel = [call, contract](MessageBoxWithButton::Buttons button) {
        if (button == MessageBoxWithButton::kOk)
            sendRequest(call, contract);
        else
            cancelCall(call, contract);
    };
    const bool canCancel = call->options.canCancel && !isCancellation;
    const std::string text = error.message().empty() ? error.title() : error.message();
    call->box = call->messageBoxes->showRetryMessageBox(text, retryOrCancel, canCancel);
}

void processEvents(const Contract& response) {
    constexpr bool kCheckNow = true;  // let the current scene show popups from these events immediately
    mission::MissionFlow::instance().putMissionsWithEventList(response.events(), kCheckNow);
}

/// If the screen has already sent the same kind of query, ignores the response to the earlier one and closes its
/// message box.
void replaceEarlierQuery(const std::shared_ptr<ServerCall>& call, ContractId id) {
    static std::map<std::pair<message_box::MessageBoxContainer*, ContractId>, std::weak_ptr<ServerCall>> latestQueries;
    std::erase_if(latestQueries, [](const auto& entry) { return entry.second.expired(); });
    auto& latestQuery = latestQueries[{call->messageBoxes, id}];
    if (const auto earlierCall = latestQuery.lock()) {
        call->isInBackground = call->isInBackground && earlierCall->isInBackground;
        earlierCall->isReplaced = true;
        earlierCall->box.remove();
    }
    latestQuery = call;
}

/// Reloads the screen, or the nearest screen below it if the screen itself shows no data that could be outdated.
void reloadScreen(engine::Node& screen) {
    for (const auto& node : screen.selfAndAncestors())
        if (auto* const reloadableScreen = dynamic_cast<ReloadableScreen*>(node.get()))
            return reloadableScreen->reloadInBackground();
}

}  // namespace

void startCall(const std::shared_ptr<ServerCall>& call, const std::shared_ptr<Contract>& contract) {
    const auto screen = call->screen.lock();
    // The screen may be a popup that hasn't been added to a scene yet. `runAction` delays the call until it has been,
    // because actions only run while their node is in a scene.
    if (!isInScene(screen.get()))
        return screen->runAction(engine::callAfter(0, [call, contract] { startCall(call, contract); }));
    call->contract = contract;
    call->isInBackground = ReloadableScreen::isReloading();
    call->session = utility::Session::number();
    call->screenGeneration = screen->attachGeneration();
    const bool isQuery = dynamic_cast<const net::remote_api::GameQuery*>(contract.get()) != nullptr;
    if (isQuery) replaceEarlierQuery(call, contract->id());
    sendRequest(call, contract);
}

void onResponse(const std::shared_ptr<ServerCall>& call, const Contract& response) {
    call->hasResponse = true;
    call->box.remove();
    if (isFromOldSession(*call)) return LOG_INFO("Ignored a response from an older session");

    const bool succeeded = response.error().kind() == Error::kNoError;
    if (succeeded)
        LOG_INFO("Successed!");
    else
        LOG_INFO("%s:%s", response.error().title().c_str(), response.error().message().c_str());
    // Always process the events of a failed response before calling `handleFailure`, because they can report that the
    // login has expired.
    const bool processEventsFirst = !succeeded || call->options.processEventsFirst;
    if (processEventsFirst) processEvents(response);

    const auto contract = call->contract.lock();
    const auto handleResult = [=] {
        if (!succeeded) return handleFailure(call, contract);
        call->handleResponse(*contract);
        const auto screen = call->screen.lock();
        if (screen && call->isResponseRepeated) reloadScreen(*screen);
    };
    // Called instead of `handleResult` if the screen doesn't need the response: it then can't process the events
    // itself.
    const auto processRemainingEvents = [=] {
        if (!processEventsFirst) processEvents(*contract);
    };
    whenScreenIsReady(call, handleResult, processRemainingEvents);
}

}  // namespace details
}  // namespace qorv::panel
