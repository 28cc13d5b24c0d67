#pragma once
#include "net/contract/Player.h"
#include "panel/ServerCall.h"
#include "panel/send_message/SendMessagePanel.h"

namespace qorv::panel::send_message {

/// Opens `panel` on top of `screen`, so that the player can write a message to another player. Then sends the message
/// to the server.
template <class Screen>
void writeMessageTo(Screen* screen, SendMessagePanel& panel, std::uint32_t playerId, const std::string& name) {
    using net::remote_api::contract::game::user_data::MessageSend;
    panel.setRecipients(playerId, name);
    panel.closedCallback = [screen, &panel](int reason) {
        if (reason != SendMessageUi::kSend) return;
        const auto ignoreResponse = [](const auto&) {};
        callServer<MessageSend>(screen, "SENDING_MESSAGE", ignoreResponse, {}, panel.recipientId, panel.text());
    };
    screen->addChild(&panel);
}

}  // namespace qorv::panel::send_message
