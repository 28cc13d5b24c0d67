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

// --- Card lottery: the prize is the card that appears three times

constexpr unsigned kFreePlays = 2, kPlayCost = 20;
constexpr std::array kCards = {diamond_5, diamond_20, diamond_58, diamond_188, diamond_588, diamond_1888};

Lottery& lotteryOf(const Session& session) {
    Lottery& lottery = *session.state->mutable_lottery();
    const unsigned today = dayOf(session.world.now());
    if (lottery.day() != today) lottery.set_free_plays(kFreePlays);
    lottery.set_day(today);
    return lottery;
}

CardLotteryActivity lotteryStateOf(const Session& session) {
    CardLotteryActivity activity;
    activity.set_free_times(lotteryOf(session).free_plays());
    activity.set_diamond_amount(countItems(*session.player, kDiamond));
    activity.set_cost(kPlayCost);
    return activity;
}

/// Returns the prize of a play in diamonds, or 0 in about 44% of cases. On average, a play costs slightly more than it
/// wins. The player's first play always wins.
unsigned drawWin(unsigned play, std::minstd_rand& random) {
    if (play == 1) return diamond_58;
    constexpr unsigned kShares[] = {240, 200, 100, 20, 3, 1};  // number of wins per 1000 plays, for each card
    unsigned drawn = unsigned(random() % 1000);
    for (std::size_t i = 0; i < kCards.size(); ++i) {
        if (drawn < kShares[i]) return unsigned(kCards[i]);
        drawn -= kShares[i];
    }
    return 0;
}

/// Lays out nine cards: three of the winning card if there is one, and at most two of each other card.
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

void playLottery(Session& session, const CardLotteryInput&, CardLotteryOutput& output) {
    Lottery& lottery = lotteryOf(session);
    if (lottery.free_plays() > 0)
        lottery.set_free_plays(lottery.free_plays() - 1);
    else if (!takeItems(*session.player, kDiamond, kPlayCost))
        return session.refuse(output, kNotPossible, "钻石不足 || Not enough diamonds");
    lottery.set_count(lottery.count() + 1);
    std::minstd_rand random(unsigned(session.world.now()) + lottery.count() * 7919);
    random.discard(3);
    const unsigned won = drawWin(lottery.count(), random);
    giveItems(*session.player, kDiamond, won);
    CardLotteryActivity& activity = *output.mutable_data()->mutable_card_lottery_activity();
    activity = lotteryStateOf(session);
    layCards(activity, won, random);
    activity.set_win_amount(won);
}

// --- Monthly card

MonthlyCardStatus monthlyCardOf(const Session& session) {
    MonthlyCardStatus status;
    *status.mutable_charge_option() = monthlyCardFor(session);
    status.set_left_days(status.charge_option().left_days());
    const bool isUsed = session.state->monthly_card_day() == dayOf(session.world.now());
    status.set_is_avaliable_today(status.left_days() > 0 && !isUsed);
    status.set_todo_count(status.is_avaliable_today());
    return status;
}

void useMonthlyCard(Session& session, const MonthlyCardUseInput&, MonthlyCardUseOutput& output) {
    const MonthlyCardStatus before = monthlyCardOf(session);
    if (!before.is_avaliable_today())
        return session.refuse(output, kNotPossible, "今天没有可领取的钻石 || No diamonds to claim today");
    session.state->set_monthly_card_day(dayOf(session.world.now()));
    auto& diamonds = *output.mutable_data()->mutable_diamond();
    diamonds.set_looted_type(qorv::pb::entity::common::ITEM);
    diamonds.set_item_class_id(kDiamond);
    diamonds.set_quantity(before.charge_option().daily_diamond());
    give(*session.player, session.world.tables, diamonds);
    *output.mutable_data()->mutable_monthly_card_status() = monthlyCardOf(session);
}

// --- List of activities

