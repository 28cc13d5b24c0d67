#include "sandbox/World.h"

#include <google/protobuf/text_format.h>

#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <random>

#include "Entity/Game/Config/MiscConfig.pb.h"
#include "sandbox/ArenaRanking.h"
#include "sandbox/Bots.h"
#include "sandbox/Growth.h"
#include "sandbox/LostResponses.h"
#include "sandbox/Operations.h"
#include "sandbox/Rewards.h"
#include "sandbox/Shop.h"

namespace sandbox {

using namespace qorv::pb::entity::system::passport;
using qorv::pb::entity::common::Date;
using qorv::pb::entity::game::config::ConfigMisc;

namespace {

struct ServerInfo {
    unsigned id;
    const char* name;
    GameServer::State state;
};
constexpr ServerInfo kServers[] = {
    {1, "奥林匹斯 || Olympus", GameServer::RECOMMENDED},
    {2, "斯巴达 || Sparta", GameServer::NORMAL},
    {3, "雅典 || Athens", GameServer::BUSY},
    {4, "特洛伊 || Troy", GameServer::UNAVAILABLE},
    {5, "新亚历山大 || New Alexandria", GameServer::BUSY},
    {6, "伊萨卡 || Ithaca", GameServer::NORMAL},
    {7, "底比斯 || Thebes", GameServer::NORMAL},
};

/// The initial `PlayerState` of a new player, in protobuf text format.
constexpr const char* kNewPlayerState = R"(
    player {
        status {
            energy: 50 max_energy: 50 morale: 10 max_morale: 10
            level: 1 max_level: 100 experience: 0 experience_to_levelup: 100
            vip_level: 0 is_first_time_charge: true
            arena_left_challenge_times: 5 max_arena_challenge_times: 5
            holy_water_consumed_times: 0 holy_water_max_times: 2 drum_consumed_times: 0 drum_max_times: 2
            gold_exchange_times: 0 gold_exchange_max_times: 5 charged_diamond: 0
            conditional_campaign_challenge_times_left: 3 conditional_campaign_challenge_times_max: 3
        }
        campaign { campaign_class_id: 20001 }
    }
    online_reward { total_second: 300 left_times: 5 }
)";

/// Regenerates points: adds one for every `secondsPerPoint` seconds since `lastPointAt`, up to `maxPoints`, and returns
/// the new number. Moves `lastPointAt` to the time of the last added point, or to the current time if the maximum is
/// reached.
unsigned regainPoints(unsigned points, unsigned maxPoints, unsigned secondsPerPoint, std::int64_t now,
                      std::int64_t& lastPointAt) {
    while (secondsPerPoint != 0 && points < maxPoints && lastPointAt + secondsPerPoint <= now) {
        lastPointAt += secondsPerPoint;
        ++points;
    }
    const bool wasClockSetBack = lastPointAt > now;
    if (points >= maxPoints || wasClockSetBack) lastPointAt = now;
    return points;
}

void giveStartingItems(Player& player, const Tables& tables, unsigned heroClassId) {
    constexpr unsigned kStarterPack = 17045, kYoungGuard = 1006, kBronzeSword = 2001, kHeavyBlow = 4006;
    giveItems(player, kCoin, 1000);
    giveItems(player, kDiamond, 50);
    giveItems(player, kSweepToken, 5);
    giveItems(player, kTrainPotion, 60);
    giveItems(player, kInheritPotion, 1);
    giveItems(player, kBookOfBattles, 5);
    giveLevelPackage(player, tables);
    giveItems(player, kStarterPack, 1);
    giveSouls(player, kYoungGuard, 10);               // enough to summon the hero
    giveSouls(player, heroClassId, 15);               // enough to ascend the player's own hero once
    giveEquipmentFragments(player, kBronzeSword, 7);  // enough to assemble one sword, with some left to sell
    // One skill to equip, and one to consume in an upgrade.
    for (int i = 0; i < 2; ++i) giveSkill(player, tables, kHeavyBlow);
}

/// If a new day has begun, resets all daily limits and counters.
void resetDailyCounters(const CallContext& context) {
    PlayerState& state = *context.playerState;
    const std::int64_t now = context.world.now();
    const unsigned today = calendarDay(now);
    if (state.day() == today) return;
    state.set_day(today);
    resetPurchaseLimits(state, context.world.tables);
    // Count this as a login for the daily quest, so that players who are online at midnight don't have to log in again.
    countQuestProgress(context, "game/Enter");
    resetOnlineRewards(*state.mutable_online_reward(), now);
    updateDailyUseLimits(*context.player, context.world.tables);
    giveRankReward(context);
    auto& status = *state.mutable_player()->mutable_status();
    status.clear_gold_exchange_times();
    status.set_arena_left_challenge_times(status.max_arena_challenge_times());
    status.set_conditional_campaign_challenge_times_left(status.conditional_campaign_challenge_times_max());
    status.set_holy_water_consumed_times(0);
    status.set_drum_consumed_times(0);
    for (auto& chapter : *state.mutable_player()->mutable_campaign()->mutable_chapters()) {
        for (auto& level : *chapter.mutable_levels()) {
            level.set_times(0);
            level.set_reset_times(0);
        }
    }
}

}  // namespace

