#include "panel/ServerCall.h"

#include "mission/MissionFlow.h"
#include "net/Client.h"
#include "utility/Localization.h"

namespace qorv::panel::details {

void run(ServerCall& call) {
    safeCallFunction(call.options.began);
    if (auto* const box = call.boxes->showWaitingMessageBox(utility::localizedString(call.waitingKey))) {
        call.waitingBox = box;
        call.waitingBoxUse = box->useCount();
    }
    net::Client::instance()->invoke(call.contract.lock());
}

void answered(const std::shared_ptr<ServerCall>& call, const net::remote_api::Contract& contract) {
    const engine::Ref<engine::Object> screen = call->screen.lock();
    // Boxes are used again: this one may wait for another call by now.
    if (const auto box = call->waitingBox.lock(); box && box->useCount() == call->waitingBoxUse) box->remove();

    const net::remote_api::Error& error = contract.error();
    if (error.kind() == net::remote_api::Error::kNoError) {
        LOG_INFO("Successed!");
        if (call->options.eventsFirst)
            mission::MissionFlow::instance().putMissionsWithEventList(contract.events(), true);
        if (screen) call->handle(contract);
        return;
    }
    LOG_INFO("%s:%s", error.title().c_str(), error.message().c_str());
    if (!screen || (call->options.failed && call->options.failed(error))) return;
    const auto decide = [call, again = call->contract.lock()](message_box::MessageBoxWithButton::Buttons button) {
        call->boxes->removeMessageBox();
        if (button == message_box::MessageBoxWithButton::kOk)
            run(*call);
        else
            safeCallFunction(call->options.cancelled);
    };
    call->boxes->showRetryMessageBox(error.message().empty() ? error.title() : error.message(), decide,
                                     call->options.canCancel);
}

}  // namespace qorv::panel::details
