// What the servers do: accounts, players, and how each operation changes them.
#pragma once
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "Entity/Common/Token.pb.h"
#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/Server/Newsboard.pb.h"
#include "Entity/System/Package/ClientUpdateInfo.pb.h"
#include "Entity/System/Passport/GameServerSequence.pb.h"
#include "State.pb.h"
#include "sandbox/Possessions.h"
#include "sandbox/Tables.h"

namespace qorv::pb::contract::game::user_data {
class PackageOpenOutput;
}
namespace qorv::pb::entity::game::event_data {
class EventList;
}
namespace qorv::pb::entity::game::user_data {
class DataSyncInputData;
class DataSyncOutputData;
}  // namespace qorv::pb::entity::game::user_data

namespace sandbox {

// Reasons for a refusal.
enum Refusal {
    kBadSignature = 1,
    kBadToken = 2,
    kNoPlayer = 3,
    kWrongPassword = 4,
    kNotPossible = 5,       // what the client should have caught
    kSomethingMissing = 6,  // what the player can find out by trying
    kUnknownAccount = 101
};

/// Who calls, and where.
struct Session {
    class World& world;
    unsigned serverId = 0;
    Account* account = nullptr;    // for the gateway's calls without a token
    PlayerState* state = nullptr;  // before the player is created. A handler that deletes it sets this to null
    Player* player = nullptr;      // the part of it that the client holds too

    // From and for the HTTP headers.
    std::string idempotencyKey = {};
    /// Of the player that the client holds; 0 if it doesn't know. Without a value the client doesn't count versions.
    std::optional<unsigned> clientVersion = {};
    bool tellsWholePlayer = false;  // the response includes the whole player, not only his changes
    /// The response's changes lead from the first version to the second one. Both are 0 if it can't include changes.
    std::pair<unsigned, unsigned> versions = {};

    /// Whatever the handler has changed in the player until then is taken back, and the client is told what he has. The
    /// text is in both languages, and gets its full stop here:
    /// `session.refuse(output, kNotPossible, "金币不足 || Not enough coins")`.
    template <class Output>
    void refuse(Output& output, int code, const char* text) const;
};

/// Each operation has one handler, set by the part of the world that it belongs to. A handler sets what it has to say;
/// required fields are completed after it. What it changes in the player needs no word: that is found, kept, and told
/// among the events of the answer, if it has such a list.
class World {
public:
    World(std::function<std::string(unsigned serverId)> addressOfServer, const std::string& language);

    template <class Input, class Output>
    void handle(const std::string& path, std::function<void(Session&, const Input&, Output&)> handler) {
        requireOperation(path, Input().GetTypeName(), Output().GetTypeName());
        handlers_[path] = [handler = std::move(handler)](Session& session, const google::protobuf::MessageLite& input,
                                                         google::protobuf::MessageLite& output) {
            handler(session, static_cast<const Input&>(input), static_cast<Output&>(output));
        };
    }
    /// The same for what only a player can ask for: whoever has none is refused.
    template <class Input, class Output>
    void handleForPlayer(const std::string& path, std::function<void(Session&, const Input&, Output&)> handler) {
        handle<Input, Output>(path,
                              [handler = std::move(handler)](Session& session, const Input& input, Output& output) {
                                  if (!session.player)
                                      return session.refuse(output, kNoPlayer, "角色不存在 || There is no such hero");
                                  handler(session, input, output);
                              });
    }
    /// A request with the idempotency key of an earlier one gets the same response, without running the handler again.
    void run(const std::string& path, Session& session, const google::protobuf::MessageLite& input,
             google::protobuf::MessageLite& output) const;

    Account& addAccount(const std::string& userName, const std::string& password);
    Account* findAccount(const std::string& userNameOrId);
    Account* findAccountOfDevice(const std::string& identifier);
    /// A new one. Older tokens of the account stay good until they end; to end them all, clear its `logins`.
    qorv::pb::entity::common::Token makeToken(Account& account);
    Account* accountOf(const qorv::pb::entity::common::Token& token);

    PlayerState& addPlayer(Account& account, unsigned serverId, unsigned heroClassId, const std::string& name);
    /// Null when the account has none there.
    static PlayerState* findPlayer(Account& account, unsigned serverId);
    /// Whoever plays him; null when nobody does.
    PlayerState* findPlayerById(unsigned serverId, unsigned playerId);
    /// Also by somebody whom nobody plays.
    bool isNameTaken(unsigned serverId, const std::string& name) const;
    /// As the account sees them.
    qorv::pb::entity::system::passport::GameServerSequence servers(const Account& account) const;

