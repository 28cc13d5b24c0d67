// What the servers remember: accounts, players, and how each operation changes them.
#pragma once
#include <functional>
#include <map>
#include <set>
#include <string>
#include <type_traits>

#include "Entity/Common/Token.pb.h"
#include "Entity/Game/UserData/Player.pb.h"
#include "Entity/System/Package/ClientUpdateInfo.pb.h"
#include "Entity/System/Passport/GameServerSequence.pb.h"
#include "Entity/System/Passport/UserAccount.pb.h"

namespace sandbox {

using qorv::pb::entity::game::user_data::Player;

// Reasons for a refusal.
enum Refusal { kBadSignature = 1, kBadToken = 2, kNoPlayer = 3, kWrongPassword = 4, kUnknownAccount = 101 };

struct Account {
    qorv::pb::entity::system::passport::UserAccount data;
    std::set<std::string> devices;       // identifiers by which it can be retrieved
    std::map<unsigned, Player> players;  // by game server
    unsigned lastServer = 0;
};

/// Who calls, and where.
struct Session {
    class World& world;
    unsigned serverId;
    Account* account;  // null for the gateway's calls without a token
    Player* player;    // null before it is created
};

/// Each operation has one handler, set by the part of the world that it belongs to. A handler sets what it has to say;
/// the contact result and other required fields are completed after it. It refuses by a code in the contact result.
class World {
public:
    explicit World(std::function<std::string(unsigned serverId)> addressOfServer);

    template <class Input, class Output>
    void handle(const std::string& path, std::function<void(Session&, const Input&, Output&)> handler) {
        handlers_[path] = [handler = std::move(handler)](Session& session, const google::protobuf::MessageLite& input,
                                                         google::protobuf::MessageLite& output) {
            handler(session, static_cast<const Input&>(input), static_cast<Output&>(output));
        };
    }
    void run(const std::string& path, Session& session, const google::protobuf::MessageLite& input,
             google::protobuf::MessageLite& output) const;

    Account& addAccount(const std::string& userName, const std::string& password);
    Account* findAccount(const std::string& userNameOrId);
    Account* findAccountOfDevice(const std::string& identifier);
    /// A new one. Older tokens of the account stay good.
    qorv::pb::entity::common::Token makeToken(Account& account);
    Account* accountOf(const qorv::pb::entity::common::Token& token);
    Player& addPlayer(Account& account, unsigned serverId, unsigned heroClassId, const std::string& name);
    bool isNameTaken(unsigned serverId, const std::string& name) const;
    /// As the account sees them.
    qorv::pb::entity::system::passport::GameServerSequence servers(const Account& account) const;

    /// The gateway's word on the client's version.
    qorv::pb::entity::system::package::ClientUpdateInfo update;

private:
    using Handler = std::function<void(Session&, const google::protobuf::MessageLite& input,
                                       google::protobuf::MessageLite& output)>;

    std::function<std::string(unsigned)> addressOfServer_;
    std::map<std::string, Handler> handlers_;
    std::map<std::string, Account> accounts_;    // by user id
    std::map<std::string, std::string> tokens_;  // user ids
    unsigned nextPlayerId_ = 1001;
};

// The parts of the world.
void addGateway(World& world);
void addGameEntry(World& world);

}  // namespace sandbox
