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
void leaveOneOfEachFriend(PlayerState& player) {
    using namespace qorv::pb::entity::game::message_data;
    eraseIf(*player.mutable_mails(),
            [](const Message& mail) { return mail.type() == FRIEND_REQUEST && mail.category() != FRIEND; });
    std::set<unsigned> known;
    eraseIf(*player.mutable_friends(), [&](const Friendship& one) { return !known.insert(one.player_id()).second; });
}

}  // namespace

void SavedWorld::load(WorldState& state) {
    std::ifstream file(path_, std::ios::binary);
    if (path_.empty() || !file) return;
    saved_ = {std::istreambuf_iterator<char>(file), {}};
    if (!state.ParsePartialFromString(saved_)) {
        state.Clear();
        std::filesystem::rename(path_, path_ + ".damaged");
        std::fprintf(stderr, "The saved world is damaged, and a new one begins. The old one: %s.damaged\n",
                     path_.c_str());
    }
    for (Account& account : *state.mutable_accounts())
        for (PlayerState& player : *account.mutable_players()) leaveOneOfEachFriend(player);
}

void SavedWorld::save(const WorldState& state) {
    if (path_.empty()) return;
    std::string bytes = state.SerializePartialAsString();
    if (bytes == saved_) return;
    const std::string next = path_ + ".new";
    const bool isWritten = (std::ofstream(next, std::ios::binary) << bytes).flush().good();
    std::error_code failure;
    if (isWritten) std::filesystem::rename(next, path_, failure);
    if (isWritten && !failure)
        saved_ = std::move(bytes);
    else
        std::fprintf(stderr, "The world could not be saved: %s\n", path_.c_str());
}

}  // namespace sandbox
