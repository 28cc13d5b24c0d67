// The golden apple activity: players offer apples and souls to goddesses and receive gifts in return.
#include "Contract/Game/Activity/GoldenAppleInput.pb.h"
#include "Contract/Game/Activity/GoldenAppleLotteryInput.pb.h"
#include "Contract/Game/Activity/GoldenAppleLotteryOutput.pb.h"
#include "Contract/Game/Activity/GoldenAppleOutput.pb.h"
#include "Contract/Game/Activity/GoldenAppleRankInput.pb.h"
#include "Contract/Game/Activity/GoldenAppleRankOutput.pb.h"
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "sandbox/Bots.h"
#include "sandbox/Fairs.h"

namespace sandbox {

using namespace qorv::pb::contract::game::activity;
using namespace qorv::pb::entity::common;
using namespace qorv::pb::entity::game::activity;
using namespace qorv::pb::entity::game::user_data;
using qorv::pb::entity::game::config::ConfigMisc;
using qorv::pb::entity::game::config::GoldenAppleConfig;

namespace {

constexpr unsigned kGoldenApple = 17074;

Favour& favourOf(const CallContext& context, int option) {
    auto& favours = *context.state->mutable_favours();
    if (Favour* const known = find(favours, &Favour::option, unsigned(option))) return *known;
    Favour& favour = *favours.Add();
    favour.set_option(unsigned(option));
    return favour;
}

/// If a new week has begun, moves the player's hearts to the ranking of the previous week and starts counting from 0
/// again. Weeks begin on Mondays.
void beginWeek(const CallContext& context) {
    PlayerState& state = *context.state;
    constexpr int kFirstDay = 3;  // day 0, 1970-01-01, was a Thursday
    const unsigned week = unsigned(dayNumber(context.world.now()) + kFirstDay) / 7, before = state.hearts_week();
    if (before == week) return;
    state.set_hearts_week(week);
    if (before == 0) return;
    state.set_last_red_hearts(before + 1 == week ? state.red_hearts() : 0);
    state.set_red_hearts(0);
}

unsigned intimacyFor(const GoldenAppleConfig& config, int option) {
    return option == Hera     ? config.hera_intimacy()
           : option == Athena ? config.athena_intimacy()
                              : config.aphrodite_intimacy();
}

/// Returns how much intimacy one soul of this hero earns. It depends on the hero's quality.
unsigned worthOf(const Tables& tables, unsigned heroClassId) {
    const auto& config = tables.get<ConfigMisc>().golden_apple_config();
    const unsigned worth[] = {0,
                              config.d_level_ghost_offer_intimacy(),
                              config.c_level_ghost_offer_intimacy(),
                              config.b_level_ghost_offer_intimacy(),
                              config.a_level_ghost_offer_intimacy(),
                              config.s_level_ghost_offer_intimacy()};
    const auto* const row = find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, heroClassId);
    return row ? worth[row->quality()] : 0;
}

/// Handles an offering. Hera accepts only souls, Aphrodite only apples, and Athena both.
void offer(CallContext& context, const GoldenAppleInput& input, GoldenAppleOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    const auto& config = tables.get<ConfigMisc>().golden_apple_config();
    const auto& given = input.data();
    const bool isWanted = (given.golden_apple_count() == 0 || given.option() != Hera) &&
                          (given.souls().empty() || given.option() != Aphrodite);
    if (!isWanted || !takeItems(player, kGoldenApple, given.golden_apple_count()))
        return context.refuse(output, kNotPossible, "女神不收这份祭品 || The goddess doesn't accept this");
    unsigned gained = given.golden_apple_count() * config.golden_apple_offer_intimacy();
    for (const auto& soul : given.souls()) {
        auto& stacks = *player.mutable_storage()->mutable_storage_hero_soul()->mutable_hero_souls();
        if (!takeFromStack(stacks, &HeroSoul::hero_class_id, soul.soul_class_no(), soul.soul_count()))
            return context.refuse(output, kNotPossible, "魂魄不足 || Not enough souls");
        gained += worthOf(tables, soul.soul_class_no()) * soul.soul_count();
    }
    if (gained == 0) return context.refuse(output, kNotPossible, "没有祭品 || No offering chosen");
    Favour& favour = favourOf(context, given.option());
    const unsigned total = intimacyFor(config, given.option());
    const unsigned progress = favour.progress() + gained;
    favour.set_gifts(favour.gifts() + progress / total);
    favour.set_progress(progress % total);
    beginWeek(context);
    context.state->set_red_hearts(context.state->red_hearts() + std::max(gained / 10, 1u));
    *output.mutable_data()->mutable_golden_apple_activity() = goldenAppleOf(context);
}

void drawGift(CallContext& context, const GoldenAppleLotteryInput& input, GoldenAppleLotteryOutput& output) {
    Favour& favour = favourOf(context, input.data().option());
    if (favour.gifts() == 0) return context.refuse(output, kNotPossible, "还没有礼物 || She has no gift for you yet");
    favour.set_gifts(favour.gifts() - 1);
    const std::pair<unsigned, unsigned> things[] = {{kCoin, 3000}, {kDiamond, 20}, {17014, 1}};
    for (const auto& [item, count] : things) {
        Looted& thing = *output.mutable_data()->add_lottery_results();
        thing.set_looted_type(ITEM);
        thing.set_item_class_id(item);
        thing.set_quantity(count);
        give(*context.player, context.world.tables, thing);
    }
    *output.mutable_data()->mutable_golden_apple_activity() = goldenAppleOf(context);
}

/// Ranks the players by hearts. Last week's ranking omits the current player if they had no hearts.
void listHearts(CallContext& context, const GoldenAppleRankInput& input, GoldenAppleRankOutput& output) {
    constexpr unsigned kPlaces = 12;
    const bool isLastWeek = input.data().is_last_week();
    beginWeek(context);
    const unsigned own = isLastWeek ? context.state->last_red_hearts() : context.state->red_hearts();
    const auto add = [&](const Player::Status& who, unsigned hearts, bool isMe) {
        auto& item = *output.mutable_data()->add_ranks();
        item.set_player_id(who.player_id());
        item.set_player_name(who.name());
        item.set_player_level(who.level());
        item.set_avatar_id(who.avatar_class_id());
        item.set_red_heart_count(hearts);
        item.set_is_me(isMe);
    };
    bool isListed = isLastWeek && own == 0;
    for (unsigned place = 0; place < kPlaces; ++place) {
        const unsigned hearts = (kPlaces - place) * 12;
        if (!isListed && own > hearts) {
            add(context.player->status(), own, true);
            isListed = true;
        }
        add(playerFor(rivals()[place * 5 + isLastWeek], context.world).status(), hearts, false);
    }
    if (!isListed) add(context.player->status(), own, true);
}

}  // namespace

GoldenAppleActivity goldenAppleOf(const CallContext& context) {
    beginWeek(context);
    GoldenAppleActivity activity;
    unsigned gifts = 0;
    for (const auto option : {Hera, Athena, Aphrodite}) {
        const Favour& favour = favourOf(context, option);
        auto& progress = *activity.add_progress_list();
        progress.set_option(option);
        progress.set_progress(favour.progress());
        progress.set_left_draw_count(favour.gifts());
        progress.set_total_intimacy(intimacyFor(context.world.tables.get<ConfigMisc>().golden_apple_config(), option));
        gifts += favour.gifts();
    }
    activity.set_red_heart_count(context.state->red_hearts());
    activity.set_todo_count(gifts);
    return activity;
}

void addGoddesses(World& world) {
    world.handleForPlayer<GoldenAppleInput, GoldenAppleOutput>("Activity/GoldenApple", offer);
    world.handleForPlayer<GoldenAppleLotteryInput, GoldenAppleLotteryOutput>("Activity/GoldenAppleLottery", drawGift);
    world.handleForPlayer<GoldenAppleRankInput, GoldenAppleRankOutput>("Activity/GoldenAppleRank", listHearts);
}

}  // namespace sandbox
