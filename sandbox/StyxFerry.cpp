// The Styx ferry activity (a limited-time event): players ship chests of goods across the river and can rob the boats
// of other players.
#include "Contract/Game/Activity/StyxEnterInput.pb.h"
#include "Contract/Game/Activity/StyxEnterOutput.pb.h"
#include "Contract/Game/Activity/StyxFerryInput.pb.h"
#include "Contract/Game/Activity/StyxFerryOutput.pb.h"
#include "Contract/Game/Activity/StyxReachInput.pb.h"
#include "Contract/Game/Activity/StyxReachOutput.pb.h"
#include "Contract/Game/Activity/StyxRobInput.pb.h"
#include "Contract/Game/Activity/StyxRobOutput.pb.h"
#include "Contract/Game/Activity/StyxTreasureBoxGainInput.pb.h"
#include "Contract/Game/Activity/StyxTreasureBoxGainOutput.pb.h"
#include "Contract/Game/Activity/StyxTreasureBoxListInput.pb.h"
#include "Contract/Game/Activity/StyxTreasureBoxListOutput.pb.h"
#include "Contract/Game/Activity/StyxTreasureBoxOpenInput.pb.h"
#include "Contract/Game/Activity/StyxTreasureBoxOpenOutput.pb.h"
#include "sandbox/Battles.h"
#include "sandbox/Bots.h"

