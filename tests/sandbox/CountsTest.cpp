// What the servers give, and how often: by the day, by the week, or once.
#include "Contract/Game/Friendship/FellowListInput.pb.h"
#include "Contract/Game/Friendship/FellowListOutput.pb.h"
#include "Contract/Game/Friendship/FriendshipEstablishInput.pb.h"
#include "Contract/Game/Friendship/FriendshipEstablishOutput.pb.h"
#include "sandbox/SavedWorld.h"
#include "support/Folder.h"
#include "support/World.h"

using namespace qorv::pb::contract::game::friendship;
using qorv::pb::entity::game::message_data::FRIEND;
using qorv::pb::entity::game::message_data::FRIEND_REQUEST;
using qorv::pb::entity::game::message_data::Message;

namespace {

class Counts : public InWorld {};

// --- Friends

std::vector<Message> friendRequests(const sandbox::PlayerState& state) {
    std::vector<Message> found;
    for (const Message& mail : state.mails())
        if (mail.type() == FRIEND_REQUEST) found.push_back(mail);
    return found;
}

TEST_F(Counts, ARequestMakesOneFriendHoweverOftenItIsAnswered) {
    ASSERT_EQ(friendRequests(*state).size(), 1u);
    const Message request = friendRequests(*state).front();
    EXPECT_EQ(request.category(), FRIEND);
    const struct {
        bool agrees;
        int code, friends;
    } cases[] = {{false, 0, 0}, {true, 0, 1}, {true, 0, 1}, {false, sandbox::kNotPossible, 1}};
    for (const auto& c : cases) {
        FriendshipEstablishInput input;
        input.mutable_data()->set_friendship_id(request.unknown_id());
        input.mutable_data()->set_agree(c.agrees);
        EXPECT_EQ(call<FriendshipEstablishOutput>("Friendship/Establish", input).contact().code(), c.code);
        EXPECT_EQ(call<FellowListOutput>("Friendship/FellowList", FellowListInput()).fellows_size(), c.friends);
    }
}

TEST_F(Counts, AFriendWhoWasSavedThreeTimesIsOneAgain) {
    const Message request = friendRequests(*state).front();
    for (const auto category : {1, 2}) {
        Message& mail = *state->add_mails();
        mail = request;
        mail.set_category(qorv::pb::entity::game::message_data::MessageCategory(category));
    }
    for (const unsigned friendId : {12, 101, 12, 12}) state->add_friends()->set_player_id(friendId);
    const std::filesystem::path folder = support::makeFolder("friends");
    sandbox::SavedWorld(folder / "world").save(world.state);
    sandbox::WorldState loaded;
    sandbox::SavedWorld(folder / "world").load(loaded);
    support::removeFolder(folder);
    const sandbox::PlayerState& player = loaded.accounts(0).players(0);
    EXPECT_EQ(player.friends_size(), 2);
    ASSERT_EQ(friendRequests(player).size(), 1u);
    EXPECT_EQ(friendRequests(player).front().category(), FRIEND);
}

}  // namespace
