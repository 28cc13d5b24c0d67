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
constexpr unsigned kSoul = 1008;
struct Gift {
    LootedType type;
    unsigned classId, count;
};
const std::vector<Gift> kBonuses[] = {
    {{ITEM, kCoin, 2000}},
    {{SOUL, kSoul, 3}, {ITEM, kDiamond, 20}, {ITEM, kArenaPoint, 100}, {ITEM, kJasper, 60}, {ITEM, kJade, 40}},
    {{EQUIPMENT, 2012, 1}, {SKILL_FRAGMENT, 4005, 1}},
};

Gifts& giftsOf(const CallContext& context) {
    const unsigned today = calendarDay(context.world.now());
    Gifts& gifts = *context.playerState->mutable_gifts();
    if (gifts.day() != today) gifts.Clear();
    gifts.set_day(today);
    return gifts;
}

bool isCupDrunk(const Gifts& gifts, unsigned hour) {
    return std::find(gifts.drunk_cup_hours().begin(), gifts.drunk_cup_hours().end(), hour) !=
           gifts.drunk_cup_hours().end();
}

/// Returns the hour at which the current cup of wine became available.
unsigned currentCupHour(const CallContext& context) {
    return toLocalDate(context.world.now()).hour() / kHoursPerCup * kHoursPerCup;
}

void drinkWine(CallContext& context, const HolyWineDrinkInput&, HolyWineDrinkOutput& output) {
    Gifts& gifts = giftsOf(context);
    const unsigned hour = currentCupHour(context);
    if (isCupDrunk(gifts, hour))
        return context.fail(output, kInvalidRequest, "你已经喝过这一杯了 || You've already had this cup");
    gifts.add_drunk_cup_hours(hour);
    auto& status = *context.player->mutable_status();
    status.set_energy(status.energy() + kEnergyPerCup);
    output.mutable_data()->set_recovered_energy(kEnergyPerCup);
    *output.mutable_data()->mutable_holy_wine_drink_activity() = holyWineActivity(context);
}

void makeSacrifice(CallContext& context, const SoulSacrificeInput&, SoulSacrificeOutput& output) {
    Gifts& gifts = giftsOf(context);
    if (gifts.sacrifices() >= std::size(kBonuses))
        return context.fail(output, kInvalidRequest, "今天的献祭已经完成 || Today's sacrifice is complete");
    auto& result = *output.mutable_data();
    for (const Gift& gift : kBonuses[gifts.sacrifices()]) {
        Looted& bonus = *result.add_bonus_items();
        bonus.set_looted_type(gift.type);
        bonus.set_item_class_id(gift.classId);
        bonus.set_quantity(gift.count);
        giveReward(*context.player, context.world.tables, bonus);
    }
    gifts.set_sacrifices(gifts.sacrifices() + 1);
    result.set_already_sacrifice_times(gifts.sacrifices());
    *result.mutable_soul_sacrifice_activity() = sacrificeActivity(context);
}

}  // namespace

HolyWineDrinkActivity holyWineActivity(const CallContext& context) {
    const Gifts& gifts = giftsOf(context);
    const unsigned currentHour = currentCupHour(context);
    // Show three cups, with the current one in the middle, except at the start and the end of the day.
    const unsigned firstCup = std::clamp(currentHour / kHoursPerCup, 1u, kCupsPerDay - 2) - 1;
    HolyWineDrinkActivity activity;
    for (unsigned cup = firstCup; cup < firstCup + 3; ++cup) {
        const unsigned hour = cup * kHoursPerCup;
        auto& timeSpan = *activity.add_activity_time_spans();
        timeSpan.set_start_hour(hour);
        timeSpan.set_end_hour(hour + kHoursPerCup);
        timeSpan.set_status(isCupDrunk(gifts, hour) ? HolyWineDrinkActivity::ALREADY_DRUNK
                            : hour == currentHour   ? HolyWineDrinkActivity::CAN_DRINK
                                                    : HolyWineDrinkActivity::NOT_AVALIABLE);
    }
    activity.set_todo_count(isCupDrunk(gifts, currentHour) ? 0 : 1);
    return activity;
}

SoulSacrificeActivity sacrificeActivity(const CallContext& context) {
    const unsigned sacrifices = giftsOf(context).sacrifices(), maxSacrifices = std::size(kBonuses);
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
