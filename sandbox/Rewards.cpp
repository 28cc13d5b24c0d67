// Rewards for logging in each day, and for time spent in the game.
#include "sandbox/Rewards.h"

#include "Contract/Game/UserData/OnlineRewardGetInput.pb.h"
#include "Contract/Game/UserData/OnlineRewardGetOutput.pb.h"
#include "sandbox/Growth.h"

namespace sandbox {

using namespace qorv::pb::contract::game::user_data;
using namespace qorv::pb::entity::game::event_data;
using qorv::pb::entity::common::Looted;
using qorv::pb::entity::game::reward_data::RewardLogin;
using Loots = google::protobuf::RepeatedPtrField<Looted>;

namespace {

struct Gift {
    unsigned itemClassId;
    unsigned count;
};
constexpr unsigned kHolyWine = 17007;

void giveGifts(Player& player, std::initializer_list<Gift> gifts, Loots& lootList) {
    for (const Gift& gift : gifts) {
        giveItems(player, gift.itemClassId, gift.count);
        Looted& loot = *lootList.Add();
        loot.set_looted_type(qorv::pb::entity::common::ITEM);
        loot.set_item_class_id(gift.itemClassId);
        loot.set_quantity(gift.count);
    }
}

// --- Rewards for time spent in the game

void startNextOnlineReward(const CallContext& context, OnlineReward& reward) {
    constexpr unsigned kAdditionalWait = 300;
    reward.set_order_no(reward.order_no() + 1);
    reward.set_left_times(reward.left_times() - 1);
    const unsigned wait = reward.left_times() > 0 ? reward.total_second() + kAdditionalWait : 0;
    reward.set_total_second(wait);
    reward.set_ready_at(context.world.now() + wait);
}

void claimOnlineReward(CallContext& context, const OnlineRewardGetInput&, OnlineRewardGetOutput& output) {
    OnlineReward& reward = *context.playerState->mutable_online_reward();
    // The number in the request isn't checked. The client only learns it from the previous claim, and that response may
    // have been lost.
    if (reward.left_times() == 0 || reward.ready_at() > context.world.now())
        return context.fail(output, kInvalidRequest, "奖励还没准备好 || Your reward isn't ready yet");

    auto& result = *output.mutable_data();
    if (reward.order_no() % 2 == 1)
        giveGifts(*context.player, {{kCoin, 500}}, *result.mutable_items());
    else
        giveGifts(*context.player, {{kCoin, 800}, {kDiamond, 10}, {kHolyWine, 1}}, *result.mutable_items());
    giveExperience(*context.player, context.world.tables, 60, *output.mutable_events());

    startNextOnlineReward(context, reward);
    auto& next = *result.mutable_next_reward_info();
    next.set_total_second(reward.total_second());
    next.set_remaining_second(reward.total_second());
    next.set_order_no(reward.left_times() > 0 ? reward.order_no() : 0);
    next.set_reward_left_times(reward.left_times());
}

}  // namespace

void resetOnlineRewards(OnlineReward& reward, std::int64_t now) {
    constexpr unsigned kRewardsPerDay = 5, kFirstWait = 300;  // rewards per day, and seconds until the first one
    if (reward.left_times() != 0) return;
    reward.Clear();
    reward.set_left_times(kRewardsPerDay);
    reward.set_total_second(kFirstWait);
    reward.set_ready_at(now + kFirstWait);
}

void giveLoginReward(CallContext& context, EventList& events) {
    PlayerState& state = *context.playerState;
    const bool isFirstLoginToday = state.last_login_day() != state.day();
    if (!isFirstLoginToday && state.is_login_reward_seen()) return;
    state.set_last_login_day(state.day());
    state.set_login_day_count(state.login_day_count() + isFirstLoginToday);
    state.set_is_login_reward_seen(false);
    constexpr int kWeek = 7;
    const int todayIndex = int(state.login_day_count() - 1) % kWeek;

    EventList_EventData& event = *events.add_events();
    event.set_event(EventList::LOGIN_REWARD);
    for (int day = 0; day < kWeek; ++day) {
        auto& rewards = *event.mutable_login_reward()->add_rewards_for_days();
        rewards.set_days(unsigned(day + 1));
        rewards.set_status(day < todayIndex    ? RewardLogin::TAKEN
                           : day == todayIndex ? RewardLogin::AVAILABLE
                                               : RewardLogin::UNAVAILABLE);
        Player unusedPlayer;
        const unsigned rewardFactor = unsigned(day + 1);
        giveGifts(isFirstLoginToday && day == todayIndex ? *context.player : unusedPlayer,
                  {{kCoin, 500 * rewardFactor}, {kDiamond, 5 * rewardFactor}}, *rewards.mutable_loots());
    }
}

void registerRewardsHandlers(World& world) {
    world.registerPlayerHandler<OnlineRewardGetInput, OnlineRewardGetOutput>("UserData/OnlineRewardGet",
                                                                             claimOnlineReward);
}

}  // namespace sandbox
