#include "sandbox/SavedWorld.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <set>

#include "sandbox/Inventory.h"

namespace sandbox {
namespace {

/// Removes duplicate friend requests and friendships, which older save files can contain. An earlier version stored
/// each friend request as three mail messages, and each of them could create a friendship with the same player.
void removeDuplicateFriends(PlayerState& player) {
    using namespace qorv::pb::entity::game::message_data;
    eraseIf(*player.mutable_mails(),
            [](const Message& mail) { return mail.type() == FRIEND_REQUEST && mail.category() != FRIEND; });
    std::set<unsigned> keptFriendIds;
    eraseIf(*player.mutable_friends(), [&](const Friendship& friendship) {
        const bool isFirst = keptFriendIds.insert(friendship.player_id()).second;
        return !isFirst;
    });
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
    std::string newBytes = state.SerializePartialAsString();
    if (newBytes == savedBytes_) return;
    // Write a new file first, so that the old one stays intact if writing fails.
    const std::string temporaryPath = path_ + ".new";
    const bool isWritten = (std::ofstream(temporaryPath, std::ios::binary) << newBytes).flush().good();
    std::error_code renameError;
    if (isWritten) std::filesystem::rename(temporaryPath, path_, renameError);
    if (isWritten && !renameError)
        savedBytes_ = std::move(newBytes);
    else
        std::fprintf(stderr, "The world could not be saved: %s\n", path_.c_str());
}

}  // namespace sandbox