Date toLocalDate(std::int64_t seconds) {
    const std::time_t time = seconds;
    std::tm localTime{};
    localtime_r(&time, &localTime);
    Date date;
    date.set_year(unsigned(localTime.tm_year + 1900));
    date.set_month(unsigned(localTime.tm_mon + 1));
    date.set_day(unsigned(localTime.tm_mday));
    date.set_hour(unsigned(localTime.tm_hour));
    date.set_minute(unsigned(localTime.tm_min));
    date.set_second(unsigned(localTime.tm_sec));
    return date;
}

unsigned calendarDay(std::int64_t seconds) {
    const Date date = toLocalDate(seconds);
    return (date.year() * 100 + date.month()) * 100 + date.day();
}

int daysSinceEpoch(std::int64_t seconds) {
    const std::time_t time = seconds;
    std::tm localTime{};
    localtime_r(&time, &localTime);
    return int((seconds + localTime.tm_gmtoff) / (24 * 60 * 60));
}

World::World(std::function<std::string(unsigned)> getServerUrl, const std::string& language)
    : tables(language == "en" ? "en" : "zh"), getServerUrl_(std::move(getServerUrl)), isEnglish_(language == "en") {
    clientUpdateInfo.set_result(qorv::pb::entity::system::package::ClientUpdateInfo::NoUpdate);
    rollPercent = [source = std::mt19937(std::random_device()())]() mutable {
        return std::uniform_real_distribution<float>(0, 100)(source);
    };
    registerGatewayHandlers(*this);
    registerGameEntryHandlers(*this);
    registerTownHandlers(*this);
    registerExchangeHandlers(*this);
    registerRewardsHandlers(*this);
    registerBattlesHandlers(*this);
    registerBloodBattleHandlers(*this);
    registerArenaHandlers(*this);
    registerTrialsHandlers(*this);
    registerGoddessesHandlers(*this);
    registerStyxFerryHandlers(*this);
    registerFriendsHandlers(*this);
    registerQuestsHandlers(*this);
    registerSettingsHandlers(*this);
    registerCampaignHandlers(*this);
    registerChestsHandlers(*this);
    registerMailsHandlers(*this);
    registerOutfitsHandlers(*this);
    registerShopHandlers(*this);
    registerFormationHandlers(*this);
    registerTrainingHandlers(*this);
    registerSoulsHandlers(*this);
    registerSkillsHandlers(*this);
    registerSoulStarsHandlers(*this);
    registerForgeHandlers(*this);
    registerSalesHandlers(*this);
    registerPaymentsHandlers(*this);
    registerActivitiesHandlers(*this);
    registerArchiveHandlers(*this);
    registerDrawsHandlers(*this);
    registerGiftsHandlers(*this);
    registerMarketsHandlers(*this);
}

