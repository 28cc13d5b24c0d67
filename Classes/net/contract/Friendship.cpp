#include "net/contract/Friendship.h"

#include "Contract/Game/Friendship/FellowListInput.pb.h"
#include "Contract/Game/Friendship/FellowListOutput.pb.h"
#include "Contract/Game/Friendship/FriendFindInput.pb.h"
#include "Contract/Game/Friendship/FriendFindOutput.pb.h"
#include "Contract/Game/Friendship/FriendshipEstablishInput.pb.h"
#include "Contract/Game/Friendship/FriendshipEstablishOutput.pb.h"
#include "Contract/Game/Friendship/FriendshipRemoveInput.pb.h"
#include "Contract/Game/Friendship/FriendshipRemoveOutput.pb.h"
#include "Contract/Game/Friendship/FriendshipRequestInput.pb.h"
#include "Contract/Game/Friendship/FriendshipRequestOutput.pb.h"
#include "Entity/Game/Friendship/Fellow.pb.h"
#include "Entity/Game/Friendship/FriendFindData.pb.h"
#include "Entity/Game/Friendship/FriendshipEstablishData.pb.h"
#include "Entity/Game/Friendship/FriendshipRemoveData.pb.h"
#include "Entity/Game/Friendship/FriendshipRequestData.pb.h"
#include "Entity/Game/MessageData/Message.pb.h"
#include "net/contract/Messages.h"

namespace qorv::net::remote_api::contract::game::friendship {

using namespace pb::contract::game::friendship;

FellowList::FellowList(Callback callback)
    : GameQuery(kFellowList, kMessageTypes<FellowListInput, FellowListOutput>, std::move(callback)) {}
const google::protobuf::RepeatedPtrField<entity::Fellow>& FellowList::fellows() const {
    return output<FellowListOutput>().fellows();
}
const google::protobuf::RepeatedPtrField<entity::Fellow>& FellowList::enemies() const {
    return output<FellowListOutput>().enemies();
}

FriendFind::FriendFind(Callback callback, const std::string& criteria)
    : GameQuery(kFriendFind, kMessageTypes<FriendFindInput, FriendFindOutput>, std::move(callback)) {
    input<FriendFindInput>().mutable_data()->set_criteria(criteria);
}
const google::protobuf::RepeatedPtrField<entity::Fellow>& FriendFind::candidates() const {
    return output<FriendFindOutput>().candidates();
}

Establish::Establish(Callback callback, const pb::entity::game::message_data::Message& mail, bool isAccepted)
    : GameContract(kFriendshipEstablish, kMessageTypes<FriendshipEstablishInput, FriendshipEstablishOutput>,
                   std::move(callback)) {
    auto& data = *input<FriendshipEstablishInput>().mutable_data();
    data.set_friendship_id(mail.unknown_id());  // in a friend request, `unknown_id` is the friendship ID
    data.set_agree(isAccepted);
}

Request::Request(Callback callback, std::uint32_t playerId)
    : GameContract(kFriendshipRequest, kMessageTypes<FriendshipRequestInput, FriendshipRequestOutput>,
                   std::move(callback)) {
    input<FriendshipRequestInput>().mutable_data()->set_player_id(playerId);
}

Remove::Remove(Callback callback, std::uint32_t friendshipId)
    : GameContract(kFriendshipRemove, kMessageTypes<FriendshipRemoveInput, FriendshipRemoveOutput>,
                   std::move(callback)) {
    input<FriendshipRemoveInput>().mutable_data()->set_friendship_id(friendshipId);
}

}  // namespace qorv::net::remote_api::contract::game::friendship