namespace sandbox {

using namespace qorv::pb::contract::game::activity;
using namespace qorv::pb::entity::common;
using namespace qorv::pb::entity::game::activity;
using qorv::pb::entity::game::battle_data::Replay;

namespace {

constexpr std::int64_t kJourneySeconds = 60, kSeasonSeconds = 3 * 24 * 60 * 60;
constexpr unsigned kFreeReplacements = 2, kReplacementPrice = 10, kSpeedUpPrice = 15;

struct CargoItem {
    LootedType type;
    unsigned classId, count;
};
struct Cargo {
    StyxTreasureBoxType chestType;
    std::vector<CargoItem> items;  // most valuable first; robbers take the first ones
};
const Cargo kCargos[] = {
    {WOODEN, {{ITEM, 17005, 3}, {ITEM, kCoin, 2000}}},
    {SILVER, {{SOUL, 1008, 5}, {EQUIPMENT, 2012, 1}, {SKILL, 4006, 1}, {ITEM, 17007, 1}}},
    {BRONZED, {{EQUIPMENT, 2009, 1}, {ITEM, 17042, 2}, {ITEM, kCoin, 4000}}},
    {GOLDEN, {{HERO, 1007, 1}, {SOUL, 1011, 3}, {SKILL, 4008, 1}, {ITEM, kDiamond, 30}}},
};
/// Returns the cargo with this number. The numbers wrap around after the last cargo.
const Cargo& cargoWithNumber(std::uint64_t number) { return kCargos[number % std::size(kCargos)]; }

Looted createCargoReward(const CargoItem& item) { return createReward(item.type, item.classId, item.count); }

/// Writes the cargo into `output`, which is a `StyxEnterData` or a `StyxTreasureBox`.
template <class Message>
void writeCargo(const Cargo& cargo, Message& output) {
    output.set_box_type(cargo.chestType);
    for (const CargoItem& item : cargo.items) {
        auto& itemOutput = *output.add_items();
        *itemOutput.mutable_looted() = createCargoReward(item);
        itemOutput.set_original_quantity(item.count);
    }
}

// --- The player's own boat

/// Returns the player's progress in the activity. If the season is over, starts the next one.
Ferry& currentFerry(const CallContext& context) {
    Ferry& ferry = *context.playerState->mutable_ferry();
    if (ferry.season_ends_at() <= context.world.now()) ferry.set_season_ends_at(context.world.now() + kSeasonSeconds);
    return ferry;
}

/// Returns the status of the player's boat. It counts as arrived one second early, because the client's countdown may
/// end up to a second before the server's.
StyxFerryStatus boatStatusOf(const CallContext& context) {
    const std::int64_t arrivesAt = currentFerry(context).arrives_at();
    if (arrivesAt == 0) return NOT_STARTED;
    return context.world.now() + 1 < arrivesAt ? FERRYING : ARRIVED;
}

void writeEnterData(const CallContext& context, StyxEnterData& data) {
    const Ferry& ferry = currentFerry(context);
    const StyxFerryStatus status = boatStatusOf(context);
    const std::int64_t secondsToSeasonEnd = ferry.season_ends_at() - context.world.now();
    const std::int64_t secondsToLastDeparture = std::max<std::int64_t>(secondsToSeasonEnd - kJourneySeconds, 0);
    const std::int64_t secondsToArrival = status == FERRYING ? ferry.arrives_at() - context.world.now() : 0;
    data.set_is_in_valid_period(true);
    data.set_ferry_status(status);
    data.set_activity_left_seconds(unsigned(secondsToSeasonEnd));
    data.set_ferry_close_left_seconds(unsigned(secondsToLastDeparture));
    data.set_journey_seconds(kJourneySeconds);
    data.set_remaining_seconds(unsigned(secondsToArrival));
    data.set_can_speed_up(status == FERRYING);
    data.set_speed_up_price(kSpeedUpPrice);
    data.set_remaining_free_box_count(kFreeReplacements - std::min(ferry.cargo_replacements(), kFreeReplacements));
    data.set_box_price(kReplacementPrice);
    writeCargo(cargoWithNumber(ferry.cargo_number()), data);
}

void enterFerry(CallContext& context, const StyxEnterInput&, StyxEnterOutput& output) {
    writeEnterData(context, *output.mutable_data());
}

/// Replaces the cargo of the player's next boat. For each boat, the first two replacements are free.
void replaceCargo(CallContext& context, const StyxTreasureBoxGainInput&, StyxTreasureBoxGainOutput& output) {
    Ferry& ferry = currentFerry(context);
    if (boatStatusOf(context) != NOT_STARTED)
        return context.fail(output, kInvalidRequest, "货物已经上船 || Your cargo is already aboard");
    const bool isFree = ferry.cargo_replacements() < kFreeReplacements;
    if (!isFree) {
        const bool hasPaid = removeItems(*context.player, kDiamond, kReplacementPrice);
        if (!hasPaid) return context.fail(output, kRequirementNotMet, "钻石不足 || Not enough diamonds");
    }
    ferry.set_cargo_number(ferry.cargo_number() + 1);
    ferry.set_cargo_replacements(ferry.cargo_replacements() + 1);
    StyxEnterData enterData;
    writeEnterData(context, enterData);
    auto& data = *output.mutable_data();
    data.mutable_box()->set_box_type(enterData.box_type());
    *data.mutable_box()->mutable_items() = enterData.items();
    data.set_left_free_box_count(enterData.remaining_free_box_count());
    data.set_box_gain_price(enterData.box_price());
}

void depart(CallContext& context, const StyxFerryInput&, StyxFerryOutput& output) {
    if (boatStatusOf(context) != NOT_STARTED)
        return context.fail(output, kInvalidRequest, "你的船已经出发 || Your boat has already left");
    currentFerry(context).set_arrives_at(context.world.now() + kJourneySeconds);
    writeEnterData(context, *output.mutable_data());
}

/// Ends the boat's journey immediately. This costs diamonds, unless the boat has already arrived.
void speedUpJourney(CallContext& context, const StyxReachInput&, StyxReachOutput& output) {
    const StyxFerryStatus status = boatStatusOf(context);
    if (status == NOT_STARTED)
        return context.fail(output, kInvalidRequest, "你的船不在河上 || Your boat isn't on the river");
    if (status == FERRYING) {
        const bool hasPaid = removeItems(*context.player, kDiamond, kSpeedUpPrice);
        if (!hasPaid) return context.fail(output, kRequirementNotMet, "钻石不足 || Not enough diamonds");
        currentFerry(context).set_arrives_at(context.world.now());
    }
    writeEnterData(context, *output.mutable_data());
}

void openChest(CallContext& context, const StyxTreasureBoxOpenInput&, StyxTreasureBoxOpenOutput& output) {
    const StyxFerryStatus status = boatStatusOf(context);
    // If the boat is still on its way, the request isn't the client's fault: its countdown may have ended too early. In
    // this case, don't respond with `kInvalidRequest`.
    if (status != ARRIVED)
        return context.fail(output, status == FERRYING ? kRequirementNotMet : kInvalidRequest,
                            "宝箱还没有到岸 || The chest hasn't arrived yet");
    Ferry& ferry = currentFerry(context);
    for (const CargoItem& item : cargoWithNumber(ferry.cargo_number()).items)
        *output.add_items() = giveReward(*context.player, context.world.tables, createCargoReward(item));
    ferry.set_cargo_number(ferry.cargo_number() + 1);
    ferry.clear_arrives_at();
    ferry.clear_cargo_replacements();
}

// --- Boats of other players

struct Boat {
    const Bot& owner;
    std::int64_t arrivesAt;
    const Cargo& cargo;
};

/// Returns the bot's current boat. Each bot sends one boat after another. The bots' departures are staggered, so that
/// their boats don't all arrive at the same time.
Boat currentBoatOf(const Bot& owner, const World& world) {
    constexpr std::int64_t kBotJourneySeconds = 5 * 60;
    const std::int64_t offsetSeconds = owner.playerId * 37;
    const std::int64_t totalSeconds = world.now() + offsetSeconds;
    const std::int64_t finishedJourneys = totalSeconds / kBotJourneySeconds;
    const std::int64_t secondsSinceDeparture = totalSeconds % kBotJourneySeconds;
    const std::int64_t arrivesAt = world.now() + kBotJourneySeconds - secondsSinceDeparture;
    return {owner, arrivesAt, cargoWithNumber(std::uint64_t(finishedJourneys + owner.playerId))};
}

bool isRobbed(const CallContext& context, const Boat& boat) {
    const auto* const robbedBoat =
        find(context.playerState->ferry().robbed_boats(), &RobbedBoat::player_id, boat.owner.playerId);
    return robbedBoat && robbedBoat->arrives_at() == boat.arrivesAt;
}

/// Returns the boats that the player can rob. Their owners are bots whose level isn't higher than the player's.
std::vector<Boat> robbableBoats(const CallContext& context) {
    constexpr std::size_t kMaxBoats = 8;
    const unsigned playerLevel = context.player->status().level();
    std::vector<Boat> boats;
    for (const Bot& owner : rankedBots()) {
        if (boats.size() == kMaxBoats) break;
        if (owner.level > playerLevel) continue;
        const Boat boat = currentBoatOf(owner, context.world);
        if (!isRobbed(context, boat)) boats.push_back(boat);
    }
    return boats;
}

void listBoats(CallContext& context, const StyxTreasureBoxListInput&, StyxTreasureBoxListOutput& output) {
    for (const Boat& boat : robbableBoats(context)) {
        auto& boatOutput = *output.mutable_data()->add_items();
        boatOutput.set_player_id(boat.owner.playerId);
        boatOutput.set_player_name(context.world.localize(boat.owner.name));
        boatOutput.set_player_level(boat.owner.level);
        boatOutput.set_player_vip_level(boat.owner.vipLevel);
        boatOutput.set_avatar_class_id(boat.owner.heroClassIds.front());
        boatOutput.set_remaining_seconds(unsigned(boat.arrivesAt - context.world.now()));
        writeCargo(boat.cargo, boatOutput);
    }
}

/// Returns the player's rewards for an attempt to rob a boat. A victory earns the two most valuable items of the boat's
/// cargo, coins and experience. A defeat only earns hero experience.
BattleRewards robberyRewards(const Boat& boat, bool hasWon) {
    constexpr std::size_t kMaxRobbedItems = 2;
    const unsigned ownerLevel = boat.owner.level;
    if (!hasWon) return {.heroExperience = 5 + ownerLevel};
    BattleRewards rewards = {.coins = 100 + 20 * ownerLevel, .experience = 10, .heroExperience = 20 + 5 * ownerLevel};
    const std::size_t robbedItemCount = std::min(kMaxRobbedItems, boat.cargo.items.size());
    for (std::size_t i = 0; i < robbedItemCount; ++i) *rewards.items.Add() = createCargoReward(boat.cargo.items[i]);
    return rewards;
}

void robBoat(CallContext& context, const StyxRobInput& input, StyxRobOutput& output) {
    constexpr unsigned kRiverScene = 18007;  // ID of the background scene
    const auto boats = robbableBoats(context);
    const auto boat = std::find_if(boats.begin(), boats.end(), [&](const Boat& candidate) {
        return candidate.owner.playerId == input.data().target_id();
    });
    if (boat == boats.end()) return context.fail(output, kInvalidRequest, "这条船已经不见了 || This boat is gone");
    const World& world = context.world;
    const Player owner = createBotPlayer(boat->owner, world);
    const unsigned seed = unsigned(world.now());
    Replay& replay = *output.mutable_replay();
    replay = fight(armyOf(*context.player, world.tables), armyOf(owner, world.tables), kRiverScene, seed);
    replay.set_type(Replay::STYX_FERRY);
    const bool hasWon = isVictory(replay);
    const BattleRewards rewards = robberyRewards(*boat, hasWon);
    giveBattleRewards(context, rewards, *replay.mutable_result(), *output.mutable_events());
    output.mutable_data()->set_is_win(hasWon);
    *output.mutable_data()->mutable_items() = replay.result().items();
    if (!hasWon) return;
    auto& robbedBoats = *context.playerState->mutable_ferry()->mutable_robbed_boats();
    erase(robbedBoats, &RobbedBoat::player_id, boat->owner.playerId);  // keep one entry per owner
    RobbedBoat& robbedBoat = *robbedBoats.Add();
    robbedBoat.set_player_id(boat->owner.playerId);
    robbedBoat.set_arrives_at(boat->arrivesAt);
}

}  // namespace

void registerStyxFerryHandlers(World& world) {
    world.registerPlayerHandler<StyxEnterInput, StyxEnterOutput>("StyxFerry/Enter", enterFerry);
    world.registerPlayerHandler<StyxTreasureBoxGainInput, StyxTreasureBoxGainOutput>("StyxFerry/BoxGain", replaceCargo);
    world.registerPlayerHandler<StyxFerryInput, StyxFerryOutput>("StyxFerry/Ferry", depart);
    world.registerPlayerHandler<StyxReachInput, StyxReachOutput>("StyxFerry/Reach", speedUpJourney);
    world.registerPlayerHandler<StyxTreasureBoxOpenInput, StyxTreasureBoxOpenOutput>("StyxFerry/BoxOpen", openChest);
    world.registerPlayerHandler<StyxTreasureBoxListInput, StyxTreasureBoxListOutput>("StyxFerry/BoxList", listBoats);
    world.registerPlayerHandler<StyxRobInput, StyxRobOutput>("StyxFerry/Rob", robBoat);
}

}  // namespace sandbox
