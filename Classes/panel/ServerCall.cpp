#include "panel/ServerCall.h"

#include <algorithm>

#include "engine/Director.h"
#include "engine/Scheduler.h"
#include "global_data/AccountManager.h"
#include "mission/MissionFlow.h"
#include "net/Client.h"
#include "panel/tutorial/Guide.h"
#include "protobuf/Messages.h"
#include "utility/Localization.h"
#include "utility/Session.h"

namespace qorv::panel::details {

using message_box::MessageBoxWithButton;
using net::remote_api::Contract;
using net::remote_api::Error;

namespace {

/// A request that has failed. The server may still have processed it, for example if only the response was lost. So if
/// the player repeats the action on the same screen, the new request reuses the failed request's idempotency key, so
/// that the server doesn't process it twice.
struct Failure {
    engine::Weak<engine::Node> screen;
    std::string content;
    std::string idempotencyKey;
    bool isResponseLost;  // false if the server rejected the request
    message_box::MessageBoxHandle box;
    bool isOf(const engine::Node* failedScreen, const std::string& failedContent) const {
        return content == failedContent && screen.lock().get() == failedScreen;
    }
};
std::vector<Failure>& failures() {
    static auto* const all = new std::vector<Failure>;
    return *all;
}

/// Returns the latest failure of a request on this screen, or null if there is none.
const Failure* findFailure(const engine::Node* screen, const std::string& content) {
    const auto failure = std::find_if(failures().rbegin(), failures().rend(),
                                      [&](const Failure& one) { return one.isOf(screen, content); });
    return failure != failures().rend() ? &*failure : nullptr;
}

/// Returns the URL and the input of a request that hasn't been signed yet.
std::string contentOf(const Contract& contract) {
    std::string content = contract.url();
    if (const auto* const message = dynamic_cast<const net::remote_api::MessageContract*>(&contract))
        content += pb::serialize(message->input<google::protobuf::MessageLite>());
    return content;
}

/// Called when a request succeeds. Closes the message boxes about earlier failures of the same request and discards
/// these failures.
void forgetFailuresOf(const ServerCall& call) {
    std::erase_if(failures(), [&](const Failure& failure) {
        const bool same = failure.isOf(call.screen.lock().get(), call.content);
        if (same) failure.box.remove();
        return same || !failure.screen.lock();
    });
}

bool isPlaying(const ServerCall& call) { return call.options.isPlaying && call.options.isPlaying(); }

/// Returns whether the screen belongs to a scene. Returns false for a popup that hasn't been added yet or was closed.
bool isOnStage(engine::Node* screen) { return dynamic_cast<engine::Scene*>(screen->branch().back().get()) != nullptr; }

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
    return contract && contract->isAboutPlayer() && call.session != utility::Session::number();
}

/// Calls `next` as soon as the screen is visible and isn't playing an animation. If another scene covers the screen,
/// this function waits until the screen is visible again. If the player has closed the screen since the request was
/// sent, it calls `left` instead.
void whenReady(const std::shared_ptr<ServerCall>& call, std::function<void()> next, std::function<void()> left = {}) {
    if (isFromOldSession(*call)) return;
    const auto screen = call->screen.lock();
    if (!screen || !isOnStage(screen.get()) || screen->attachGeneration() != call->screenGeneration)
        return safeCallFunction(left);
    if (screen->isRunning() && engine::Director::instance().isOnTop(screen.get()) && !isPlaying(*call)) return next();
    NextFrame::call([=] { whenReady(call, next, left); });
}

void showWaitingBox(const std::shared_ptr<ServerCall>& call) {
    if (!call->isAnswered)
        call->waitingBox = call->boxes->showCallMessageBox(utility::localizedString(call->waitingKey));
}

void sendRequest(const std::shared_ptr<ServerCall>& call, const std::shared_ptr<Contract>& contract) {
    if (call->needsLogin && global_data::AccountManager::instance().reloginRequired_)
        return call->boxes->showLoginExpiredMessageBox();
    safeCallFunction(call->options.began);
    call->isAnswered = false;
    if (isPlaying(*call))
        whenReady(call, [call] { showWaitingBox(call); });
    else
        showWaitingBox(call);
    net::Client::instance()->invoke(contract);
}

void fail(const std::shared_ptr<ServerCall>& call, const std::shared_ptr<Contract>& contract) {
    const Error& error = contract->error();
    if (call->options.failed && call->options.failed(error)) return;
    if (call->needsLogin && global_data::AccountManager::instance().reloginRequired_)
        return call->boxes->showLoginExpiredMessageBox();
    const auto decide = [call, contract](MessageBoxWithButton::Buttons button) {
        const bool isRetry = button == MessageBoxWithButton::kOk;
        if (!isRetry) tutorial::Guide::refuse();
        isRetry ? sendRequest(call, contract) : safeCallFunction(call->options.cancelled);
    };
    auto* const box = call->boxes->showSystemMessageBox(error.message().empty() ? error.title() : error.message());
    if (!box) return;
    box->setAnswers("RETRY", call->options.canCancel ? "CANCEL" : nullptr, decide);
    const bool isResponseLost = error.kind() != Error::kContactError;
    failures().push_back({call->screen, call->content, contract->idempotencyKey(), isResponseLost, box});
}

void takeEvents(const Contract& answer) {
    mission::MissionFlow::instance().putMissionsWithEventList(answer.events(), true);
}

}  // namespace

void start(const std::shared_ptr<ServerCall>& call, const std::shared_ptr<Contract>& contract) {
    const auto screen = call->screen.lock();
    if (!isOnStage(screen.get()))
        return screen->runAction(engine::callAfter(0, [call, contract] { start(call, contract); }));
    call->contract = contract;
    call->session = utility::Session::number();
    call->screenGeneration = screen->attachGeneration();
    call->content = contentOf(*contract);
    if (const Failure* const failure = findFailure(screen.get(), call->content))
        contract->setIdempotencyKey(failure->idempotencyKey);
    sendRequest(call, contract);
}

void answered(const std::shared_ptr<ServerCall>& call, const Contract& answer) {
    call->isAnswered = true;
    call->waitingBox.remove();
    if (isFromOldSession(*call)) return LOG_INFO("Ignored a response from an older session");

    const bool succeeded = answer.error().kind() == Error::kNoError;
    if (succeeded)
        LOG_INFO("Successed!");
    else
        LOG_INFO("%s:%s", answer.error().title().c_str(), answer.error().message().c_str());
    // The events of a failed response are processed before `fail` is called, because they can report that the login has
    // expired.
    const bool eventsFirst = !succeeded || call->options.eventsFirst;
    if (eventsFirst) takeEvents(answer);

    if (succeeded) forgetFailuresOf(*call);

    const auto contract = call->contract.lock();
    const auto goOn = [=] {
        if (!succeeded) return fail(call, contract);
        call->handle(*contract);
    };
    whenReady(call, goOn, [=] {
        if (!eventsFirst) takeEvents(*contract);
    });
}

bool wasResponseLost(const engine::Node& screen, const Contract& contract) {
    const Failure* const failure = findFailure(&screen, contentOf(contract));
    return failure && failure->isResponseLost;
}

}  // namespace qorv::panel::details
