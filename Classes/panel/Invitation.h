#pragma once
#include "net/contract/Friendship.h"
#include "panel/ServerCall.h"
#include "utility/Localization.h"

namespace qorv::panel {

/// Sends a friend request to another player. Calls `onInvited` if the request succeeds. Message boxes appear on
/// `screen`.
template <class Screen>
void inviteFriend(Screen* screen, std::uint32_t playerId, std::function<void()> onInvited = {}) {
    using net::remote_api::contract::game::friendship::Request;
    const auto showSuccess = [screen, onInvited = std::move(onInvited)](const auto&) {
        screen->showNotification(utility::localizedString("FRIEND_INVITED"));
        safeCallFunction(onInvited);
    };
    callServer<Request>(screen, "INVITING_FRIEND", showSuccess, {}, playerId);
}

}  // namespace qorv::panel