std::string World::localize(std::string_view bilingualText) const {
    constexpr std::string_view kSeparator = " || ";
    const std::size_t separator = bilingualText.find(kSeparator);
    if (separator == std::string_view::npos) return std::string(bilingualText);
    return std::string(isEnglish_ ? bilingualText.substr(separator + kSeparator.size())
                                  : bilingualText.substr(0, separator));
}

const std::string* World::findFile(const std::string& name) {
    if (const auto file = files.find(name); file != files.end()) return &file->second;
    std::string replay = findMailReplay(*this, name);
    return replay.empty() ? nullptr : &(files[name] = std::move(replay));
}

void World::requireOperation(const std::string& path, const std::string& inputName, const std::string& outputName) {
    const Operation* const operation = findOperation(path);
    if (operation && operation->inputName() == inputName && operation->outputName() == outputName) return;
    std::fprintf(stderr, "sandbox/Operations.cpp has no row for \"%s\" with %s and %s.\n", path.c_str(),
                 inputName.c_str(), outputName.c_str());
    std::_Exit(1);
}

void World::handleRequest(const std::string& path, CallContext& context, const google::protobuf::MessageLite& input,
                          google::protobuf::MessageLite& output) const {
    if (context.playerState) {
        regainEnergyAndMorale(*context.playerState);
        // Update the archive (the list of everything that the player has ever owned) before the handler runs, because
        // the request may remove heroes, equipment or skills.
        updateArchive(*context.playerState);
    }
    // Operations without a handler respond with default values, but can still count towards a quest.
    const auto handler = handlers_.find(path);
    if (handler == handlers_.end()) return countQuestProgress(context, path);
    if (context.playerState) deleteOldStates(context);
    const PlayerState oldState = context.playerState ? *context.playerState : PlayerState();

    if (const StoredResponse* const storedResponse = findResponse(context)) {
        output.ParsePartialFromString(storedResponse->output());
    } else {
        // Responses report changes to the player's data as events. If this type of response has no events, leave the
        // daily reset to a later request.
        if (context.playerState && eventsOf(output)) resetDailyCounters(context);
        handler->second(context, input, output);
        const bool isSuccessful = resultCodeOf(output) == 0;
        if (isSuccessful) {
            countQuestProgress(context, path);
            if (context.player) updateAffections(*context.player, tables);
            storeResponse(context, output);
        } else if (context.playerState) {
            context.playerState->CopyFrom(oldState);
        }
    }
    if (context.playerState) addChanges(context, oldState.player(), output);
}

void World::regainEnergyAndMorale(PlayerState& state) const {
    const auto& config = tables.get<ConfigMisc>();
    auto& status = *state.mutable_player()->mutable_status();
    std::int64_t lastEnergyAt = state.energy_regained_at(), lastMoraleAt = state.morale_regained_at();
    status.set_energy(regainPoints(status.energy(), status.max_energy(), config.player_energy_regenerate_seconds(),
                                   now(), lastEnergyAt));
    status.set_morale(regainPoints(status.morale(), status.max_morale(), config.player_morale_regenerate_seconds(),
                                   now(), lastMoraleAt));
    state.set_energy_regained_at(lastEnergyAt);
    state.set_morale_regained_at(lastMoraleAt);
}

// --- Accounts

Account& World::addAccount(const std::string& userName, const std::string& password) {
    const std::string userId = "user" + std::to_string(state.accounts_size() + 1);
    Account& account = *state.add_accounts();
    account.mutable_data()->set_user_id(userId);
    account.mutable_data()->set_user_name(userName.empty() ? userId : userName);
    account.mutable_data()->set_password(password.empty() ? "secret" + userId : password);
    return account;
}

Account* World::findAccount(const std::string& userNameOrId) {
    for (Account& account : *state.mutable_accounts())
        if (account.data().user_id() == userNameOrId || account.data().user_name() == userNameOrId) return &account;
    return nullptr;
}

Account* World::findAccountByDevice(const std::string& identifier) {
    for (Account& account : *state.mutable_accounts())
        for (const std::string& device : account.devices())
            if (device == identifier) return &account;
    return nullptr;
}

