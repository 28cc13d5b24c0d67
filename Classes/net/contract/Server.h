// Server calls that enter a game server, and request its news and the current prices for drawing heroes.
#pragma once
#include <cstdint>

#include "net/Contract.h"

namespace google::protobuf {
template <class Element>
class RepeatedPtrField;
}  // namespace google::protobuf
namespace qorv::pb::entity::game::config {
class GlobalConfigItem;
}  // namespace qorv::pb::entity::game::config
namespace qorv::pb::entity::game::server {
class BarPolicyOutputData;
class Newsboard;
}  // namespace qorv::pb::entity::game::server
namespace qorv::pb::entity::game::user_data {
class Player;
}  // namespace qorv::pb::entity::game::user_data

namespace qorv::net::remote_api::contract::game::server {

namespace entity = pb::entity::game::server;

struct GameEnter : GameQuery {
    GameEnter(Callback callback, std::uint32_t serverId);
    const pb::entity::game::user_data::Player& player() const;
    const google::protobuf::RepeatedPtrField<pb::entity::game::config::GlobalConfigItem>& configs() const;

private:
    void updateInput() override;
};

struct BarPolicy : GameQuery {
    explicit BarPolicy(Callback callback);
    const entity::BarPolicyOutputData& result() const;
};

struct GetNewsboard : GameQuery {
    explicit GetNewsboard(Callback callback);
    const entity::Newsboard& result() const;
};

}  // namespace qorv::net::remote_api::contract::game::server
