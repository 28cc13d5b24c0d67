#pragma once
#include <string>

#include "utility/Singleton.h"

namespace qorv::net {

/// Version of the player's data that the client holds. Game servers count the versions, and send the changes that the
/// client has missed with the next response. Other servers ignore the version.
class PlayerVersion : public utility::Singleton<PlayerVersion> {
public:
    /// For the request header "Player-Version": the player's id and the version.
    std::string held() const;
    /// Takes the response header "Player-Version": the player's id, and the versions from which and to which the
    /// response's changes lead. Returns false if the client has these changes already, or newer ones.
    bool advance(const std::string& header);

private:
    unsigned playerId_ = 0;  // 0: unknown
    unsigned version_ = 0;
};

}  // namespace qorv::net
