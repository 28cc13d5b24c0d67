// The Styx ferry activity: players ship chests of goods across the river and can rob the boats of other players.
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
using qorv::pb::entity::game::battle_data::Result;

namespace {

constexpr std::int64_t kJourneySeconds = 60, kSeasonSeconds = 3 * 24 * 60 * 60;
constexpr unsigned kFreeDraws = 2, kDrawPrice = 10, kSpeedUpPrice = 15;

struct Goods {
    LootedType type;
    unsigned classId, count;
};
struct Cargo {
    StyxTreasureBoxType box;
    std::vector<Goods> goods;  // most valuable first; robbers take the first ones
};
const Cargo kCargos[] = {
    {WOODEN, {{ITEM, 17005, 3}, {ITEM, kCoin, 2000}}},
    {SILVER, {{SOUL, 1008, 5}, {EQUIPMENT, 2012, 1}, {SKILL, 4006, 1}, {ITEM, 17007, 1}}},
    {BRONZED, {{EQUIPMENT, 2009, 1}, {ITEM, 17042, 2}, {ITEM, kCoin, 4000}}},
    {GOLDEN, {{HERO, 1007, 1}, {SOUL, 1011, 3}, {SKILL, 4008, 1}, {ITEM, kDiamond, 30}}},
};
const Cargo& cargoAt(std::uint64_t number) { return kCargos[number % std::size(kCargos)]; }

Looted createLoot(const Goods& goods) {
    Looted looted;
    looted.set_looted_type(goods.type);
    looted.set_item_class_id(goods.classId);
    looted.set_quantity(goods.count);
    return looted;
}

/// Writes the cargo into `output`, which is a `StyxEnterData` or a `StyxTreasureBox`.
template <class Message>
void writeCargo(const Cargo& cargo, Message& output) {
    output.set_box_type(cargo.box);
    for (const Goods& goods : cargo.goods) {
        auto& item = *output.add_items();
        *item.mutable_looted() = createLoot(goods);
        item.set_original_quantity(goods.count);
    }
}

// --- The player's own boat

Ferry& ferryOf(const CallContext& context) {
    Ferry& ferry = *context.playerState->mutable_ferry();
    if (ferry.season_ends_at() <= context.world.now()) ferry.set_season_ends_at(context.world.now() + kSeasonSeconds);
    return ferry;
}

/// Returns the status of the player's boat. It counts as arrived one second early, because the client counts down in
/// whole seconds with its own timer and may finish up to a second before the server.
StyxFerryStatus statusOf(const CallContext& context) {
    const std::int64_t arrivesAt = ferryOf(context).arrives_at();
    return arrivesAt == 0 ? NOT_STARTED : context.world.now() + 1 < arrivesAt ? FERRYING : ARRIVED;
}

void writeEnterData(const CallContext& context, StyxEnterData& data) {
    const Ferry& ferry = ferryOf(context);
    const StyxFerryStatus status = statusOf(context);
    const std::int64_t seasonLeft = ferry.season_ends_at() - context.world.now();
    data.set_is_in_valid_period(true);
    data.set_ferry_status(status);
    data.set_activity_left_seconds(unsigned(seasonLeft));
    data.set_ferry_close_left_seconds(unsigned(std::max<std::int64_t>(seasonLeft - kJourneySeconds, 0)));
    data.set_journey_seconds(kJourneySeconds);
    data.set_remaining_seconds(status == FERRYING ? unsigned(ferry.arrives_at() - context.world.now()) : 0);
    data.set_can_speed_up(status == FERRYING);
    data.set_speed_up_price(kSpeedUpPrice);
    data.set_remaining_free_box_count(kFreeDraws - std::min(ferry.cargo_draws(), kFreeDraws));
    data.set_box_price(kDrawPrice);
    writeCargo(cargoAt(ferry.cargo_number()), data);
}

void enterFerry(CallContext& context, const StyxEnterInput&, StyxEnterOutput& output) {
    writeEnterData(context, *output.mutable_data());
}

void drawCargo(CallContext& context, const StyxTreasureBoxGainInput&, StyxTreasureBoxGainOutput& output) {
    Ferry& ferry = ferryOf(context);
    if (statusOf(context) != NOT_STARTED)
        return context.fail(output, kInvalidRequest, "货物已经上船 || Your cargo is already aboard");
    if (ferry.cargo_draws() >= kFreeDraws && !removeItems(*context.player, kDiamond, kDrawPrice))
        return context.fail(output, kRequirementNotMet, "钻石不足 || Not enough diamonds");
    ferry.set_cargo_number(ferry.cargo_number() + 1);
    ferry.set_cargo_draws(ferry.cargo_draws() + 1);
    StyxEnterData enterData;
    writeEnterData(context, enterData);
    auto& data = *output.mutable_data();
    data.mutable_box()->set_box_type(enterData.box_type());
    *data.mutable_box()->mutable_items() = enterData.items();
    data.set_left_free_box_count(enterData.remaining_free_box_count());
    data.set_box_gain_price(enterData.box_price());
}

void depart(CallContext& context, const StyxFerryInput&, StyxFerryOutput& output) {
    if (statusOf(context) != NOT_STARTED)
        return context.fail(output, kInvalidRequest, "你的船已经出发 || Your boat has already left");
    ferryOf(context).set_arrives_at(context.world.now() + kJourneySeconds);
    writeEnterData(context, *output.mutable_data());
}

/// Ends the boat's journey immediately. This costs diamonds, unless the boat has already arrived.
void speedUpJourney(CallContext& context, const StyxReachInput&, StyxReachOutput& output) {
    const StyxFerryStatus status = statusOf(context);
    if (status == NOT_STARTED)
        return context.fail(output, kInvalidRequest, "你的船不在河上 || Your boat isn't on the river");
    if (status == FERRYING) {
        if (!removeItems(*context.player, kDiamond, kSpeedUpPrice))
            return context.fail(output, kRequirementNotMet, "钻石不足 || Not enough diamonds");
        ferryOf(context).set_arrives_at(context.world.now());
    }
    writeEnterData(context, *output.mutable_data());
}

void openBox(CallContext& context, const StyxTreasureBoxOpenInput&, StyxTreasureBoxOpenOutput& output) {
    const StyxFerryStatus status = statusOf(context);
    if (status != ARRIVED)
        return context.fail(output, status == FERRYING ? kRequirementNotMet : kInvalidRequest,
                            "宝箱还没有到岸 || The chest hasn't arrived yet");
    Ferry& ferry = ferryOf(context);
    for (const Goods& goods : cargoAt(ferry.cargo_number()).goods)
        *output.add_items() = giveReward(*context.player, context.world.tables, createLoot(goods));
    ferry.set_cargo_number(ferry.cargo_number() + 1);
    ferry.clear_arrives_at();
    ferry.clear_cargo_draws();
}

// --- Boats of other players

struct Boat {
    const Bot& owner;
    std::int64_t arrivesAt;
    const Cargo& cargo;
};

/// Returns the bot's current boat. Each bot sends one boat after another. The offset prevents all boats from arriving
/// at the same time.
Boat boatOf(const Bot& owner, const World& world) {
    constexpr std::int64_t kBotJourneySeconds = 5 * 60;
    const std::int64_t time = world.now() + owner.playerId * 37;
    return {owner, world.now() + kBotJourneySeconds - time % kBotJourneySeconds,
            cargoAt(std::uint64_t(time / kBotJourneySeconds + owner.playerId))};
}

bool isRobbed(const CallContext& context, const Boat& boat) {
    const auto* const robbedBoat =
        find(context.playerState->ferry().robbed_boats(), &RobbedBoat::player_id, boat.owner.playerId);
    return robbedBoat && robbedBoat->arrives_at() == boat.arrivesAt;
}

/// Returns the boats that the player can rob. Their owners are bots whose level isn't higher than the player's.
std::vector<Boat> robbableBoats(const CallContext& context) {
    constexpr std::size_t kMaxBoats = 8;
    std::vector<Boat> boats;
    for (const Bot& owner : rivals()) {
        if (owner.level > context.player->status().level() || boats.size() == kMaxBoats) continue;
        const Boat boat = boatOf(owner, context.world);
        if (!isRobbed(context, boat)) boats.push_back(boat);
    }
    return boats;
}

void listBoats(CallContext& context, const StyxTreasureBoxListInput&, StyxTreasureBoxListOutput& output) {
    for (const Boat& boat : robbableBoats(context)) {
        auto& item = *output.mutable_data()->add_items();
        item.set_player_id(boat.owner.playerId);
        item.set_player_name(context.world.localize(boat.owner.name));
        item.set_player_level(boat.owner.level);
        item.set_player_vip_level(boat.owner.vipLevel);
        item.set_avatar_class_id(boat.owner.heroClassIds.front());
        item.set_remaining_seconds(unsigned(boat.arrivesAt - context.world.now()));
        writeCargo(boat.cargo, item);
    }
}

/// Returns the rewards for robbing a boat. The winner receives the two most valuable goods. The loser only receives
/// hero experience.
BattleRewards robberyRewards(const Boat& boat, bool isVictory) {
    constexpr std::size_t kRobbedGoods = 2;
    const unsigned level = boat.owner.level;
    if (!isVictory) return {.heroExperience = 5 + level};
    BattleRewards rewards = {.coins = 100 + 20 * level, .experience = 10, .heroExperience = 20 + 5 * level};
    for (std::size_t i = 0; i < std::min(kRobbedGoods, boat.cargo.goods.size()); ++i)
        *rewards.items.Add() = createLoot(boat.cargo.goods[i]);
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
    Replay& replay = *output.mutable_replay();
    replay = fight(armyOf(*context.player, world.tables), armyOf(playerFor(boat->owner, world), world.tables),
                   kRiverScene, unsigned(world.now()));
    replay.set_type(Replay::STYX_FERRY);
    const bool isVictory = replay.result().title() >= Result::VICTORY_S;
    const BattleRewards rewards = robberyRewards(*boat, isVictory);
    giveBattleRewards(context, rewards, *replay.mutable_result(), *output.mutable_events());
    output.mutable_data()->set_is_win(isVictory);
    *output.mutable_data()->mutable_items() = replay.result().items();
    if (!isVictory) return;
    auto& robbedBoats = *context.playerState->mutable_ferry()->mutable_robbed_boats();
    erase(robbedBoats, &RobbedBoat::player_id, boat->owner.playerId);
    robbedBoats.Add()->set_player_id(boat->owner.playerId);
    robbedBoats.rbegin()->set_arrives_at(boat->arrivesAt);
}

}  // namespace

void registerStyxFerryHandlers(World& world) {
    world.registerPlayerHandler<StyxEnterInput, StyxEnterOutput>("StyxFerry/Enter", enterFerry);
    world.registerPlayerHandler<StyxTreasureBoxGainInput, StyxTreasureBoxGainOutput>("StyxFerry/BoxGain", drawCargo);
    world.registerPlayerHandler<StyxFerryInput, StyxFerryOutput>("StyxFerry/Ferry", depart);
    world.registerPlayerHandler<StyxReachInput, StyxReachOutput>("StyxFerry/Reach", speedUpJourney);
    world.registerPlayerHandler<StyxTreasureBoxOpenInput, StyxTreasureBoxOpenOutput>("StyxFerry/BoxOpen", openBox);
    world.registerPlayerHandler<StyxTreasureBoxListInput, StyxTreasureBoxListOutput>("StyxFerry/BoxList", listBoats);
    world.registerPlayerHandler<StyxRobInput, StyxRobOutput>("StyxFerry/Rob", robBoat);
}

}  // namespace sandbox
