#pragma once
#include <string>

#include "utility/Session.h"
#include "utility/Singleton.h"

namespace qorv::net {

/// Version of the player's data on the client. The game server increments the version with each change, and its next
/// response contains all changes that the client has missed. The gateway doesn't use the version.
class PlayerVersion : public utility::Singleton<PlayerVersion> {
public:
    /// Returns the value of the request header "Player-Version": the player's ID and the version.
    std::string requestHeader() const;
    /// Whether the game server has sent a version in this session. Always false if the server doesn't support the
    /// header.
    bool isKnown() const { return playerId_ != 0; }
    /// Processes the response header "Player-Version": the player's ID, the version before the changes in this
    /// response, and the version after them. Returns false if the client already has these changes or newer ones.
    bool updateFromResponse(const std::string& header);

private:
    utility::SessionScoped<unsigned> playerId_;  // 0 if unknown
    utility::SessionScoped<unsigned> version_;
};

}  // namespace qorv::net
