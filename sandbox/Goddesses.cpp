// The golden apple activity (a limited-time event): players offer golden apples and hero souls to goddesses and receive
// gifts in return.
#include "Contract/Game/Activity/GoldenAppleInput.pb.h"
#include "Contract/Game/Activity/GoldenAppleLotteryInput.pb.h"
#include "Contract/Game/Activity/GoldenAppleLotteryOutput.pb.h"
#include "Contract/Game/Activity/GoldenAppleOutput.pb.h"
#include "Contract/Game/Activity/GoldenAppleRankInput.pb.h"
#include "Contract/Game/Activity/GoldenAppleRankOutput.pb.h"
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "sandbox/ActivityStates.h"
#include "sandbox/Bots.h"

namespace sandbox {

using namespace qorv::pb::contract::game::activity;
using namespace qorv::pb::entity::common;
using namespace qorv::pb::entity::game::activity;
using namespace qorv::pb::entity::game::user_data;
using qorv::pb::entity::game::config::ConfigMisc;
using qorv::pb::entity::game::config::GoldenAppleConfig;

namespace {

constexpr unsigned kGoldenApple = 17074;

/// Returns the player's progress with a goddess: intimacy points and unclaimed gifts. `goddess` is a
/// `GoldenAppleOption`.
GoddessFavour& findOrAddFavour(const CallContext& context, int goddess) {
    auto& favours = *context.playerState->mutable_favours();
    if (GoddessFavour* const existingFavour = find(favours, &GoddessFavour::option, unsigned(goddess)))
        return *existingFavour;
    GoddessFavour& newFavour = *favours.Add();
    newFavour.set_option(unsigned(goddess));
    return newFavour;
}

/// If a new week has begun, resets the player's hearts (ranking points) to 0. Hearts from the previous week are kept
/// for last week's ranking. Weeks begin on Mondays.
void resetHeartsInNewWeek(const CallContext& context) {
    PlayerState& state = *context.playerState;
    constexpr int kWeekdayOffset = 3;  // day 0, 1970-01-01, was a Thursday
    const unsigned week = unsigned(daysSinceEpoch(context.world.now()) + kWeekdayOffset) / 7,
                   previousWeek = state.hearts_week();
    if (previousWeek == week) return;
    state.set_hearts_week(week);
    const bool isFirstWeek = previousWeek == 0;
    if (isFirstWeek) return;
    const bool wasActiveLastWeek = previousWeek + 1 == week;
    state.set_last_red_hearts(wasActiveLastWeek ? state.red_hearts() : 0);
    state.set_red_hearts(0);
}

/// Returns the number of intimacy points that the player needs for each gift of this goddess.
unsigned intimacyPerGift(const GoldenAppleConfig& config, int goddess) {
    return goddess == Hera     ? config.hera_intimacy()
           : goddess == Athena ? config.athena_intimacy()
                               : config.aphrodite_intimacy();
}

/// Returns the number of intimacy points for offering one soul of this hero. It depends on the hero's quality.
unsigned intimacyPerSoul(const Tables& tables, unsigned heroClassId) {
    const auto& config = tables.get<ConfigMisc>().golden_apple_config();
    const unsigned intimacyByQuality[] = {0,
                                          config.d_level_ghost_offer_intimacy(),
                                          config.c_level_ghost_offer_intimacy(),
                                          config.b_level_ghost_offer_intimacy(),
                                          config.a_level_ghost_offer_intimacy(),
                                          config.s_level_ghost_offer_intimacy()};
    const auto* const row = find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, heroClassId);
    return row ? intimacyByQuality[row->quality()] : 0;
}

/// Adds the intimacy points for an offering, and the gifts that they unlock. Also adds hearts for the weekly ranking.
void addIntimacy(const CallContext& context, int goddess, unsigned intimacy) {
    GoddessFavour& favour = findOrAddFavour(context, goddess);
    const auto& config = context.world.tables.get<ConfigMisc>().golden_apple_config();
    const unsigned intimacyForGift = intimacyPerGift(config, goddess);
    const unsigned totalIntimacy = favour.intimacy() + intimacy;
    favour.set_gifts(favour.gifts() + totalIntimacy / intimacyForGift);
    favour.set_intimacy(totalIntimacy % intimacyForGift);
    resetHeartsInNewWeek(context);
    const unsigned gainedHearts = std::max(intimacy / 10, 1u);
    context.playerState->set_red_hearts(context.playerState->red_hearts() + gainedHearts);
}

/// Handles an offering. Hera accepts only souls, Aphrodite only apples, and Athena both.
void makeOffering(CallContext& context, const GoldenAppleInput& input, GoldenAppleOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    const auto& config = tables.get<ConfigMisc>().golden_apple_config();
    const auto& offering = input.data();
    const int goddess = offering.option();
    const bool acceptsApples = goddess != Hera, acceptsSouls = goddess != Aphrodite;
    const bool isAccepted =
        (acceptsApples || offering.golden_apple_count() == 0) && (acceptsSouls || offering.souls().empty());
    const bool hadApples = isAccepted && removeItems(player, kGoldenApple, offering.golden_apple_count());
    if (!hadApples) return context.fail(output, kInvalidRequest, "女神不收这份祭品 || The goddess doesn't accept this");
    unsigned intimacy = offering.golden_apple_count() * config.golden_apple_offer_intimacy();
    for (const auto& soul : offering.souls()) {
        auto& stacks = *player.mutable_storage()->mutable_storage_hero_soul()->mutable_hero_souls();
        // If the player has too few souls, `fail()` restores the apples and souls that were already removed.
        const bool hadSouls =
            removeFromStack(stacks, &HeroSoul::hero_class_id, soul.soul_class_no(), soul.soul_count());
        if (!hadSouls) return context.fail(output, kInvalidRequest, "魂魄不足 || Not enough souls");
        intimacy += intimacyPerSoul(tables, soul.soul_class_no()) * soul.soul_count();
    }
    if (intimacy == 0) return context.fail(output, kInvalidRequest, "没有祭品 || No offering chosen");
    addIntimacy(context, goddess, intimacy);
    *output.mutable_data()->mutable_golden_apple_activity() = createGoldenAppleActivity(context);
}

void drawGift(CallContext& context, const GoldenAppleLotteryInput& input, GoldenAppleLotteryOutput& output) {
    constexpr unsigned kGoldenChest = 17014;
    GoddessFavour& favour = findOrAddFavour(context, input.data().option());
    if (favour.gifts() == 0) return context.fail(output, kInvalidRequest, "还没有礼物 || She has no gift for you yet");
    favour.set_gifts(favour.gifts() - 1);
    const std::pair<unsigned, unsigned> giftItems[] = {{kCoin, 3000}, {kDiamond, 20}, {kGoldenChest, 1}};
    for (const auto& [itemClassId, count] : giftItems) {
        giveItems(*context.player, itemClassId, count);
        *output.mutable_data()->add_lottery_results() = createReward(ITEM, itemClassId, count);
    }
    *output.mutable_data()->mutable_golden_apple_activity() = createGoldenAppleActivity(context);
}

/// Ranks the players by hearts. Last week's ranking omits the current player if they had no hearts.
void rankByHearts(CallContext& context, const GoldenAppleRankInput& input, GoldenAppleRankOutput& output) {
    constexpr unsigned kListedBots = 12;
    const bool isLastWeek = input.data().is_last_week();
    resetHeartsInNewWeek(context);
    const unsigned ownHearts = isLastWeek ? context.playerState->last_red_hearts() : context.playerState->red_hearts();
    const auto addRank = [&](const Player::Status& playerStatus, unsigned hearts, bool isMe) {
        auto& rank = *output.mutable_data()->add_ranks();
        rank.set_player_id(playerStatus.player_id());
        rank.set_player_name(playerStatus.name());
        rank.set_player_level(playerStatus.level());
        rank.set_avatar_id(playerStatus.avatar_class_id());
        rank.set_red_heart_count(hearts);
        rank.set_is_me(isMe);
    };
    const auto addOwnRank = [&] { addRank(context.player->status(), ownHearts, /*isMe=*/true); };
    const unsigned firstBot = isLastWeek ? 1 : 0;  // the rankings of this week and last week list different bots
    bool mustAddPlayer = !isLastWeek || ownHearts != 0;
    for (unsigned i = 0; i < kListedBots; ++i) {
        const unsigned botHearts = (kListedBots - i) * 12;
        if (mustAddPlayer && ownHearts > botHearts) {
            addOwnRank();
            mustAddPlayer = false;
        }
        const Bot& bot = rankedBots()[firstBot + i * 5];
        addRank(createBotStatus(bot, context.world), botHearts, /*isMe=*/false);
    }
    if (mustAddPlayer) addOwnRank();
}

}  // namespace

