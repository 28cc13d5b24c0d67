// Accounts, players and request handlers of the simulated servers.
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
#include "sandbox/Inventory.h"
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

// Result codes for refused requests.
enum ErrorCode {
    kBadSignature = 1,
    kBadToken = 2,
    kPlayerNotFound = 3,
    kWrongPassword = 4,
    kInvalidRequest = 5,     // the client should have prevented this request
    kRequirementNotMet = 6,  // a requirement isn't met, but the client couldn't check it
    kAccountNotFound = 101
};

/// The context of one request: the game server, the account and the player.
struct CallContext {
    class World& world;
    unsigned serverId = 0;
    Account* account = nullptr;  // null for gateway requests without a token
    // Null if there is no player yet. A handler that deletes the player must set this and `player` to null.
    PlayerState* playerState = nullptr;
    Player* player = nullptr;  // the part of `playerState` that is synced to the client

    std::string idempotencyKey = {};  // empty if retries of the request are harmless
    /// The version of the player data that the client has. 0 if the client has no data for this player. Not set if the
    /// request contains no version.
    std::optional<unsigned> clientDataVersion = {};
    bool containsWholePlayer = false;  // whether the response contains the complete player instead of changes
    /// The versions of the player data before and after the changes in the response. Both are 0 if this type of
    /// response can't contain changes.
    std::pair<unsigned, unsigned> playerVersions = {};

    /// Refuses the request. All changes that the handler made to the player's state are undone. `text` is the message
    /// in Chinese and English. Omit the trailing full stop: this function adds it. For example:
    /// `context.fail(output, kInvalidRequest, "金币不足 || Not enough coins")`
    template <class Output>
    void fail(Output& output, int code, const char* text) const;
};

/// The accounts and players of all servers, and the handlers of their requests.
///
/// Each operation has at most one handler, registered by one of the `register...()` functions below. A handler fills in
/// the response's data; missing required fields get default values afterwards. Changes to the player's state are saved.
/// Those to `CallContext::player` are also sent to the client automatically, as events in this response or a later one.
class World {
public:
    World(std::function<std::string(unsigned serverId)> getServerUrl, const std::string& language);

    template <class Input, class Output>
    void registerHandler(const std::string& path, std::function<void(CallContext&, const Input&, Output&)> handler) {
        requireOperation(path, Input().GetTypeName(), Output().GetTypeName());
        handlers_[path] = [handler = std::move(handler)](CallContext& context,
                                                         const google::protobuf::MessageLite& input,
                                                         google::protobuf::MessageLite& output) {
            handler(context, static_cast<const Input&>(input), static_cast<Output&>(output));
        };
    }
    /// Registers a handler for an operation that needs a player. If the account has no player on the server, the
    /// request is refused without calling the handler.
    template <class Input, class Output>
    void registerPlayerHandler(const std::string& path,
                               std::function<void(CallContext&, const Input&, Output&)> handler) {
        registerHandler<Input, Output>(
            path, [handler = std::move(handler)](CallContext& context, const Input& input, Output& output) {
                if (!context.player) return context.fail(output, kPlayerNotFound, "角色不存在 || Character not found");
                handler(context, input, output);
            });
    }
    /// Handles a request. If an earlier request had the same idempotency key, repeats its response without running the
    /// handler.
    void handleRequest(const std::string& path, CallContext& context, const google::protobuf::MessageLite& input,
                       google::protobuf::MessageLite& output) const;

    Account& addAccount(const std::string& userName, const std::string& password);
    Account* findAccount(const std::string& userNameOrId);
    Account* findAccountByDevice(const std::string& identifier);
    /// Creates a login token. The account's previous token becomes invalid.
    qorv::pb::entity::common::Token createToken(Account& account);
    Account* findAccountByToken(const qorv::pb::entity::common::Token& token);

    PlayerState& addPlayer(Account& account, unsigned serverId, unsigned heroClassId, const std::string& name);
    /// Returns null if the account has no player on this server.
    static PlayerState* findPlayer(Account& account, unsigned serverId);
    /// Returns the real player with this ID, or null if there is none. Doesn't find bots.
    PlayerState* findPlayerById(unsigned serverId, unsigned playerId);
    /// Whether a real player or a bot on this server already has the name.
    bool isNameTaken(unsigned serverId, const std::string& name) const;
    /// Returns all game servers, with a summary of the account's player on each one.
    qorv::pb::entity::system::passport::GameServerSequence listServers(const Account& account) const;

    /// Returns the Chinese or the English part of a text like "中文 || English", depending on the world's language.
    std::string localize(std::string_view bilingualText) const;

    /// Files that clients can download, by name.
    std::map<std::string, std::string> files;
    /// Returns the contents of the file with this name, or null if there is none. Also finds the replays that mail
    /// messages link to.
    const std::string* findFile(const std::string& name);
    std::function<std::string(const std::string& name)> getFileUrl = [](const std::string& name) { return name; };

    /// Everything that is saved between runs.
    WorldState state;
    const Tables tables;
    /// Returns the current Unix time in seconds.
    std::function<std::int64_t()> now = [] { return std::int64_t(std::time(nullptr)); };
    /// Returns a random number from 0 to 100. An action succeeds if the number is lower than its chance in percent.
    std::function<float()> rollPercent;
    std::int64_t loginDuration = 24 * 60 * 60;  // seconds until a login token expires

