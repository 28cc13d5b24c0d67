#include "sandbox/World.h"

#include <google/protobuf/text_format.h>

#include "sandbox/Operations.h"

namespace sandbox {

using namespace qorv::pb::entity::system::passport;

namespace {

struct ServerFacts {
    unsigned id;
    const char* name;
    GameServer::State state;
};
constexpr ServerFacts kServers[] = {
    {1, "奥林匹斯", GameServer::RECOMMENDED},
    {2, "斯巴达", GameServer::NORMAL},
    {3, "雅典", GameServer::BUSY},
    {4, "特洛伊", GameServer::UNAVAILABLE},
    {5, "New Alexandria", GameServer::BUSY},
    {6, "伊萨卡", GameServer::NORMAL},
    {7, "底比斯", GameServer::NORMAL},
};

constexpr const char* kNewPlayer = R"(
    status {
        energy: 50 max_energy: 50 morale: 10 max_morale: 10
        level: 1 max_level: 100 experience: 0 experience_to_levelup: 100
        vip_level: 0 is_first_time_charge: true
        arena_left_challenge_times: 5 max_arena_challenge_times: 5
        holy_water_consumed_times: 0 holy_water_max_times: 2 drum_consumed_times: 0 drum_max_times: 2
        gold_exchange_times: 0 gold_exchange_max_times: 5 charged_diamond: 0
        conditional_campaign_challenge_times_left: 3 conditional_campaign_challenge_times_max: 3
    }
    formation { queue: [1, 0, 0, 0, 0, 0, 0, 0] }
    storage {
        storage_hero { heroes {
            hero_id: 1 level: 1 experience: 0 surmount_level: 0
            status {
                health: 300 max_health: 300 mana: 100 max_mana: 100
                attack: 60 speed: 20 defense: 30 intelligence: 10 potential: 0
            }
        } }
        storage_item { items { item_class_id: 17001 quantity: 1000 } items { item_class_id: 17002 quantity: 50 } }
    }
    campaign { campaign_class_id: 20001 }
)";

}  // namespace

World::World(std::function<std::string(unsigned)> addressOfServer) : addressOfServer_(std::move(addressOfServer)) {
    update.set_result(qorv::pb::entity::system::package::ClientUpdateInfo::NoUpdate);
    addGateway(*this);
    addGameEntry(*this);
}

void World::run(const std::string& path, Session& session, const google::protobuf::MessageLite& input,
                google::protobuf::MessageLite& output) const {
    const auto handler = handlers_.find(path);
    if (handler != handlers_.end()) handler->second(session, input, output);
}

Account& World::addAccount(const std::string& userName, const std::string& password) {
    const std::string id = "user" + std::to_string(accounts_.size() + 1);
    Account& account = accounts_[id];
    account.data.set_user_id(id);
    account.data.set_user_name(userName.empty() ? id : userName);
    account.data.set_password(password.empty() ? "secret" + id : password);
    return account;
}

Account* World::findAccount(const std::string& userNameOrId) {
    for (auto& [id, account] : accounts_)
        if (id == userNameOrId || account.data.user_name() == userNameOrId) return &account;
    return nullptr;
}

Account* World::findAccountOfDevice(const std::string& identifier) {
    for (auto& [id, account] : accounts_)
        if (account.devices.contains(identifier)) return &account;
    return nullptr;
}

qorv::pb::entity::common::Token World::makeToken(Account& account) {
    qorv::pb::entity::common::Token token;
    token.set_token("token" + std::to_string(tokens_.size() + 1));
    complete(token);
    tokens_[token.token()] = account.data.user_id();
    return token;
}

Account* World::accountOf(const qorv::pb::entity::common::Token& token) {
    const auto owner = tokens_.find(token.token());
    return owner == tokens_.end() ? nullptr : &accounts_.at(owner->second);
}

Player& World::addPlayer(Account& account, unsigned serverId, unsigned heroClassId, const std::string& name) {
    Player& player = account.players[serverId];
    google::protobuf::TextFormat::Parser parser;
    parser.AllowPartialMessage(true);
    parser.ParseFromString(kNewPlayer, &player);
    player.mutable_status()->set_player_id(nextPlayerId_++);
    player.mutable_status()->set_name(name);
    player.mutable_status()->set_avatar_class_id(heroClassId);
    player.mutable_storage()->mutable_storage_hero()->mutable_heroes(0)->set_hero_class_id(heroClassId);
    complete(player);
    account.lastServer = serverId;
    return player;
}

bool World::isNameTaken(unsigned serverId, const std::string& name) const {
    for (const auto& [id, account] : accounts_) {
        const auto player = account.players.find(serverId);
        if (player != account.players.end() && player->second.status().name() == name) return true;
    }
    return false;
}

GameServerSequence World::servers(const Account& account) const {
    GameServerSequence list;
    for (const ServerFacts& facts : kServers) {
        GameServer& server = *list.add_servers();
        server.set_unique_id(facts.id);
        server.set_name(facts.name);
        server.set_address(addressOfServer_(facts.id));
        server.set_state(facts.state);
        const auto player = account.players.find(facts.id);
        if (player == account.players.end()) continue;
        server.mutable_summary()->set_name(player->second.status().name());
        server.mutable_summary()->set_avatar_class_id(player->second.status().avatar_class_id());
        server.mutable_summary()->set_level(player->second.status().level());
        complete(server);
    }
    return list;
}

}  // namespace sandbox
