// Activity hub: the list of running activities (limited-time events), the card lottery, and the monthly card's daily
// diamonds.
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
#include "sandbox/ActivityStates.h"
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

constexpr unsigned kFreePlaysPerDay = 2, kPlayPrice = 20;
/// The card types. Each enumerator's value is the card's prize in diamonds.
constexpr std::array kCardTypes = {diamond_5, diamond_20, diamond_58, diamond_188, diamond_588, diamond_1888};

/// Returns the player's lottery record. On a new day, first resets the number of free plays.
Lottery& todaysLottery(const CallContext& context) {
    Lottery& lottery = *context.playerState->mutable_lottery();
    const unsigned today = calendarDay(context.world.now());
    if (lottery.day() != today) lottery.set_free_plays(kFreePlaysPerDay);
    lottery.set_day(today);
    return lottery;
}

CardLotteryActivity createLotteryActivity(const CallContext& context) {
    CardLotteryActivity activity;
    activity.set_free_times(todaysLottery(context).free_plays());
    activity.set_diamond_amount(countItems(*context.player, kDiamond));
    activity.set_cost(kPlayPrice);
    return activity;
}

/// Draws the prize for one play, in diamonds. About 44% of plays win nothing, and the average prize is slightly lower
/// than the price of a play. The player's first play always wins.
unsigned drawWonDiamonds(unsigned playCount, std::minstd_rand& random) {
    if (playCount == 1) return diamond_58;
    constexpr unsigned kWinsPer1000Plays[] = {240, 200, 100, 20, 3, 1};  // in the order of `kCardTypes`
    unsigned randomNumber = unsigned(random() % 1000);
    for (std::size_t i = 0; i < kCardTypes.size(); ++i) {
        if (randomNumber < kWinsPer1000Plays[i]) return unsigned(kCardTypes[i]);
        randomNumber -= kWinsPer1000Plays[i];
    }
    return 0;
}

/// Adds nine cards in random order. Three cards of the same type mean a win, so there are three cards of the winning
/// type (if any), and at most two of each other type.
void addCards(CardLotteryActivity& activity, unsigned wonDiamonds, std::minstd_rand& random) {
    constexpr std::size_t kCardCount = 9;
    std::vector<CardType> cards, losingCards;
    for (const CardType type : kCardTypes) {
        if (unsigned(type) == wonDiamonds)
            cards.insert(cards.end(), 3, type);
        else
            losingCards.insert(losingCards.end(), 2, type);
    }
    std::shuffle(losingCards.begin(), losingCards.end(), random);
    const auto losingCardCount = std::ptrdiff_t(kCardCount - cards.size());
    cards.insert(cards.end(), losingCards.begin(), losingCards.begin() + losingCardCount);
    std::shuffle(cards.begin(), cards.end(), random);
    for (const CardType card : cards) activity.add_cards(card);
}

void playLottery(CallContext& context, const CardLotteryInput&, CardLotteryOutput& output) {
    Lottery& lottery = todaysLottery(context);
    if (lottery.free_plays() > 0) {
        lottery.set_free_plays(lottery.free_plays() - 1);
    } else {
        const bool hasPaid = removeItems(*context.player, kDiamond, kPlayPrice);
        if (!hasPaid) return context.fail(output, kInvalidRequest, "钻石不足 || Not enough diamonds");
    }
    lottery.set_count(lottery.count() + 1);
    // Include the number of plays in the seed, so that two plays in the same second have different results.
    std::minstd_rand random(unsigned(context.world.now()) + lottery.count() * 7919);
    random.discard(3);  // skip the first numbers, which are similar for similar seeds
    const unsigned wonDiamonds = drawWonDiamonds(lottery.count(), random);
    giveItems(*context.player, kDiamond, wonDiamonds);
    CardLotteryActivity& activity = *output.mutable_data()->mutable_card_lottery_activity();
    activity = createLotteryActivity(context);
    addCards(activity, wonDiamonds, random);
    activity.set_win_amount(wonDiamonds);
}

// --- Monthly card

MonthlyCardStatus createMonthlyCardStatus(const CallContext& context) {
    MonthlyCardStatus status;
    *status.mutable_charge_option() = createMonthlyCardOption(context);
    status.set_left_days(status.charge_option().left_days());
    const bool isUsedToday = context.playerState->monthly_card_day() == calendarDay(context.world.now());
    status.set_is_avaliable_today(status.left_days() > 0 && !isUsedToday);
    status.set_todo_count(status.is_avaliable_today());
    return status;
}

void useMonthlyCard(CallContext& context, const MonthlyCardUseInput&, MonthlyCardUseOutput& output) {
    const MonthlyCardStatus cardStatus = createMonthlyCardStatus(context);
    if (!cardStatus.is_avaliable_today())
        return context.fail(output, kInvalidRequest, "今天没有可领取的钻石 || No diamonds to claim today");
    context.playerState->set_monthly_card_day(calendarDay(context.world.now()));
    const unsigned diamonds = cardStatus.charge_option().daily_diamond();
    giveItems(*context.player, kDiamond, diamonds);
    *output.mutable_data()->mutable_diamond() = createReward(qorv::pb::entity::common::ITEM, kDiamond, diamonds);
    *output.mutable_data()->mutable_monthly_card_status() = createMonthlyCardStatus(context);
}

// --- List of activities

