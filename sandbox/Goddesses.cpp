// The golden apple activity: players offer apples and souls to goddesses and receive gifts in return.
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

GoddessFavour& favourOf(const CallContext& context, int option) {
    auto& favours = *context.playerState->mutable_favours();
    if (GoddessFavour* const existingFavour = find(favours, &GoddessFavour::option, unsigned(option)))
        return *existingFavour;
    GoddessFavour& favour = *favours.Add();
    favour.set_option(unsigned(option));
    return favour;
}

/// If a new week has begun, moves the player's hearts to the ranking of the previous week and starts counting from 0
/// again. Weeks begin on Mondays.
void updateHeartsWeek(const CallContext& context) {
    PlayerState& state = *context.playerState;
    constexpr int kWeekdayOffset = 3;  // day 0, 1970-01-01, was a Thursday
    const unsigned week = unsigned(daysSinceEpoch(context.world.now()) + kWeekdayOffset) / 7,
                   previousWeek = state.hearts_week();
    if (previousWeek == week) return;
    state.set_hearts_week(week);
    if (previousWeek == 0) return;
    state.set_last_red_hearts(previousWeek + 1 == week ? state.red_hearts() : 0);
    state.set_red_hearts(0);
}

unsigned intimacyNeededFor(const GoldenAppleConfig& config, int option) {
    return option == Hera     ? config.hera_intimacy()
           : option == Athena ? config.athena_intimacy()
                              : config.aphrodite_intimacy();
}

/// Returns how much intimacy one soul of this hero earns. It depends on the hero's quality.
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

/// Handles an offering. Hera accepts only souls, Aphrodite only apples, and Athena both.
void makeOffering(CallContext& context, const GoldenAppleInput& input, GoldenAppleOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    const auto& config = tables.get<ConfigMisc>().golden_apple_config();
    const auto& offering = input.data();
    const bool isAccepted = (offering.golden_apple_count() == 0 || offering.option() != Hera) &&
                            (offering.souls().empty() || offering.option() != Aphrodite);
    if (!isAccepted || !removeItems(player, kGoldenApple, offering.golden_apple_count()))
        return context.fail(output, kInvalidRequest, "女神不收这份祭品 || The goddess doesn't accept this");
    unsigned intimacy = offering.golden_apple_count() * config.golden_apple_offer_intimacy();
    for (const auto& soul : offering.souls()) {
        auto& stacks = *player.mutable_storage()->mutable_storage_hero_soul()->mutable_hero_souls();
        if (!removeFromStack(stacks, &HeroSoul::hero_class_id, soul.soul_class_no(), soul.soul_count()))
            return context.fail(output, kInvalidRequest, "魂魄不足 || Not enough souls");
        intimacy += intimacyPerSoul(tables, soul.soul_class_no()) * soul.soul_count();
    }
    if (intimacy == 0) return context.fail(output, kInvalidRequest, "没有祭品 || No offering chosen");
    GoddessFavour& favour = favourOf(context, offering.option());
    const unsigned intimacyPerGift = intimacyNeededFor(config, offering.option());
    const unsigned progress = favour.progress() + intimacy;
    favour.set_gifts(favour.gifts() + progress / intimacyPerGift);
    favour.set_progress(progress % intimacyPerGift);
    updateHeartsWeek(context);
    context.playerState->set_red_hearts(context.playerState->red_hearts() + std::max(intimacy / 10, 1u));
    *output.mutable_data()->mutable_golden_apple_activity() = goldenAppleActivity(context);
}

void drawGift(CallContext& context, const GoldenAppleLotteryInput& input, GoldenAppleLotteryOutput& output) {
    GoddessFavour& favour = favourOf(context, input.data().option());
    if (favour.gifts() == 0) return context.fail(output, kInvalidRequest, "还没有礼物 || She has no gift for you yet");
    favour.set_gifts(favour.gifts() - 1);
    const std::pair<unsigned, unsigned> gifts[] = {{kCoin, 3000}, {kDiamond, 20}, {17014, 1}};
    for (const auto& [item, count] : gifts) {
        Looted& loot = *output.mutable_data()->add_lottery_results();
        loot.set_looted_type(ITEM);
        loot.set_item_class_id(item);
        loot.set_quantity(count);
        giveReward(*context.player, context.world.tables, loot);
    }
    *output.mutable_data()->mutable_golden_apple_activity() = goldenAppleActivity(context);
}

/// Ranks the players by hearts. Last week's ranking omits the current player if they had no hearts.
void rankByHearts(CallContext& context, const GoldenAppleRankInput& input, GoldenAppleRankOutput& output) {
    constexpr unsigned kListedRivals = 12;
    const bool isLastWeek = input.data().is_last_week();
    updateHeartsWeek(context);
    const unsigned ownHearts = isLastWeek ? context.playerState->last_red_hearts() : context.playerState->red_hearts();
    const auto addRank = [&](const Player::Status& playerStatus, unsigned hearts, bool isMe) {
        auto& item = *output.mutable_data()->add_ranks();
        item.set_player_id(playerStatus.player_id());
        item.set_player_name(playerStatus.name());
        item.set_player_level(playerStatus.level());
        item.set_avatar_id(playerStatus.avatar_class_id());
        item.set_red_heart_count(hearts);
        item.set_is_me(isMe);
    };
    bool isPlayerListed = isLastWeek && ownHearts == 0;
    for (unsigned position = 0; position < kListedRivals; ++position) {
        const unsigned hearts = (kListedRivals - position) * 12;
        if (!isPlayerListed && ownHearts > hearts) {
            addRank(context.player->status(), ownHearts, true);
            isPlayerListed = true;
        }
        addRank(playerFor(rivals()[position * 5 + isLastWeek], context.world).status(), hearts, false);
    }
    if (!isPlayerListed) addRank(context.player->status(), ownHearts, true);
}

}  // namespace

GoldenAppleActivity goldenAppleActivity(const CallContext& context) {
    updateHeartsWeek(context);
    GoldenAppleActivity activity;
    unsigned gifts = 0;
    for (const auto option : {Hera, Athena, Aphrodite}) {
        const GoddessFavour& favour = favourOf(context, option);
        auto& progress = *activity.add_progress_list();
        progress.set_option(option);
        progress.set_progress(favour.progress());
        progress.set_left_draw_count(favour.gifts());
        progress.set_total_intimacy(
            intimacyNeededFor(context.world.tables.get<ConfigMisc>().golden_apple_config(), option));
        gifts += favour.gifts();
    }
    activity.set_red_heart_count(context.playerState->red_hearts());
    activity.set_todo_count(gifts);
    return activity;
}

void registerGoddessesHandlers(World& world) {
    world.registerPlayerHandler<GoldenAppleInput, GoldenAppleOutput>("Activity/GoldenApple", makeOffering);
    world.registerPlayerHandler<GoldenAppleLotteryInput, GoldenAppleLotteryOutput>("Activity/GoldenAppleLottery",
                                                                                   drawGift);
    world.registerPlayerHandler<GoldenAppleRankInput, GoldenAppleRankOutput>("Activity/GoldenAppleRank", rankByHearts);
}

}  // namespace sandbox