GoldenAppleActivity createGoldenAppleActivity(const CallContext& context) {
    resetHeartsInNewWeek(context);
    GoldenAppleActivity activity;
    const auto& config = context.world.tables.get<ConfigMisc>().golden_apple_config();
    unsigned giftCount = 0;
    for (const auto goddess : {Hera, Athena, Aphrodite}) {
        const GoddessFavour& favour = findOrAddFavour(context, goddess);
        auto& progress = *activity.add_progress_list();
        progress.set_option(goddess);
        progress.set_progress(favour.intimacy());
        progress.set_left_draw_count(favour.gifts());
        progress.set_total_intimacy(intimacyPerGift(config, goddess));
        giftCount += favour.gifts();
    }
    activity.set_red_heart_count(context.playerState->red_hearts());
    activity.set_todo_count(giftCount);
    return activity;
}

void registerGoddessesHandlers(World& world) {
    world.registerPlayerHandler<GoldenAppleInput, GoldenAppleOutput>("Activity/GoldenApple", makeOffering);
    world.registerPlayerHandler<GoldenAppleLotteryInput, GoldenAppleLotteryOutput>("Activity/GoldenAppleLottery",
                                                                                   drawGift);
    world.registerPlayerHandler<GoldenAppleRankInput, GoldenAppleRankOutput>("Activity/GoldenAppleRank", rankByHearts);
}

}  // namespace sandbox
