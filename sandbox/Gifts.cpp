// Daily gifts: holy wine every two hours, and rewards for sacrifices.
#include "Contract/Game/Activity/HolyWineDrinkInput.pb.h"
#include "Contract/Game/Activity/HolyWineDrinkOutput.pb.h"
#include "Contract/Game/Activity/SoulSacrificeInput.pb.h"
#include "Contract/Game/Activity/SoulSacrificeOutput.pb.h"
#include "Entity/Game/Config/PlayerLevelPackage.pb.h"
#include "sandbox/Fairs.h"
#include "sandbox/Growth.h"

namespace sandbox {

using namespace qorv::pb::contract::game::activity;
using namespace qorv::pb::entity::common;
using namespace qorv::pb::entity::game::activity;
using qorv::pb::entity::game::config::PlayerLevelPackage;
using qorv::pb::entity::game::config::PlayerLevelPackages;

namespace {

constexpr unsigned kCupLasts = 2;  // hours for which a cup of wine is available
constexpr unsigned kCups = 24 / kCupLasts;
constexpr unsigned kEnergy = 30;

constexpr unsigned kArenaScore = 17071, kJasper = 17128, kJade = 17129;
constexpr unsigned kSoul = 1008;
struct Gift {
    LootedType type;
    unsigned classId, count;
};
const std::vector<Gift> kBonuses[] = {
    {{ITEM, kCoin, 2000}},
    {{SOUL, kSoul, 3}, {ITEM, kDiamond, 20}, {ITEM, kArenaScore, 100}, {ITEM, kJasper, 60}, {ITEM, kJade, 40}},
    {{EQUIPMENT, 2012, 1}, {SKILL_FRAGMENT, 4005, 1}},
};

Gifts& giftsOf(const CallContext& context) {
    const unsigned today = dayOf(context.world.now());
    Gifts& gifts = *context.state->mutable_gifts();
    if (gifts.day() != today) gifts.Clear();
    gifts.set_day(today);
    return gifts;
}

bool isDrunk(const Gifts& gifts, unsigned hour) {
    return std::find(gifts.drunk().begin(), gifts.drunk().end(), hour) != gifts.drunk().end();
}

/// Returns the hour at which the current cup of wine became available.
unsigned hourOfCup(const CallContext& context) { return dateOf(context.world.now()).hour() / kCupLasts * kCupLasts; }

void drink(CallContext& context, const HolyWineDrinkInput&, HolyWineDrinkOutput& output) {
    Gifts& gifts = giftsOf(context);
    const unsigned hour = hourOfCup(context);
    if (isDrunk(gifts, hour))
        return context.refuse(output, kNotPossible, "你已经喝过这一杯了 || You've already had this cup");
    gifts.add_drunk(hour);
    auto& status = *context.player->mutable_status();
    status.set_energy(status.energy() + kEnergy);
    output.mutable_data()->set_recovered_energy(kEnergy);
    *output.mutable_data()->mutable_holy_wine_drink_activity() = holyWineOf(context);
}

void makeSacrifice(CallContext& context, const SoulSacrificeInput&, SoulSacrificeOutput& output) {
    Gifts& gifts = giftsOf(context);
    if (gifts.sacrifices() >= std::size(kBonuses))
        return context.refuse(output, kNotPossible, "今天的献祭已经完成 || Today's sacrifice is complete");
    auto& result = *output.mutable_data();
    for (const Gift& gift : kBonuses[gifts.sacrifices()]) {
        Looted& bonus = *result.add_bonus_items();
        bonus.set_looted_type(gift.type);
        bonus.set_item_class_id(gift.classId);
        bonus.set_quantity(gift.count);
        give(*context.player, context.world.tables, bonus);
    }
    gifts.set_sacrifices(gifts.sacrifices() + 1);
    result.set_already_sacrifice_times(gifts.sacrifices());
    *result.mutable_soul_sacrifice_activity() = sacrificeOf(context);
}

}  // namespace

HolyWineDrinkActivity holyWineOf(const CallContext& context) {
    const Gifts& gifts = giftsOf(context);
    const unsigned now = hourOfCup(context);
    // Show three cups, with the current one in the middle, except at the start and the end of the day.
    const unsigned first = std::clamp(now / kCupLasts, 1u, kCups - 2) - 1;
    HolyWineDrinkActivity activity;
    for (unsigned cup = first; cup < first + 3; ++cup) {
        const unsigned hour = cup * kCupLasts;
        auto& span = *activity.add_activity_time_spans();
        span.set_start_hour(hour);
        span.set_end_hour(hour + kCupLasts);
        span.set_status(isDrunk(gifts, hour) ? HolyWineDrinkActivity::ALREADY_DRUNK
                        : hour == now        ? HolyWineDrinkActivity::CAN_DRINK
                                             : HolyWineDrinkActivity::NOT_AVALIABLE);
    }
    activity.set_todo_count(isDrunk(gifts, now) ? 0 : 1);
    return activity;
}

SoulSacrificeActivity sacrificeOf(const CallContext& context) {
    const unsigned done = giftsOf(context).sacrifices(), most = std::size(kBonuses);
    SoulSacrificeActivity activity;
    activity.set_already_sacrifice_times(done);
    activity.set_target_sacrifice_times(most);
    activity.set_status(done < most ? SoulSacrificeActivity::CAN_SACRIFICE : SoulSacrificeActivity::ALREADY_SACRIFICED);
    activity.set_todo_count(most - done);
    return activity;
}

void giveLevelPackage(Player& player, const Tables& tables) {
    const auto* const package = find(tables.get<PlayerLevelPackages>().player_level_packages(),
                                     &PlayerLevelPackage::player_level, player.status().level());
    if (package) giveItems(player, package->package_class_id(), 1);
}

void addGifts(World& world) {
    world.handleForPlayer<HolyWineDrinkInput, HolyWineDrinkOutput>("Activity/HolyWineDrink", drink);
    world.handleForPlayer<SoulSacrificeInput, SoulSacrificeOutput>("Activity/SoulSacrifice", makeSacrifice);
}

}  // namespace sandbox
