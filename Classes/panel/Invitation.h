#pragma once
#include "net/contract/Friendship.h"
#include "panel/ServerCall.h"
#include "utility/Localization.h"

namespace qorv::panel {

/// Sends a friend request to another player. Calls `invited` if the request succeeds. Message boxes appear on `screen`.
template <class Screen>
void inviteFriend(Screen* screen, std::uint32_t playerId, std::function<void()> invited = {}) {
    using net::remote_api::contract::game::friendship::Request;
    const auto tell = [screen, invited = std::move(invited)](const auto&) {
        screen->showNotification(utility::localizedString("FRIEND_INVITED"));
        safeCallFunction(invited);
    };
    callServer<Request>(screen, "INVITING_FRIEND", tell, {}, playerId);
}

}  // namespace qorv::panel
