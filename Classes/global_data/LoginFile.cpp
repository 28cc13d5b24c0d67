/*
 * Loads, writes and deletes a protobuf message in a file whose name is built from the login's IDs.
 * `follow` selects the file and empties the message, and the reading and writing methods then work
 * on that name and refuse an empty one.
 */
#include "global_data/LoginFile.h"

#include <google/protobuf/message_lite.h>

#include <filesystem>

#include "engine/Files.h"
#include "global_data/AccountManager.h"
#include "user_data/PlayerData.h"
#include "utility/IoKit.h"
#include "utility/Logger.h"

namespace qorv::global_data {

using utility::IoKit;

Login Login::current() {
    return {AccountManager::instance().serverId_, user_data::PlayerData::instance().status().player_id()};
}

std::string LoginFile::nameForServer(const char* prefix, const Login& login, const char* suffix) {
    return prefix + std::to_string(login.serverId) + suffix;
}

std::string LoginFile::nameForPlayer(const Login& login, const char* suffix) {
    // Server 3, player 42 and ".msgs" give ".3-42.msgs". The dash keeps server 1 with player 23
    // apart from server 12 with player 3.
    return "." + std::to_string(login.serverId) + "-" + std::to_string(login.playerId) + suffix;
}

bool LoginFile::follow(std::string fileName) {
    if (fileName == fileName_) return false;
    // Emptied together with the change of name, so that the previous login's data can't end up in
    // the new file. True tells the caller that the content is now empty.
    content_->Clear();
    fileName_ = std::move(fileName);
    return true;
}

std::string LoginFile::path() const { return IoKit::makeFullPath(fileName_, kLibraryPath); }

bool LoginFile::readFile() {
    if (fileName_.empty()) {
        LOG_INFO("Empty file name!");
        ASSERTION_LINE();
        return false;
    }
    const std::string file = path();
    std::error_code error;
    const bool exists = std::filesystem::exists(file, error);
    const bool read = exists && IoKit::loadProtobuf(file, *content_);
    LOG_INFO("Result:%d", read);
    if (read) return true;

    // A failed load may have left part of a message behind.
    content_->Clear();
    if (exists) {
        std::string kept = file + ".damaged";
        // Looks for a free name, so earlier damaged copies survive: ".damaged", then ".damaged-2",
        // ".damaged-3" and so on.
        for (int copy = 2; std::filesystem::exists(kept, error); ++copy)
            kept = file + ".damaged-" + std::to_string(copy);
        std::filesystem::rename(file, kept, error);
        LOG_WARNING("%s can't be read; kept as %s", file.c_str(), kept.c_str());
    }
    return false;
}

bool LoginFile::writeFile() const {
    if (fileName_.empty()) {
        LOG_INFO("Empty file name!");
        return false;
    }
    const bool written = IoKit::saveProtobuf(path(), *content_);
    if (written) engine::syncFolderOf(path());
    LOG_INFO("Result:%d", written);
    return written;
}

bool LoginFile::removeFile() const {
    std::error_code error;
    // False can mean a missing file as well as a failure. The content in memory stays as it is.
    return std::filesystem::remove(path(), error);
}

}  // namespace qorv::global_data