    /// The response to the client's version check.
    qorv::pb::entity::system::package::ClientUpdateInfo clientUpdateInfo;
    qorv::pb::entity::game::server::Newsboard newsboard;

private:
    using Handler = std::function<void(CallContext&, const google::protobuf::MessageLite& input,
                                       google::protobuf::MessageLite& output)>;
    /// Ends the process with an error message if no operation has this path and these message types.
    static void requireOperation(const std::string& path, const std::string& inputName, const std::string& outputName);
    /// Adds the energy and morale points that the player has regained over time.
    void regainEnergyAndMorale(PlayerState& state) const;

    std::function<std::string(unsigned)> getServerUrl_;
    bool isEnglish_;
    std::map<std::string, Handler> handlers_;
};

template <class Output>
void CallContext::fail(Output& output, int code, const char* text) const {
    output.mutable_contact()->set_code(code);
    output.mutable_contact()->set_text(world.localize(text) + world.localize("。 || ."));
}

/// Converts a Unix timestamp to the local date and time.
qorv::pb::entity::common::Date toLocalDate(std::int64_t seconds);
/// Converts a Unix timestamp to the local date, as a number such as 20240131.
unsigned calendarDay(std::int64_t seconds);
/// Converts a Unix timestamp to the number of days since 1970-01-01, in local time. Used to compute weeks and the
/// number of days between two dates.
int daysSinceEpoch(std::int64_t seconds);

/// Called after each successful request. Updates the daily quests that the request counts towards, if any.
void countQuestProgress(const CallContext& context, const std::string& path);

/// Sends a new player one mail message of each kind.
void sendWelcomeMails(const World& world, PlayerState& recipient);
/// Sends a mail message to a player who was attacked. It contains a link to the battle's replay.
void sendAttackReport(World& world, PlayerState& recipient, const Player& attacker,
                      const qorv::pb::entity::game::battle_data::Replay& replay);
/// Returns the contents of the replay file that a mail message links to. Empty if no message links to this file.
std::string findMailReplay(World& world, const std::string& fileName);

/// Updates the player's archive: the list of all heroes, equipment and skills that the player has ever owned.
void updateArchive(PlayerState& state);

/// Applies the attribute gains from equipment upgrades to the heroes who wear the equipment.
void applyForgeBonuses(PlayerState& state);

/// Opens a pack from the player's backpack. Packs attached to mail messages are opened in `Mail.cpp`.
void openPackItem(const CallContext& context, unsigned itemClassId,
                  qorv::pb::contract::game::user_data::PackageOpenOutput& output);

/// Returns the number of activities (limited-time events) in which the player can do something now.
unsigned countAvailableActivities(const CallContext& context);

/// Credits the diamonds for each paid order once. Reports the status of the orders in `result`.
void creditOrders(const CallContext& context, const qorv::pb::entity::game::user_data::DataSyncInputData& request,
                  qorv::pb::entity::game::user_data::DataSyncOutputData& result);
/// Starts the tutorial step in which the player recruits a hero, if the player has won the first two battles. Restarts
/// the step each time the player enters the game, until the player has recruited a hero.
void startDrawTutorial(const CallContext& context, qorv::pb::entity::game::event_data::EventList& events,
                       bool isEnteringGame);
/// Starts the tutorial step in which the player claims a gift, if the formation contains at least two heroes. Restarts
/// the step each time the player enters the game, until the player has opened the first gift.
void startGiftTutorial(const CallContext& context, qorv::pb::entity::game::event_data::EventList& events,
                       bool isEnteringGame);

// Each of these functions registers the request handlers for one part of the game.
void registerGatewayHandlers(World& world);
void registerGameEntryHandlers(World& world);
void registerTownHandlers(World& world);
void registerExchangeHandlers(World& world);
void registerRewardsHandlers(World& world);
void registerBattlesHandlers(World& world);
void registerBloodBattleHandlers(World& world);
void registerArenaHandlers(World& world);
void registerTrialsHandlers(World& world);
void registerGoddessesHandlers(World& world);
void registerStyxFerryHandlers(World& world);
void registerFriendsHandlers(World& world);
void registerQuestsHandlers(World& world);
void registerSettingsHandlers(World& world);
void registerCampaignHandlers(World& world);
void registerChestsHandlers(World& world);
void registerMailsHandlers(World& world);
void registerOutfitsHandlers(World& world);
void registerShopHandlers(World& world);
void registerFormationHandlers(World& world);
void registerTrainingHandlers(World& world);
void registerSoulsHandlers(World& world);
void registerSkillsHandlers(World& world);
void registerSoulStarsHandlers(World& world);
void registerForgeHandlers(World& world);
void registerSalesHandlers(World& world);
void registerPaymentsHandlers(World& world);
void registerActivitiesHandlers(World& world);
void registerArchiveHandlers(World& world);
void registerDrawsHandlers(World& world);
void registerGiftsHandlers(World& world);
void registerMarketsHandlers(World& world);

}  // namespace sandbox
