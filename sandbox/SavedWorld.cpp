#include "sandbox/SavedWorld.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <set>

#include "sandbox/Inventory.h"

namespace sandbox {
namespace {

/// Removes duplicates from files saved by an older version, which stored each friend request as three mail messages.
/// Each of these messages could create another friendship with the same player.
void removeDuplicateFriends(PlayerState& player) {
    using namespace qorv::pb::entity::game::message_data;
    eraseIf(*player.mutable_mails(),
            [](const Message& mail) { return mail.type() == FRIEND_REQUEST && mail.category() != FRIEND; });
    std::set<unsigned> playerIds;
    eraseIf(*player.mutable_friends(),
            [&](const Friendship& friendship) { return !playerIds.insert(friendship.player_id()).second; });
}

}  // namespace

void SavedWorld::load(WorldState& state) {
    std::ifstream file(path_, std::ios::binary);
    if (path_.empty() || !file) return;
    savedBytes_ = {std::istreambuf_iterator<char>(file), {}};
    if (!state.ParsePartialFromString(savedBytes_)) {
        state.Clear();
        std::filesystem::rename(path_, path_ + ".damaged");
        std::fprintf(stderr, "The saved world is damaged, and a new one begins. The old one: %s.damaged\n",
                     path_.c_str());
    }
    for (Account& account : *state.mutable_accounts())
        for (PlayerState& player : *account.mutable_players()) removeDuplicateFriends(player);
}

void SavedWorld::save(const WorldState& state) {
    if (path_.empty()) return;
    std::string bytes = state.SerializePartialAsString();
    if (bytes == savedBytes_) return;
    const std::string temporaryPath = path_ + ".new";
    const bool isWritten = (std::ofstream(temporaryPath, std::ios::binary) << bytes).flush().good();
    std::error_code error;
    if (isWritten) std::filesystem::rename(temporaryPath, path_, error);
    if (isWritten && !error)
        savedBytes_ = std::move(bytes);
    else
        std::fprintf(stderr, "The world could not be saved: %s\n", path_.c_str());
}

}  // namespace sandbox
