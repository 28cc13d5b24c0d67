#include "net/PlayerVersion.h"

#include <algorithm>
#include <cstdio>

#include "global_data/AccountManager.h"

namespace qorv::net {

std::string PlayerVersion::held() const { return std::to_string(playerId_) + ' ' + std::to_string(version_); }

bool PlayerVersion::advance(const std::string& header) {
    unsigned playerId = 0, from = 0, to = 0;
    if (std::sscanf(header.c_str(), "%u %u %u", &playerId, &from, &to) != 3) return true;
    if (from == 0 || playerId_ == 0) {  // the response contains all of the player's data
        playerId_ = playerId;
        version_ = to;
        return true;
    }
    if (playerId != playerId_) return true;  // a late response for the previous player
    const bool isKnown = from < version_ && to <= version_;
    // If `from` is higher than `version_`, the player has also played on another device, and the server no longer has
    // all the changes that this client has missed. The player then has to log in again, which reloads all data.
    if (from > version_) global_data::AccountManager::instance().reloginRequired_ = true;
    version_ = std::max(version_, to);
    return !isKnown;
}

}  // namespace qorv::net
