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

constexpr std::int64_t kJourney = 60, kSeason = 3 * 24 * 60 * 60;  // both in seconds
constexpr unsigned kFreeDraws = 2, kDrawPrice = 10, kReachPrice = 15;

struct Goods {
    LootedType type;
    unsigned classId, count;
};
struct Load {
    StyxTreasureBoxType box;
    std::vector<Goods> goods;  // most valuable first; robbers take the first ones
};
const Load kLoads[] = {
    {WOODEN, {{ITEM, 17005, 3}, {ITEM, kCoin, 2000}}},
    {SILVER, {{SOUL, 1008, 5}, {EQUIPMENT, 2012, 1}, {SKILL, 4006, 1}, {ITEM, 17007, 1}}},
    {BRONZED, {{EQUIPMENT, 2009, 1}, {ITEM, 17042, 2}, {ITEM, kCoin, 4000}}},
    {GOLDEN, {{HERO, 1007, 1}, {SOUL, 1011, 3}, {SKILL, 4008, 1}, {ITEM, kDiamond, 30}}},
};
const Load& loadAt(std::uint64_t number) { return kLoads[number % std::size(kLoads)]; }

Looted lootedOf(const Goods& goods) {
    Looted looted;
    looted.set_looted_type(goods.type);
    looted.set_item_class_id(goods.classId);
    looted.set_quantity(goods.count);
    return looted;
}

/// Writes the load into `told`, which is a `StyxEnterData` or a `StyxTreasureBox`.
template <class Message>
void tellLoad(const Load& load, Message& told) {
    told.set_box_type(load.box);
    for (const Goods& goods : load.goods) {
        auto& item = *told.add_items();
        *item.mutable_looted() = lootedOf(goods);
        item.set_original_quantity(goods.count);
    }
}

// --- The player's own boat

Ferry& ferryOf(const CallContext& context) {
    Ferry& ferry = *context.state->mutable_ferry();
    if (ferry.ends_at() <= context.world.now()) ferry.set_ends_at(context.world.now() + kSeason);
    return ferry;
}

/// Returns the status of the player's boat. It counts as arrived one second early, because the client counts down in
/// whole seconds with its own timer and may finish up to a second before the server.
StyxFerryStatus statusOf(const CallContext& context) {
    const std::int64_t landsAt = ferryOf(context).lands_at();
    return landsAt == 0 ? NOT_STARTED : context.world.now() + 1 < landsAt ? FERRYING : ARRIVED;
}

void tell(const CallContext& context, StyxEnterData& told) {
    const Ferry& ferry = ferryOf(context);
    const StyxFerryStatus status = statusOf(context);
    const std::int64_t seasonLeft = ferry.ends_at() - context.world.now();
    told.set_is_in_valid_period(true);
    told.set_ferry_status(status);
    told.set_activity_left_seconds(unsigned(seasonLeft));
    told.set_ferry_close_left_seconds(unsigned(std::max<std::int64_t>(seasonLeft - kJourney, 0)));
    told.set_journey_seconds(kJourney);
    told.set_remaining_seconds(status == FERRYING ? unsigned(ferry.lands_at() - context.world.now()) : 0);
    told.set_can_speed_up(status == FERRYING);
    told.set_speed_up_price(kReachPrice);
    told.set_remaining_free_box_count(kFreeDraws - std::min(ferry.draws_of_box(), kFreeDraws));
    told.set_box_price(kDrawPrice);
    tellLoad(loadAt(ferry.load()), told);
}

void enter(CallContext& context, const StyxEnterInput&, StyxEnterOutput& output) {
    tell(context, *output.mutable_data());
}

void drawGoods(CallContext& context, const StyxTreasureBoxGainInput&, StyxTreasureBoxGainOutput& output) {
    Ferry& ferry = ferryOf(context);
    if (statusOf(context) != NOT_STARTED)
        return context.refuse(output, kNotPossible, "货物已经上船 || Your cargo is already aboard");
    if (ferry.draws_of_box() >= kFreeDraws && !takeItems(*context.player, kDiamond, kDrawPrice))
        return context.refuse(output, kSomethingMissing, "钻石不足 || Not enough diamonds");
    ferry.set_load(ferry.load() + 1);
    ferry.set_draws_of_box(ferry.draws_of_box() + 1);
    StyxEnterData state;
    tell(context, state);
    auto& told = *output.mutable_data();
    told.mutable_box()->set_box_type(state.box_type());
    *told.mutable_box()->mutable_items() = state.items();
    told.set_left_free_box_count(state.remaining_free_box_count());
    told.set_box_gain_price(state.box_price());
}

void depart(CallContext& context, const StyxFerryInput&, StyxFerryOutput& output) {
    if (statusOf(context) != NOT_STARTED)
        return context.refuse(output, kNotPossible, "你的船已经出发 || Your boat has already left");
    ferryOf(context).set_lands_at(context.world.now() + kJourney);
    tell(context, *output.mutable_data());
}

/// Ends the boat's journey immediately. This costs diamonds, unless the boat has already arrived.
void reach(CallContext& context, const StyxReachInput&, StyxReachOutput& output) {
    const StyxFerryStatus status = statusOf(context);
    if (status == NOT_STARTED)
        return context.refuse(output, kNotPossible, "你的船不在河上 || Your boat isn't on the river");
    if (status == FERRYING) {
        if (!takeItems(*context.player, kDiamond, kReachPrice))
            return context.refuse(output, kSomethingMissing, "钻石不足 || Not enough diamonds");
        ferryOf(context).set_lands_at(context.world.now());
    }
    tell(context, *output.mutable_data());
}

