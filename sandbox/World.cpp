#include "sandbox/World.h"

#include <google/protobuf/text_format.h>
#include <google/protobuf/util/message_differencer.h>

#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <random>

#include "Entity/Game/Config/MiscConfig.pb.h"
#include "sandbox/Bots.h"
#include "sandbox/Growth.h"
#include "sandbox/Ladder.h"
#include "sandbox/LostResponses.h"
#include "sandbox/Operations.h"
#include "sandbox/Rewards.h"
#include "sandbox/Shop.h"

namespace sandbox {

using namespace qorv::pb::entity::system::passport;
using google::protobuf::util::MessageDifferencer;
using qorv::pb::entity::common::Date;
using qorv::pb::entity::game::config::ConfigMisc;

namespace {

struct ServerFacts {
    unsigned id;
    const char* name;
    GameServer::State state;
};
constexpr ServerFacts kServers[] = {
    {1, "奥林匹斯 || Olympus", GameServer::RECOMMENDED},
    {2, "斯巴达 || Sparta", GameServer::NORMAL},
    {3, "雅典 || Athens", GameServer::BUSY},
    {4, "特洛伊 || Troy", GameServer::UNAVAILABLE},
    {5, "新亚历山大 || New Alexandria", GameServer::BUSY},
    {6, "伊萨卡 || Ithaca", GameServer::NORMAL},
    {7, "底比斯 || Thebes", GameServer::NORMAL},
};

constexpr const char* kNewPlayer = R"(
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

/// Returns `value` plus one point for each full interval since `at`, up to `max`. Moves `at` to the end of the last
/// full interval, or to the current time if the maximum is reached.
unsigned recovered(unsigned value, unsigned max, unsigned interval, std::int64_t now, std::int64_t& at) {
    for (; interval != 0 && value < max && at + interval <= now; ++value) at += interval;
    if (value >= max || at > now) at = now;
    return value;
}

/// If a new day has begun, resets everything that is limited per day.
void beginDay(const CallContext& context) {
    PlayerState& state = *context.state;
    const std::int64_t now = context.world.now();
    const unsigned today = dayOf(now);
    if (state.day() == today) return;
    state.set_day(today);
    renewStock(state, context.world.tables);
    // Players who are still in the game at midnight don't have to log in again for the login quest.
    countForQuests(context, "game/Enter");
    renewOnlineRewards(*state.mutable_online_reward(), now);
    renewDailyLimits(*context.player, context.world.tables);
    payRank(context);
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

Date dateOf(std::int64_t seconds) {
    const std::time_t time = seconds;
    std::tm parts{};
    localtime_r(&time, &parts);
    Date date;
    date.set_year(unsigned(parts.tm_year + 1900));
    date.set_month(unsigned(parts.tm_mon + 1));
    date.set_day(unsigned(parts.tm_mday));
    date.set_hour(unsigned(parts.tm_hour));
    date.set_minute(unsigned(parts.tm_min));
    date.set_second(unsigned(parts.tm_sec));
    return date;
}

unsigned dayOf(std::int64_t seconds) {
    const Date date = dateOf(seconds);
    return (date.year() * 100 + date.month()) * 100 + date.day();
}

int dayNumber(std::int64_t seconds) {
    const std::time_t time = seconds;
    std::tm parts{};
    localtime_r(&time, &parts);
    return int((seconds + parts.tm_gmtoff) / (24 * 60 * 60));
}

World::World(std::function<std::string(unsigned)> addressOfServer, const std::string& language)
    : tables(language == "en" ? "en" : "zh"),
      addressOfServer_(std::move(addressOfServer)),
      isEnglish_(language == "en") {
    update.set_result(qorv::pb::entity::system::package::ClientUpdateInfo::NoUpdate);
    rollPercent = [source = std::mt19937(std::random_device()())]() mutable {
        return std::uniform_real_distribution<float>(0, 100)(source);
    };
    addGateway(*this);
    addGameEntry(*this);
    addTown(*this);
    addExchange(*this);
    addRewards(*this);
    addBattles(*this);
    addBloodBattle(*this);
    addArena(*this);
    addTrials(*this);
    addGoddesses(*this);
    addStyxFerry(*this);
    addFriends(*this);
    addQuests(*this);
    addSettings(*this);
    addCampaign(*this);
    addChests(*this);
    addMails(*this);
    addOutfits(*this);
    addShop(*this);
    addFormation(*this);
    addTraining(*this);
    addSouls(*this);
    addSkills(*this);
    addSoulStars(*this);
    addForge(*this);
    addSales(*this);
    addPayments(*this);
    addActivities(*this);
    addArchive(*this);
    addDraws(*this);
    addGifts(*this);
    addMarkets(*this);
}

std::string World::text(std::string_view inBothLanguages) const {
    constexpr std::string_view kBetween = " || ";
    const std::size_t middle = inBothLanguages.find(kBetween);
    if (middle == std::string_view::npos) return std::string(inBothLanguages);
    return std::string(isEnglish_ ? inBothLanguages.substr(middle + kBetween.size())
                                  : inBothLanguages.substr(0, middle));
}

const std::string* World::findFile(const std::string& name) {
    if (const auto file = files.find(name); file != files.end()) return &file->second;
    std::string battle = battleOfMail(*this, name);
    return battle.empty() ? nullptr : &(files[name] = std::move(battle));
}

void World::requireOperation(const std::string& path, const std::string& input, const std::string& output) {
    const Operation* const operation = findOperation(path);
    if (operation && operation->inputName() == input && operation->outputName() == output) return;
    std::fprintf(stderr, "sandbox/Operations.cpp has no row for \"%s\" with %s and %s.\n", path.c_str(), input.c_str(),
                 output.c_str());
    std::_Exit(1);
}

void World::run(const std::string& path, CallContext& context, const google::protobuf::MessageLite& input,
                google::protobuf::MessageLite& output) const {
    if (context.state) {
        recover(*context.state);
        rememberMet(*context.state);
    }
    const auto handler = handlers_.find(path);
    if (handler == handlers_.end()) return countForQuests(context, path);
    if (context.state) deleteOldStates(context);
    const PlayerState before = context.state ? *context.state : PlayerState();

    if (const StoredResponse* const kept = findResponse(context)) {
        output.ParsePartialFromString(kept->output());
    } else {
        // A new day changes the player's data. Only responses with events can report this to the client.
        if (context.state && eventsOf(output)) beginDay(context);
        handler->second(context, input, output);
        if (codeOf(output) == 0) {
            countForQuests(context, path);
            if (context.player) renewBonds(*context.player, tables);
            // If the request changed nothing, its response isn't stored: a retry runs the handler again and returns
            // current data.
            if (!context.state || !MessageDifferencer::Equals(*context.state, before)) storeResponse(context, output);
        } else if (context.state) {
            context.state->CopyFrom(before);
        }
    }
    if (context.state) addChanges(context, before.player(), output);
}

void World::recover(PlayerState& state) const {
    const auto& config = tables.get<ConfigMisc>();
    auto& status = *state.mutable_player()->mutable_status();
    std::int64_t energyAt = state.energy_at(), moraleAt = state.morale_at();
    status.set_energy(
        recovered(status.energy(), status.max_energy(), config.player_energy_regenerate_seconds(), now(), energyAt));
    status.set_morale(
        recovered(status.morale(), status.max_morale(), config.player_morale_regenerate_seconds(), now(), moraleAt));
    state.set_energy_at(energyAt);
    state.set_morale_at(moraleAt);
}

// --- Accounts

Account& World::addAccount(const std::string& userName, const std::string& password) {
    const std::string id = "user" + std::to_string(state.accounts_size() + 1);
    Account& account = *state.add_accounts();
    account.mutable_data()->set_user_id(id);
    account.mutable_data()->set_user_name(userName.empty() ? id : userName);
    account.mutable_data()->set_password(password.empty() ? "secret" + id : password);
    return account;
}

Account* World::findAccount(const std::string& userNameOrId) {
    for (Account& account : *state.mutable_accounts())
        if (account.data().user_id() == userNameOrId || account.data().user_name() == userNameOrId) return &account;
    return nullptr;
}

Account* World::findAccountOfDevice(const std::string& identifier) {
    for (Account& account : *state.mutable_accounts())
        for (const std::string& device : account.devices())
            if (device == identifier) return &account;
    return nullptr;
}

qorv::pb::entity::common::Token World::makeToken(Account& account) {
    eraseIf(*account.mutable_logins(), [&](const Login& login) { return login.ends_at() <= now(); });
    state.set_last_login(state.last_login() + 1);
    Login& login = *account.add_logins();
    login.set_token("token" + std::to_string(state.last_login()));
    login.set_ends_at(now() + loginLasts);

    qorv::pb::entity::common::Token token;
    token.set_token(login.token());
    *token.mutable_create_time() = dateOf(now());
    *token.mutable_expire_time() = dateOf(login.ends_at());
    return token;
}

Account* World::accountOf(const qorv::pb::entity::common::Token& token) {
    for (Account& account : *state.mutable_accounts()) {
        const Login* const login = find(account.logins(), &Login::token, token.token());
        if (login && login->ends_at() > now()) return &account;
    }
    return nullptr;
}

// --- Players

PlayerState& World::addPlayer(Account& account, unsigned serverId, unsigned heroClassId, const std::string& name) {
    PlayerState& added = *account.add_players();
    google::protobuf::TextFormat::Parser parser;
    parser.AllowPartialMessage(true);
    parser.ParseFromString(kNewPlayer, &added);
    added.set_server_id(serverId);
    added.mutable_online_reward()->set_ready_at(now() + added.online_reward().total_second());

    Player& player = *added.mutable_player();
    state.set_last_player_id(state.last_player_id() + 1);
    player.mutable_status()->set_player_id(state.last_player_id());
    player.mutable_status()->set_name(name);
    player.mutable_status()->set_avatar_class_id(heroClassId);
    giveItems(player, kCoin, 1000);
    giveItems(player, kDiamond, 50);
    giveItems(player, kSweepToken, 5);
    giveItems(player, kTrainPotion, 60);
    giveItems(player, kInheritPotion, 1);
    giveItems(player, kBookOfBattles, 5);
    giveLevelPackage(player, tables);
    constexpr unsigned kStarterPack = 17045;
    giveItems(player, kStarterPack, 1);
    constexpr unsigned kYoungGuard = 1006;
    giveSouls(player, kYoungGuard, 10);  // enough to summon the hero
    giveSouls(player, heroClassId, 15);  // enough to ascend the player's own hero once

    constexpr unsigned kBronzeSword = 2001;
    giveFragments(player, kBronzeSword, 7);  // enough to assemble one sword, with some left to sell
    constexpr unsigned kHeavyBlow = 4006;
    // One skill to equip, and one to use up in an upgrade.
    for (int one = 0; one < 2; ++one) giveSkill(player, tables, kHeavyBlow);

    const auto& config = tables.get<ConfigMisc>();
    player.mutable_formation()->add_queue(giveHero(player, tables, heroClassId).hero_id());
    for (const auto& open : config.player_formation_config())
        while (open.enabled_level() <= 1 && player.formation().queue_size() < int(open.formation_length()))
            player.mutable_formation()->add_queue(0);
    for (const auto& star : config.soul_star_coming_out_config()) player.add_soul_stars()->set_type(star.type());
    // Must come after the formation is set up: the mail contains reports of battles fought with it.
    sendFirstMails(*this, added);
    fillRequiredFields(added);
    account.set_last_server(serverId);
    return added;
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
    const auto isCalledSo = [&](const Bot& bot) { return text(bot.name) == name; };
    return std::any_of(bots().begin(), bots().end(), isCalledSo) ||
           std::any_of(rivals().begin(), rivals().end(), isCalledSo);
}

GameServerSequence World::servers(const Account& account) const {
    GameServerSequence list;
    for (const ServerFacts& facts : kServers) {
        GameServer& server = *list.add_servers();
        server.set_unique_id(facts.id);
        server.set_name(text(facts.name));
        server.set_address(addressOfServer_(facts.id));
        server.set_state(facts.state);
        const PlayerState* const player = find(account.players(), &PlayerState::server_id, facts.id);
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