    /// The part of "中文 || English" that the players read.
    std::string text(std::string_view inBothLanguages) const;

    /// To download, by name.
    std::map<std::string, std::string> files;
    /// Null when there is none. The battle behind a mail is made when it is wanted.
    const std::string* findFile(const std::string& name);
    std::function<std::string(const std::string& name)> addressOfFile = [](const std::string& name) { return name; };

    /// All that is kept from one run to the next.
    WorldState state;
    const Tables tables;
    /// Seconds since 1970.
    std::function<std::int64_t()> now = [] { return std::int64_t(std::time(nullptr)); };
    /// From 0 to 100, for what may fail.
    std::function<float()> luck;
    std::int64_t loginLasts = 24 * 60 * 60;  // seconds

    /// The gateway's word on the client's version.
    qorv::pb::entity::system::package::ClientUpdateInfo update;
    qorv::pb::entity::game::server::Newsboard newsboard;

private:
    using Handler = std::function<void(Session&, const google::protobuf::MessageLite& input,
                                       google::protobuf::MessageLite& output)>;
    /// Ends the process when no call could reach the handler, or one would bring it another message.
    static void requireOperation(const std::string& path, const std::string& input, const std::string& output);
    /// Energy and morale come back with time.
    void recover(PlayerState& player) const;

    std::function<std::string(unsigned)> addressOfServer_;
    bool isEnglish_;
    std::map<std::string, Handler> handlers_;
};

template <class Output>
void Session::refuse(Output& output, int code, const char* text) const {
    output.mutable_contact()->set_code(code);
    output.mutable_contact()->set_text(world.text(text) + world.text("。 || ."));
}

/// In local time.
qorv::pb::entity::common::Date dateOf(std::int64_t seconds);
/// The same day, as 20240131.
unsigned dayOf(std::int64_t seconds);
/// The same day again, by its place among all days: how many lie between two of them, and in which week it is.
int dayNumber(std::int64_t seconds);

/// An operation has succeeded: some are what the day's quests ask for.
void countForQuests(const Session& session, const std::string& path);

/// More of them than a client keeps, of every kind.
void sendFirstMails(const World& world, PlayerState& to);
/// Tells a player who has attacked him, and keeps the battle for him.
void reportAttack(World& world, PlayerState& to, const Player& attacker,
                  const qorv::pb::entity::game::battle_data::Replay& battle);
/// The file that a mail tells of, made anew; empty when there is no such mail.
std::string makeBattleOfMail(World& world, const std::string& fileName);

/// What the player has now stays in his archive, also when he parts with it.
void rememberMet(PlayerState& state);

/// What enhanced pieces give reaches those who wear them.
void settleForge(PlayerState& state);

/// One that the player carries.
void openOwnPack(const Session& session, unsigned itemClassId,
                 qorv::pb::contract::game::user_data::PackageOpenOutput& output);

/// In how many activities something waits for the player.
unsigned countActivitiesToDo(const Session& session);

/// Each order that the channel has told to be paid brings its diamonds once.
void creditOrders(const Session& session, const qorv::pb::entity::game::user_data::DataSyncInputData& asked,
                  qorv::pb::entity::game::user_data::DataSyncOutputData& result);
/// Who can fight and equip his hero is led to the shop for another one. He is told once, and at each entry until then.
void teachToDraw(const Session& session, qorv::pb::entity::game::event_data::EventList& events, bool isEntering);
/// Whoever has two heroes in his team is led to the activities in the same way, until he has taken his first gift.
void teachToTakeGifts(const Session& session, qorv::pb::entity::game::event_data::EventList& events, bool isEntering);

// The parts of the world.
void addGateway(World& world);
void addGameEntry(World& world);
void addTown(World& world);
void addExchange(World& world);
void addRewards(World& world);
void addBattles(World& world);
void addBloodBattle(World& world);
void addArena(World& world);
void addTrials(World& world);
void addGoddesses(World& world);
void addStyxFerry(World& world);
void addFriends(World& world);
void addQuests(World& world);
void addSettings(World& world);
void addCampaign(World& world);
void addChests(World& world);
void addMails(World& world);
void addOutfits(World& world);
void addShop(World& world);
void addFormation(World& world);
void addTraining(World& world);
void addSouls(World& world);
void addSkills(World& world);
void addSoulStars(World& world);
void addForge(World& world);
void addSales(World& world);
void addPayments(World& world);
void addActivities(World& world);
void addArchive(World& world);
void addDraws(World& world);
void addGifts(World& world);
void addMarkets(World& world);

}  // namespace sandbox