void openBox(CallContext& context, const StyxTreasureBoxOpenInput&, StyxTreasureBoxOpenOutput& output) {
    const StyxFerryStatus status = statusOf(context);
    if (status != ARRIVED)
        return context.refuse(output, status == FERRYING ? kSomethingMissing : kNotPossible,
                              "宝箱还没有到岸 || The chest hasn't arrived yet");
    Ferry& ferry = ferryOf(context);
    for (const Goods& goods : loadAt(ferry.load()).goods)
        *output.add_items() = give(*context.player, context.world.tables, lootedOf(goods));
    ferry.set_load(ferry.load() + 1);
    ferry.clear_lands_at();
    ferry.clear_draws_of_box();
}

// --- Boats of other players

struct Boat {
    const Bot& owner;
    std::int64_t landsAt;
    const Load& load;
};

/// Returns the bot's current boat. Each bot sends one boat after another. The offset prevents all boats from arriving
/// at the same time.
Boat boatOf(const Bot& owner, const World& world) {
    constexpr std::int64_t kTheirJourney = 5 * 60;
    const std::int64_t time = world.now() + owner.playerId * 37;
    return {owner, world.now() + kTheirJourney - time % kTheirJourney,
            loadAt(std::uint64_t(time / kTheirJourney + owner.playerId))};
}

bool isRobbed(const CallContext& context, const Boat& boat) {
    const auto* const robbed = find(context.state->ferry().robbed(), &RobbedBoat::player_id, boat.owner.playerId);
    return robbed && robbed->lands_at() == boat.landsAt;
}

/// Returns the boats that the player can rob. Their owners are bots whose level isn't higher than the player's.
std::vector<Boat> boatsFor(const CallContext& context) {
    constexpr std::size_t kBoats = 8;
    std::vector<Boat> boats;
    for (const Bot& owner : rivals()) {
        if (owner.level > context.player->status().level() || boats.size() == kBoats) continue;
        const Boat boat = boatOf(owner, context.world);
        if (!isRobbed(context, boat)) boats.push_back(boat);
    }
    return boats;
}

void listBoats(CallContext& context, const StyxTreasureBoxListInput&, StyxTreasureBoxListOutput& output) {
    for (const Boat& boat : boatsFor(context)) {
        auto& told = *output.mutable_data()->add_items();
        told.set_player_id(boat.owner.playerId);
        told.set_player_name(context.world.text(boat.owner.name));
        told.set_player_level(boat.owner.level);
        told.set_player_vip_level(boat.owner.vipLevel);
        told.set_avatar_class_id(boat.owner.heroClassIds.front());
        told.set_remaining_seconds(unsigned(boat.landsAt - context.world.now()));
        tellLoad(boat.load, told);
    }
}

/// Returns the rewards for robbing a boat. The winner receives the two most valuable goods. The loser only receives
/// hero experience.
Gains gainsOf(const Boat& boat, bool isWon) {
    constexpr std::size_t kShare = 2;
    const unsigned level = boat.owner.level;
    if (!isWon) return {.heroExperience = 5 + level};
    Gains gains = {.coins = 100 + 20 * level, .experience = 10, .heroExperience = 20 + 5 * level};
    for (std::size_t i = 0; i < std::min(kShare, boat.load.goods.size()); ++i)
        *gains.items.Add() = lootedOf(boat.load.goods[i]);
    return gains;
}

void rob(CallContext& context, const StyxRobInput& input, StyxRobOutput& output) {
    constexpr unsigned kRiver = 18007;  // ID of the background scene
    const auto boats = boatsFor(context);
    const auto boat = std::find_if(boats.begin(), boats.end(),
                                   [&](const Boat& one) { return one.owner.playerId == input.data().target_id(); });
    if (boat == boats.end()) return context.refuse(output, kNotPossible, "这条船已经不见了 || This boat is gone");
    const World& world = context.world;
    Replay& replay = *output.mutable_replay();
    replay = fight(armyOf(*context.player, world.tables), armyOf(playerFor(boat->owner, world), world.tables), kRiver,
                   unsigned(world.now()));
    replay.set_type(Replay::STYX_FERRY);
    const bool isWon = replay.result().title() >= Result::VICTORY_S;
    const Gains gains = gainsOf(*boat, isWon);
    reward(context, gains, *replay.mutable_result(), *output.mutable_events());
    output.mutable_data()->set_is_win(isWon);
    *output.mutable_data()->mutable_items() = replay.result().items();
    if (!isWon) return;
    auto& robbed = *context.state->mutable_ferry()->mutable_robbed();
    erase(robbed, &RobbedBoat::player_id, boat->owner.playerId);
    robbed.Add()->set_player_id(boat->owner.playerId);
    robbed.rbegin()->set_lands_at(boat->landsAt);
}

}  // namespace

void addStyxFerry(World& world) {
    world.handleForPlayer<StyxEnterInput, StyxEnterOutput>("StyxFerry/Enter", enter);
    world.handleForPlayer<StyxTreasureBoxGainInput, StyxTreasureBoxGainOutput>("StyxFerry/BoxGain", drawGoods);
    world.handleForPlayer<StyxFerryInput, StyxFerryOutput>("StyxFerry/Ferry", depart);
    world.handleForPlayer<StyxReachInput, StyxReachOutput>("StyxFerry/Reach", reach);
    world.handleForPlayer<StyxTreasureBoxOpenInput, StyxTreasureBoxOpenOutput>("StyxFerry/BoxOpen", openBox);
    world.handleForPlayer<StyxTreasureBoxListInput, StyxTreasureBoxListOutput>("StyxFerry/BoxList", listBoats);
    world.handleForPlayer<StyxRobInput, StyxRobOutput>("StyxFerry/Rob", rob);
}

}  // namespace sandbox
