// Daily gifts: holy wine every two hours, and rewards for sacrifices.
#include "Contract/Game/Activity/HolyWineDrinkInput.pb.h"
#include "Contract/Game/Activity/HolyWineDrinkOutput.pb.h"
#include "Contract/Game/Activity/SoulSacrificeInput.pb.h"
#include "Contract/Game/Activity/SoulSacrificeOutput.pb.h"
#include "Entity/Game/Config/PlayerLevelPackage.pb.h"
#include "sandbox/ActivityStates.h"
#include "sandbox/Growth.h"

namespace sandbox {

using namespace qorv::pb::contract::game::activity;
using namespace qorv::pb::entity::common;
using namespace qorv::pb::entity::game::activity;
using qorv::pb::entity::game::config::PlayerLevelPackage;
using qorv::pb::entity::game::config::PlayerLevelPackages;

namespace {

constexpr unsigned kHoursPerCup = 2;  // hours for which a cup of wine is available
constexpr unsigned kCupsPerDay = 24 / kHoursPerCup;
constexpr unsigned kEnergyPerCup = 30;

constexpr unsigned kArenaPoint = 17071, kJasper = 17128, kJade = 17129;
constexpr unsigned kSoulClassId = 1008;
struct Reward {
    LootedType type;
    unsigned classId, count;
};
/// The rewards for the first, second and third sacrifice of a day.
const std::vector<Reward> kSacrificeRewards[] = {
    {{ITEM, kCoin, 2000}},
    {{SOUL, kSoulClassId, 3}, {ITEM, kDiamond, 20}, {ITEM, kArenaPoint, 100}, {ITEM, kJasper, 60}, {ITEM, kJade, 40}},
    {{EQUIPMENT, 2012, 1}, {SKILL_FRAGMENT, 4005, 1}},
};

using DailyClaims = Gifts;  // the gifts that the player has already claimed on a given day

/// Returns the record of what the player has claimed today. It is empty at the start of each day.
DailyClaims& todaysClaims(const CallContext& context) {
    const unsigned today = calendarDay(context.world.now());
    DailyClaims& claims = *context.playerState->mutable_gifts();
    if (claims.day() != today) claims.Clear();
    claims.set_day(today);
    return claims;
}

/// Whether the player has drunk the cup of wine that became available at this hour.
bool isCupDrunk(const DailyClaims& claims, unsigned cupHour) {
    const auto& drunkCupHours = claims.drunk_cup_hours();
    return std::find(drunkCupHours.begin(), drunkCupHours.end(), cupHour) != drunkCupHours.end();
}

/// Returns the hour at which the current cup of wine became available.
unsigned currentCupHour(const CallContext& context) {
    const unsigned cupIndex = toLocalDate(context.world.now()).hour() / kHoursPerCup;
    return cupIndex * kHoursPerCup;
}

void drinkWine(CallContext& context, const HolyWineDrinkInput&, HolyWineDrinkOutput& output) {
    DailyClaims& claims = todaysClaims(context);
    const unsigned cupHour = currentCupHour(context);
    if (isCupDrunk(claims, cupHour))
        return context.fail(output, kInvalidRequest, "你已经喝过这一杯了 || You've already had this cup");
    claims.add_drunk_cup_hours(cupHour);
    auto& status = *context.player->mutable_status();
    status.set_energy(status.energy() + kEnergyPerCup);
    output.mutable_data()->set_recovered_energy(kEnergyPerCup);
    *output.mutable_data()->mutable_holy_wine_drink_activity() = createHolyWineActivity(context);
}

void makeSacrifice(CallContext& context, const SoulSacrificeInput&, SoulSacrificeOutput& output) {
    DailyClaims& claims = todaysClaims(context);
    const unsigned previousSacrifices = claims.sacrifices();
    if (previousSacrifices >= std::size(kSacrificeRewards))
        return context.fail(output, kInvalidRequest, "今天的献祭已经完成 || Today's sacrifice is complete");
    auto& result = *output.mutable_data();
    for (const Reward& reward : kSacrificeRewards[previousSacrifices]) {
        const Looted bonusItem = createReward(reward.type, reward.classId, reward.count);
        *result.add_bonus_items() = giveReward(*context.player, context.world.tables, bonusItem);
    }
    claims.set_sacrifices(previousSacrifices + 1);
    result.set_already_sacrifice_times(claims.sacrifices());
    *result.mutable_soul_sacrifice_activity() = createSacrificeActivity(context);
}

}  // namespace

HolyWineDrinkActivity createHolyWineActivity(const CallContext& context) {
    const DailyClaims& claims = todaysClaims(context);
    const unsigned availableCupHour = currentCupHour(context);
    // Show three cups: the previous, the current and the next one. At the start and the end of the day, show the first
    // or the last three cups instead.
    const unsigned middleCupIndex = std::clamp(availableCupHour / kHoursPerCup, 1u, kCupsPerDay - 2);
    HolyWineDrinkActivity activity;
    for (unsigned cupIndex = middleCupIndex - 1; cupIndex <= middleCupIndex + 1; ++cupIndex) {
        const unsigned cupHour = cupIndex * kHoursPerCup;
        auto& timeSpan = *activity.add_activity_time_spans();
        timeSpan.set_start_hour(cupHour);
        timeSpan.set_end_hour(cupHour + kHoursPerCup);
        timeSpan.set_status(isCupDrunk(claims, cupHour)   ? HolyWineDrinkActivity::ALREADY_DRUNK
                            : cupHour == availableCupHour ? HolyWineDrinkActivity::CAN_DRINK
                                                          : HolyWineDrinkActivity::NOT_AVALIABLE);
    }
    activity.set_todo_count(isCupDrunk(claims, availableCupHour) ? 0 : 1);
    return activity;
}

SoulSacrificeActivity createSacrificeActivity(const CallContext& context) {
    const unsigned sacrifices = todaysClaims(context).sacrifices(), maxSacrifices = std::size(kSacrificeRewards);
    SoulSacrificeActivity activity;
    activity.set_already_sacrifice_times(sacrifices);
    activity.set_target_sacrifice_times(maxSacrifices);
    activity.set_status(sacrifices < maxSacrifices ? SoulSacrificeActivity::CAN_SACRIFICE
                                                   : SoulSacrificeActivity::ALREADY_SACRIFICED);
    activity.set_todo_count(maxSacrifices - sacrifices);
    return activity;
}

void giveLevelPackage(Player& player, const Tables& tables) {
    const auto* const package = find(tables.get<PlayerLevelPackages>().player_level_packages(),
                                     &PlayerLevelPackage::player_level, player.status().level());
    if (package) giveItems(player, package->package_class_id(), 1);
}

void registerGiftsHandlers(World& world) {
    world.registerPlayerHandler<HolyWineDrinkInput, HolyWineDrinkOutput>("Activity/HolyWineDrink", drinkWine);
    world.registerPlayerHandler<SoulSacrificeInput, SoulSacrificeOutput>("Activity/SoulSacrifice", makeSacrifice);
}

}  // namespace sandbox