qorv::pb::entity::common::Token World::createToken(Account& account) {
    state.set_last_token_number(state.last_token_number() + 1);
    // Replaces the previous token, so that a request from before this login has no effect if it arrives late.
    Login& login = *account.mutable_login();
    login.set_token("token" + std::to_string(state.last_token_number()));
    login.set_expires_at(now() + loginDuration);

    qorv::pb::entity::common::Token token;
    token.set_token(login.token());
    *token.mutable_create_time() = toLocalDate(now());
    *token.mutable_expire_time() = toLocalDate(login.expires_at());
    return token;
}

Account* World::findAccountByToken(const qorv::pb::entity::common::Token& token) {
    for (Account& account : *state.mutable_accounts())
        if (account.login().token() == token.token() && account.login().expires_at() > now()) return &account;
    return nullptr;
}

// --- Players

PlayerState& World::addPlayer(Account& account, unsigned serverId, unsigned heroClassId, const std::string& name) {
    PlayerState& playerState = *account.add_players();
    google::protobuf::TextFormat::Parser parser;
    parser.AllowPartialMessage(true);
    parser.ParseFromString(kNewPlayerState, &playerState);
    playerState.set_server_id(serverId);
    playerState.mutable_online_reward()->set_ready_at(now() + playerState.online_reward().total_second());

    Player& player = *playerState.mutable_player();
    state.set_last_player_id(state.last_player_id() + 1);
    player.mutable_status()->set_player_id(state.last_player_id());
    player.mutable_status()->set_name(name);
    player.mutable_status()->set_avatar_class_id(heroClassId);
    giveStartingItems(player, tables, heroClassId);

    const auto& firstHero = giveHero(player, tables, heroClassId);
    player.mutable_formation()->add_queue(firstHero.hero_id());
    unlockFormationSlots(player, tables);
    for (const auto& star : tables.get<ConfigMisc>().soul_star_coming_out_config())
        player.add_soul_stars()->set_type(star.type());
    // Send the mail after the formation is set up, because it contains reports of battles fought with this formation.
    sendWelcomeMails(*this, playerState);
    fillRequiredFields(playerState);
    account.set_last_server(serverId);
    return playerState;
}

PlayerState* World::findPlayer(Account& account, unsigned serverId) {
    return find(*account.mutable_players(), &PlayerState::server_id, serverId);
}

PlayerState* World::findPlayerById(unsigned serverId, unsigned playerId) {
    for (Account& account : *state.mutable_accounts()) {
        PlayerState* const player = findPlayer(account, serverId);
        if (player && player->player().status().player_id() == playerId) return player;
    }
    return nullptr;
}

bool World::isNameTaken(unsigned serverId, const std::string& name) const {
    for (const Account& account : state.accounts()) {
        const PlayerState* const player = find(account.players(), &PlayerState::server_id, serverId);
        if (player && player->player().status().name() == name) return true;
    }
    const auto hasThisName = [&](const Bot& bot) { return localize(bot.name) == name; };
    return std::any_of(specialBots().begin(), specialBots().end(), hasThisName) ||
           std::any_of(rankedBots().begin(), rankedBots().end(), hasThisName);
}

GameServerSequence World::listServers(const Account& account) const {
    GameServerSequence list;
    for (const ServerInfo& info : kServers) {
        GameServer& server = *list.add_servers();
        server.set_unique_id(info.id);
        server.set_name(localize(info.name));
        server.set_address(getServerUrl_(info.id));
        server.set_state(info.state);
        const PlayerState* const player = find(account.players(), &PlayerState::server_id, info.id);
        if (!player) continue;
        const Player::Status& status = player->player().status();
        server.mutable_summary()->set_name(status.name());
        server.mutable_summary()->set_avatar_class_id(status.avatar_class_id());
        server.mutable_summary()->set_level(status.level());
        fillRequiredFields(server);
    }
    return list;
}

}  // namespace sandbox