ActivityRefreshOutputData createActivities(const CallContext& context) {
    using namespace qorv::pb::entity::game::event_data;
    using namespace qorv::pb::entity::game::market_data;
    // All activities, in the order in which the client lists them.
    constexpr unsigned kActivityIds[] = {95005, 95003, 95002, 95001, 95004, 95009,
                                         95011, 95012, 95013, 95021, 95022, 95023};
    constexpr unsigned kMerchantActivityId = 95013;
    const bool isMerchantPresent = updateMerchantVisit(context);
    ActivityRefreshOutputData data;
    for (const unsigned activityId : kActivityIds)
        if (activityId != kMerchantActivityId || isMerchantPresent) data.add_activity_ids(activityId);
    *data.mutable_holy_wine_drink_activity() = createHolyWineActivity(context);
    *data.mutable_soul_sacrifice_activity() = createSacrificeActivity(context);
    *data.mutable_card_lottery_activity() = createLotteryActivity(context);
    *data.mutable_monthly_card_status() = createMonthlyCardStatus(context);
    *data.mutable_golden_apple_activity() = createGoldenAppleActivity(context);
    const unsigned remainingTrialAttempts = context.player->status().conditional_campaign_challenge_times_left();
    data.mutable_race_campaign_activity()->set_todo_count(remainingTrialAttempts);
    data.mutable_vocation_campaign_activity()->set_todo_count(remainingTrialAttempts);
    data.mutable_expedition_activity()->set_todo_count(remainingTrialAttempts);
    *data.mutable_normal_market_activity() = createMarketActivity(context, NormalMarket);
    *data.mutable_black_market_activity() = createMarketActivity(context, BlackMarket);
    *data.mutable_wander_market_activity() = createMarketActivity(context, WanderMarket);
    // Clear the counters of locked activities, so that the client shows no notification badges for them.
    const auto isLocked = [&](int feature) {
        return !isFeatureUnlocked(*context.player, context.world.tables, feature);
    };
    if (isLocked(HOLY_WINE_DRINK)) data.mutable_holy_wine_drink_activity()->set_todo_count(0);
    if (isLocked(SOUL_SACRIFICE)) data.mutable_soul_sacrifice_activity()->set_todo_count(0);
    if (isLocked(CARD_LOTTERY)) data.mutable_card_lottery_activity()->set_free_times(0);
    if (isLocked(MONTHLY_CHARGE_BONUS)) data.mutable_monthly_card_status()->set_todo_count(0);
    return data;
}

}  // namespace

unsigned countAvailableActivities(const CallContext& context) {
    const ActivityRefreshOutputData data = createActivities(context);
    const bool isMerchantPresent = updateMerchantVisit(context);
    const unsigned todoCounts[] = {data.holy_wine_drink_activity().todo_count(),
                                   data.soul_sacrifice_activity().todo_count(),
                                   data.card_lottery_activity().free_times(),
                                   data.monthly_card_status().todo_count(),
                                   data.normal_market_activity().todo_count(),
                                   data.black_market_activity().todo_count(),
                                   isMerchantPresent ? data.wander_market_activity().todo_count() : 0,
                                   data.race_campaign_activity().todo_count(),
                                   data.vocation_campaign_activity().todo_count(),
                                   data.expedition_activity().todo_count()};
    return unsigned(
        std::count_if(std::begin(todoCounts), std::end(todoCounts), [](unsigned count) { return count > 0; }));
}

void startGiftTutorial(const CallContext& context, EventList& events, bool isEnteringGame) {
    const auto& formation = context.player->formation().queue();
    const auto heroCount = formation.size() - std::count(formation.begin(), formation.end(), 0u);
    const bool isPreviousStepDone = context.playerState->hero_draws().is_tutorial_done() && heroCount > 1;
    const auto& firstGift = context.world.tables.get<PlayerLevelPackages>().player_level_packages(0);
    const bool hasFirstGift = countItems(*context.player, firstGift.package_class_id()) != 0;
    if (!isPreviousStepDone || !hasFirstGift) return;
    // If this tutorial step has already been started, repeat it only when the player enters the game.
    if (context.playerState->is_gift_tutorial_started() && !isEnteringGame) return;
    context.playerState->set_is_gift_tutorial_started(true);
    events.add_events()->set_event(EventList::FIRST_TIME_OPEN_STORAGE);
}

void registerActivitiesHandlers(World& world) {
    world.registerPlayerHandler<ActivityRefreshInput, ActivityRefreshOutput>(
        "Activity/ActivityRefresh", [](CallContext& context, const ActivityRefreshInput& input, auto& output) {
            ActivityRefreshOutputData& data = *output.mutable_data();
            data = createActivities(context);
            // Remove activities that this version of the client doesn't support.
            const auto& supportedIds = input.data().activities();
            eraseIf(*data.mutable_activity_ids(), [&](unsigned id) {
                return std::find(supportedIds.begin(), supportedIds.end(), id) == supportedIds.end();
            });
            data.set_todo_count(countAvailableActivities(context));
        });
    world.registerPlayerHandler<CardLotteryInput, CardLotteryOutput>("Activity/CardLottery", playLottery);
    world.registerPlayerHandler<MonthlyCardUseInput, MonthlyCardUseOutput>("UserData/MonthlyCardUse", useMonthlyCard);
}

}  // namespace sandbox
