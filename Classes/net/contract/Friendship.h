// Server calls for friends and friend requests.
#pragma once
#include <cstdint>

#include "net/Contract.h"

namespace google::protobuf {
template <class Element>
class RepeatedPtrField;
}  // namespace google::protobuf
namespace qorv::pb::entity::game::friendship {
class Fellow;
}  // namespace qorv::pb::entity::game::friendship
namespace qorv::pb::entity::game::message_data {
class Message;
}  // namespace qorv::pb::entity::game::message_data

namespace qorv::net::remote_api::contract::game::friendship {

namespace entity = pb::entity::game::friendship;

struct FellowList : GameQuery {
    explicit FellowList(Callback callback);
    const google::protobuf::RepeatedPtrField<entity::Fellow>& fellows() const;
    const google::protobuf::RepeatedPtrField<entity::Fellow>& enemies() const;
};

struct FriendFind : GameQuery {
    FriendFind(Callback callback, const std::string& criteria);
    const google::protobuf::RepeatedPtrField<entity::Fellow>& candidates() const;
};

/// Accepts or declines a friend request that the player has received by mail.
struct Establish : GameContract {
    Establish(Callback callback, const pb::entity::game::message_data::Message& mail, bool isAccepted);
};

struct Request : GameContract {
    Request(Callback callback, std::uint32_t playerId);
};

struct Remove : GameContract {
    Remove(Callback callback, std::uint32_t friendshipId);
};

}  // namespace qorv::net::remote_api::contract::game::friendship
