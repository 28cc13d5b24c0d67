#include "net/PlayerVersion.h"

#include <algorithm>
#include <cstdio>

#include "global_data/AccountManager.h"

namespace qorv::net {

std::string PlayerVersion::requestHeader() const { return std::to_string(playerId_) + ' ' + std::to_string(version_); }

bool PlayerVersion::updateFromResponse(const std::string& header) {
    unsigned playerId = 0, oldVersion = 0, newVersion = 0;
    const bool hasVersion = std::sscanf(header.c_str(), "%u %u %u", &playerId, &oldVersion, &newVersion) == 3;
    if (!hasVersion) return true;  // the response contains no changes
    const bool isCompletePlayer = oldVersion == 0 || playerId_ == 0;
    if (isCompletePlayer) {
        playerId_ = playerId;
        version_ = newVersion;
        return true;
    }
    if (playerId != playerId_) return true;  // a late response for the previous player
    const bool hasNewChanges = oldVersion >= version_ || newVersion > version_;
    // If `oldVersion` is higher than `version_`, the server no longer has all the changes that this client has missed.
    // The player then has to log in again, which reloads all data.
    if (oldVersion > version_) global_data::AccountManager::instance().reloginRequired_ = true;
    version_ = std::max(version_.get(), newVersion);
    return hasNewChanges;
}

}  // namespace qorv::net
