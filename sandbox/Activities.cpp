// Activity hub: the list of running activities, the card lottery, and the monthly card's daily diamonds.
#include <array>
#include <random>

#include "Contract/Game/Activity/ActivityRefreshInput.pb.h"
#include "Contract/Game/Activity/ActivityRefreshOutput.pb.h"
#include "Contract/Game/Activity/CardLotteryInput.pb.h"
#include "Contract/Game/Activity/CardLotteryOutput.pb.h"
#include "Contract/Game/UserData/MonthlyCardUseInput.pb.h"
#include "Contract/Game/UserData/MonthlyCardUseOutput.pb.h"
#include "Entity/Game/Activity/CardLotteryData.pb.h"
#include "Entity/Game/Config/PlayerLevelPackage.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "Entity/Game/EventData/Feature.pb.h"
#include "Entity/Game/MarketData/Market.pb.h"
#include "Entity/Game/UserData/MonthlyCardUseData.pb.h"
#include "sandbox/Fairs.h"
#include "sandbox/Growth.h"
#include "sandbox/Payments.h"

namespace sandbox {

using namespace qorv::pb::contract::game::activity;
using namespace qorv::pb::contract::game::user_data;
using namespace qorv::pb::entity::game::activity;
using namespace qorv::pb::entity::game::user_data;
using qorv::pb::entity::game::config::PlayerLevelPackages;
using qorv::pb::entity::game::event_data::EventList;

namespace {

// --- Card lottery

constexpr unsigned kFreePlays = 2, kPlayCost = 20;
constexpr std::array kCards = {diamond_5, diamond_20, diamond_58, diamond_188, diamond_588, diamond_1888};

Lottery& lotteryOf(const CallContext& context) {
    Lottery& lottery = *context.state->mutable_lottery();
    const unsigned today = dayOf(context.world.now());
    if (lottery.day() != today) lottery.set_free_plays(kFreePlays);
    lottery.set_day(today);
    return lottery;
}

CardLotteryActivity lotteryStateOf(const CallContext& context) {
    CardLotteryActivity activity;
    activity.set_free_times(lotteryOf(context).free_plays());
    activity.set_diamond_amount(countItems(*context.player, kDiamond));
    activity.set_cost(kPlayCost);
    return activity;
}

/// Returns how many diamonds a play wins. About 44% of plays win nothing. On average, a play costs slightly more than
/// it wins. The player's first play always wins.
unsigned drawWin(unsigned play, std::minstd_rand& random) {
    if (play == 1) return diamond_58;
    constexpr unsigned kShares[] = {240, 200, 100, 20, 3, 1};  // wins per 1000 plays, for each card in `kCards`
    unsigned drawn = unsigned(random() % 1000);
    for (std::size_t i = 0; i < kCards.size(); ++i) {
        if (drawn < kShares[i]) return unsigned(kCards[i]);
        drawn -= kShares[i];
    }
    return 0;
}

/// Lays out nine cards. Players win the diamonds on the card that appears three times, so the other cards appear at
/// most twice.
void layCards(CardLotteryActivity& activity, unsigned won, std::minstd_rand& random) {
    std::vector<CardType> others, board;
    for (const CardType card : kCards) {
        if (unsigned(card) == won)
            board.insert(board.end(), 3, card);
        else
            others.insert(others.end(), 2, card);
    }
    std::shuffle(others.begin(), others.end(), random);
    board.insert(board.end(), others.begin(), others.begin() + std::ptrdiff_t(9 - board.size()));
    std::shuffle(board.begin(), board.end(), random);
    for (const CardType card : board) activity.add_cards(card);
}

void playLottery(CallContext& context, const CardLotteryInput&, CardLotteryOutput& output) {
    Lottery& lottery = lotteryOf(context);
    if (lottery.free_plays() > 0)
        lottery.set_free_plays(lottery.free_plays() - 1);
    else if (!takeItems(*context.player, kDiamond, kPlayCost))
        return context.refuse(output, kNotPossible, "钻石不足 || Not enough diamonds");
    lottery.set_count(lottery.count() + 1);
    std::minstd_rand random(unsigned(context.world.now()) + lottery.count() * 7919);
    random.discard(3);
    const unsigned won = drawWin(lottery.count(), random);
    giveItems(*context.player, kDiamond, won);
    CardLotteryActivity& activity = *output.mutable_data()->mutable_card_lottery_activity();
    activity = lotteryStateOf(context);
    layCards(activity, won, random);
    activity.set_win_amount(won);
}

// --- Monthly card

MonthlyCardStatus monthlyCardOf(const CallContext& context) {
    MonthlyCardStatus status;
    *status.mutable_charge_option() = monthlyCardFor(context);
    status.set_left_days(status.charge_option().left_days());
    const bool isUsed = context.state->monthly_card_day() == dayOf(context.world.now());
    status.set_is_avaliable_today(status.left_days() > 0 && !isUsed);
    status.set_todo_count(status.is_avaliable_today());
    return status;
}

void useMonthlyCard(CallContext& context, const MonthlyCardUseInput&, MonthlyCardUseOutput& output) {
    const MonthlyCardStatus before = monthlyCardOf(context);
    if (!before.is_avaliable_today())
        return context.refuse(output, kNotPossible, "今天没有可领取的钻石 || No diamonds to claim today");
    context.state->set_monthly_card_day(dayOf(context.world.now()));
    auto& diamonds = *output.mutable_data()->mutable_diamond();
    diamonds.set_looted_type(qorv::pb::entity::common::ITEM);
    diamonds.set_item_class_id(kDiamond);
    diamonds.set_quantity(before.charge_option().daily_diamond());
    give(*context.player, context.world.tables, diamonds);
    *output.mutable_data()->mutable_monthly_card_status() = monthlyCardOf(context);
}

// --- List of activities

ActivityRefreshOutputData activitiesOf(const CallContext& context) {
    using namespace qorv::pb::entity::game::event_data;
    using namespace qorv::pb::entity::game::market_data;
    constexpr unsigned kAll[] = {95005, 95003, 95002, 95001, 95004, 95009, 95011, 95012, 95013, 95021, 95022, 95023};
    constexpr unsigned kMerchant = 95013;
    ActivityRefreshOutputData data;
    for (const unsigned id : kAll)
        if (id != kMerchant || isMerchantHere(context)) data.add_activity_ids(id);
    *data.mutable_holy_wine_drink_activity() = holyWineOf(context);
    *data.mutable_soul_sacrifice_activity() = sacrificeOf(context);
    *data.mutable_card_lottery_activity() = lotteryStateOf(context);
    *data.mutable_monthly_card_status() = monthlyCardOf(context);
    *data.mutable_golden_apple_activity() = goldenAppleOf(context);
    const unsigned tries = context.player->status().conditional_campaign_challenge_times_left();
    data.mutable_race_campaign_activity()->set_todo_count(tries);
    data.mutable_vocation_campaign_activity()->set_todo_count(tries);
    data.mutable_expedition_activity()->set_todo_count(tries);
    *data.mutable_normal_market_activity() = marketActivityOf(context, NormalMarket);
    *data.mutable_black_market_activity() = marketActivityOf(context, BlackMarket);
    *data.mutable_wander_market_activity() = marketActivityOf(context, WanderMarket);
    // Clear the counters of locked activities, so that the client shows no notification badges for them.
    const auto isLocked = [&](int feature) { return !isOpen(*context.player, context.world.tables, feature); };
    if (isLocked(HOLY_WINE_DRINK)) data.mutable_holy_wine_drink_activity()->set_todo_count(0);
    if (isLocked(SOUL_SACRIFICE)) data.mutable_soul_sacrifice_activity()->set_todo_count(0);
    if (isLocked(CARD_LOTTERY)) data.mutable_card_lottery_activity()->set_free_times(0);
    if (isLocked(MONTHLY_CHARGE_BONUS)) data.mutable_monthly_card_status()->set_todo_count(0);
    return data;
}

}  // namespace

unsigned countActivitiesToDo(const CallContext& context) {
    const ActivityRefreshOutputData data = activitiesOf(context);
    const unsigned counts[] = {data.holy_wine_drink_activity().todo_count(),
                               data.soul_sacrifice_activity().todo_count(),
                               data.card_lottery_activity().free_times(),
                               data.monthly_card_status().todo_count(),
                               data.normal_market_activity().todo_count(),
                               data.black_market_activity().todo_count(),
                               isMerchantHere(context) ? data.wander_market_activity().todo_count() : 0,
                               data.race_campaign_activity().todo_count(),
                               data.vocation_campaign_activity().todo_count(),
                               data.expedition_activity().todo_count()};
    return unsigned(std::count_if(std::begin(counts), std::end(counts), [](unsigned count) { return count > 0; }));
}

void teachToTakeGifts(const CallContext& context, EventList& events, bool isEntering) {
    const auto& team = context.player->formation().queue();
    const unsigned gift = context.world.tables.get<PlayerLevelPackages>().player_level_packages(0).package_class_id();
    const bool isReady = context.state->hero_draws().is_taught() &&
                         std::count_if(team.begin(), team.end(), [](unsigned heroId) { return heroId != 0; }) > 1;
    if (!isReady || countItems(*context.player, gift) == 0) return;
    if (context.state->is_invited_to_gifts() && !isEntering) return;
    context.state->set_is_invited_to_gifts(true);
    events.add_events()->set_event(EventList::FIRST_TIME_OPEN_STORAGE);
}

void addActivities(World& world) {
    world.handleForPlayer<ActivityRefreshInput, ActivityRefreshOutput>(
        "Activity/ActivityRefresh", [](CallContext& context, const ActivityRefreshInput& input, auto& output) {
            ActivityRefreshOutputData& data = *output.mutable_data();
            data = activitiesOf(context);
            // Remove activities that this version of the client doesn't support.
            const auto& known = input.data().activities();
            eraseIf(*data.mutable_activity_ids(),
                    [&](unsigned id) { return std::find(known.begin(), known.end(), id) == known.end(); });
            data.set_todo_count(countActivitiesToDo(context));
        });
    world.handleForPlayer<CardLotteryInput, CardLotteryOutput>("Activity/CardLottery", playLottery);
    world.handleForPlayer<MonthlyCardUseInput, MonthlyCardUseOutput>("UserData/MonthlyCardUse", useMonthlyCard);
}

}  // namespace sandbox