ActivityRefreshOutputData activitiesOf(const Session& session) {
    using namespace qorv::pb::entity::game::event_data;
    using namespace qorv::pb::entity::game::market_data;
    constexpr unsigned kAll[] = {95005, 95003, 95002, 95001, 95004, 95009, 95011, 95012, 95013, 95021, 95022, 95023};
    constexpr unsigned kMerchant = 95013;
    ActivityRefreshOutputData data;
    for (const unsigned id : kAll)
        if (id != kMerchant || isMerchantHere(session)) data.add_activity_ids(id);
    *data.mutable_holy_wine_drink_activity() = holyWineOf(session);
    *data.mutable_soul_sacrifice_activity() = sacrificeOf(session);
    *data.mutable_card_lottery_activity() = lotteryStateOf(session);
    *data.mutable_monthly_card_status() = monthlyCardOf(session);
    *data.mutable_golden_apple_activity() = goldenAppleOf(session);
    const unsigned tries = session.player->status().conditional_campaign_challenge_times_left();
    data.mutable_race_campaign_activity()->set_todo_count(tries);
    data.mutable_vocation_campaign_activity()->set_todo_count(tries);
    data.mutable_expedition_activity()->set_todo_count(tries);
    *data.mutable_normal_market_activity() = marketActivityOf(session, NormalMarket);
    *data.mutable_black_market_activity() = marketActivityOf(session, BlackMarket);
    *data.mutable_wander_market_activity() = marketActivityOf(session, WanderMarket);
    // Clear the counters of locked activities, because the player can't use these activities yet.
    const auto isLocked = [&](int feature) { return !isOpen(*session.player, session.world.tables, feature); };
    if (isLocked(HOLY_WINE_DRINK)) data.mutable_holy_wine_drink_activity()->set_todo_count(0);
    if (isLocked(SOUL_SACRIFICE)) data.mutable_soul_sacrifice_activity()->set_todo_count(0);
    if (isLocked(CARD_LOTTERY)) data.mutable_card_lottery_activity()->set_free_times(0);
    if (isLocked(MONTHLY_CHARGE_BONUS)) data.mutable_monthly_card_status()->set_todo_count(0);
    return data;
}

}  // namespace

unsigned countActivitiesToDo(const Session& session) {
    const ActivityRefreshOutputData data = activitiesOf(session);
    const unsigned counts[] = {data.holy_wine_drink_activity().todo_count(),
                               data.soul_sacrifice_activity().todo_count(),
                               data.card_lottery_activity().free_times(),
                               data.monthly_card_status().todo_count(),
                               data.normal_market_activity().todo_count(),
                               data.black_market_activity().todo_count(),
                               isMerchantHere(session) ? data.wander_market_activity().todo_count() : 0,
                               data.race_campaign_activity().todo_count(),
                               data.vocation_campaign_activity().todo_count(),
                               data.expedition_activity().todo_count()};
    return unsigned(std::count_if(std::begin(counts), std::end(counts), [](unsigned count) { return count > 0; }));
}

void teachToTakeGifts(const Session& session, EventList& events, bool isEntering) {
    const auto& team = session.player->formation().queue();
    const unsigned gift = session.world.tables.get<PlayerLevelPackages>().player_level_packages(0).package_class_id();
    const bool isReady = session.state->hero_draws().is_taught() &&
                         std::count_if(team.begin(), team.end(), [](unsigned heroId) { return heroId != 0; }) > 1;
    if (!isReady || countItems(*session.player, gift) == 0) return;
    if (session.state->is_invited_to_gifts() && !isEntering) return;
    session.state->set_is_invited_to_gifts(true);
    events.add_events()->set_event(EventList::FIRST_TIME_OPEN_STORAGE);
}

void addActivities(World& world) {
    world.handleForPlayer<ActivityRefreshInput, ActivityRefreshOutput>(
        "Activity/ActivityRefresh", [](Session& session, const ActivityRefreshInput& input, auto& output) {
            ActivityRefreshOutputData& data = *output.mutable_data();
            data = activitiesOf(session);
            // Remove activities that this version of the client doesn't support.
            const auto& known = input.data().activities();
            eraseIf(*data.mutable_activity_ids(),
                    [&](unsigned id) { return std::find(known.begin(), known.end(), id) == known.end(); });
            data.set_todo_count(countActivitiesToDo(session));
        });
    world.handleForPlayer<CardLotteryInput, CardLotteryOutput>("Activity/CardLottery", playLottery);
    world.handleForPlayer<MonthlyCardUseInput, MonthlyCardUseOutput>("UserData/MonthlyCardUse", useMonthlyCard);
}

}  // namespace sandbox
