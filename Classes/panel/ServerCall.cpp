#include "panel/ServerCall.h"

#include <algorithm>

#include "engine/Director.h"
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

/// A failure that the player has not answered yet.
struct Failure {
    engine::Weak<engine::Node> screen;
    std::string content;
    message_box::ShownBox box;
};
std::vector<Failure>& failures() {
    static auto* const all = new std::vector<Failure>;
    return *all;
}

/// What has been answered since needs no other try.
void forgetFailuresOf(const ServerCall& call) {
    std::erase_if(failures(), [&](const Failure& failure) {
        const bool same = failure.content == call.content && failure.screen.lock() == call.screen.lock();
        if (same) failure.box.remove();
        return !failure.box.isOpen();
    });
}

bool isPlaying(const ServerCall& call) { return call.options.isPlaying && call.options.isPlaying(); }

/// When the screen is shown, and the player has seen what it plays. A covered one goes on when it comes back: its
/// actions stand still meanwhile, and end with it.
void whenReady(const std::shared_ptr<ServerCall>& call, std::function<void()> next) {
    const auto screen = call->screen.lock();
    if (!screen) return;
    if (screen->isRunning() && engine::Director::instance().isOnTop(screen.get()) && !isPlaying(*call)) return next();
    screen->runAction(engine::callAfter(0, [call, next] { whenReady(call, next); }));
}

void showWaitingBox(const std::shared_ptr<ServerCall>& call) {
    if (!call->isAnswered)
        call->waitingBox = call->boxes->showCallMessageBox(utility::localizedString(call->waitingKey));
}

void run(const std::shared_ptr<ServerCall>& call, const std::shared_ptr<Contract>& contract) {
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
        if (button == MessageBoxWithButton::kOk)
            return call->options.triedAgain ? call->options.triedAgain() : run(call, contract);
        tutorial::Guide::refuse();
        safeCallFunction(call->options.cancelled);
    };
    auto* const box = call->boxes->showSystemMessageBox(error.message().empty() ? error.title() : error.message());
    if (!box) return;
    box->setAnswers("RETRY", call->options.canCancel ? "CANCEL" : nullptr, decide);
    failures().push_back({call->screen, call->content, box});
}

/// Not so a popup that its owner has yet to add.
bool isOnStage(engine::Node* screen) { return dynamic_cast<engine::Scene*>(screen->branch().back().get()) != nullptr; }

}  // namespace

void start(const std::shared_ptr<ServerCall>& call, const std::shared_ptr<Contract>& contract) {
    const auto screen = call->screen.lock();
    if (!isOnStage(screen.get()))
        return screen->runAction(engine::callAfter(0, [call, contract] { start(call, contract); }));
    call->contract = contract;
    call->session = utility::Session::number();
    call->stay = screen->arrival();
    call->content = contract->url();
    if (auto* const message = dynamic_cast<net::remote_api::MessageContract*>(contract.get()))
        call->content += pb::serialize(message->input<google::protobuf::MessageLite>());
    run(call, contract);
}

void answered(const std::shared_ptr<ServerCall>& call, const Contract& answer) {
    call->isAnswered = true;
    call->waitingBox.remove();
    if (answer.isAboutPlayer() && call->session != utility::Session::number())
        return LOG_INFO("an answer of an older session");

    const engine::Ref<engine::Node> screen = call->screen.lock();
    const bool isWaitedFor = screen && screen->arrival() == call->stay;
    const bool succeeded = answer.error().kind() == Error::kNoError;
    if (succeeded)
        LOG_INFO("Successed!");
    else
        LOG_INFO("%s:%s", answer.error().title().c_str(), answer.error().message().c_str());
    // A refusal can tell that the login has expired.
    if (!succeeded || call->options.eventsFirst || !isWaitedFor)
        mission::MissionFlow::instance().putMissionsWithEventList(answer.events(), true);
    if (!isWaitedFor) return;

    whenReady(call, [call, succeeded, contract = call->contract.lock()] {
        if (!succeeded) return fail(call, contract);
        forgetFailuresOf(*call);
        call->handle(*contract);
    });
}

}  // namespace qorv::panel::details
