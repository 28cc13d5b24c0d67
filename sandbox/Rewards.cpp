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

namespace {

constexpr unsigned kHolyWine = 17007;

Looted createItemReward(unsigned itemClassId, unsigned count) {
    return createReward(qorv::pb::entity::common::ITEM, itemClassId, count);
}

// --- Rewards for time spent in the game

/// Starts the timer for the next reward. Each reward takes five minutes longer than the previous one.
void startNextOnlineReward(const CallContext& context, OnlineReward& reward) {
    constexpr unsigned kAdditionalSeconds = 300;
    reward.set_order_no(reward.order_no() + 1);
    reward.set_left_times(reward.left_times() - 1);
    const bool hasNextReward = reward.left_times() > 0;
    const unsigned secondsToReward = hasNextReward ? reward.total_second() + kAdditionalSeconds : 0;
    reward.set_total_second(secondsToReward);
    reward.set_ready_at(context.world.now() + secondsToReward);
}

void claimOnlineReward(CallContext& context, const OnlineRewardGetInput&, OnlineRewardGetOutput& output) {
    OnlineReward& reward = *context.playerState->mutable_online_reward();
    // Don't check the reward number in the request. The client only receives this number when it claims a reward, so it
    // sends 0 after a login.
    if (reward.left_times() == 0 || reward.ready_at() > context.world.now())
        return context.fail(output, kInvalidRequest, "奖励还没准备好 || Your reward isn't ready yet");

    constexpr unsigned kExperience = 60;
    auto& result = *output.mutable_data();
    const bool isSmallReward = reward.order_no() % 2 == 1;  // small and large rewards alternate
    *result.add_items() = createItemReward(kCoin, isSmallReward ? 500 : 800);
    if (!isSmallReward) {
        *result.add_items() = createItemReward(kDiamond, 10);
        *result.add_items() = createItemReward(kHolyWine, 1);
    }
    for (const Looted& item : result.items()) giveReward(*context.player, context.world.tables, item);
    giveExperience(*context.player, context.world.tables, kExperience, *output.mutable_events());

    startNextOnlineReward(context, reward);
    auto& nextReward = *result.mutable_next_reward_info();
    nextReward.set_total_second(reward.total_second());
    nextReward.set_remaining_second(reward.total_second());
    nextReward.set_order_no(reward.left_times() > 0 ? reward.order_no() : 0);
    nextReward.set_reward_left_times(reward.left_times());
}

}  // namespace

void resetOnlineRewards(OnlineReward& reward, std::int64_t now) {
    constexpr unsigned kRewardsPerDay = 5, kSecondsToFirstReward = 300;
    const bool hasUnclaimedRewards = reward.left_times() != 0;
    if (hasUnclaimedRewards) return;  // the player can still claim them today
    reward.Clear();
    reward.set_left_times(kRewardsPerDay);
    reward.set_total_second(kSecondsToFirstReward);
    reward.set_ready_at(now + kSecondsToFirstReward);
}

void giveLoginReward(CallContext& context, EventList& events) {
    PlayerState& state = *context.playerState;
    const bool isFirstLoginToday = state.last_login_day() != state.day();
    // On further logins on the same day, resend the reward calendar only if the client may have missed it.
    if (!isFirstLoginToday && state.is_login_reward_seen()) return;
    state.set_last_login_day(state.day());
    if (isFirstLoginToday) state.set_login_day_count(state.login_day_count() + 1);
    state.set_is_login_reward_seen(false);
    constexpr unsigned kDaysPerWeek = 7;
    const unsigned today = (state.login_day_count() - 1) % kDaysPerWeek + 1;  // day in the calendar, from 1 to 7

    EventList_EventData& event = *events.add_events();
    event.set_event(EventList::LOGIN_REWARD);
    for (unsigned day = 1; day <= kDaysPerWeek; ++day) {
        auto& dayRewards = *event.mutable_login_reward()->add_rewards_for_days();
        dayRewards.set_days(day);
        dayRewards.set_status(day < today    ? RewardLogin::TAKEN
                              : day == today ? RewardLogin::AVAILABLE
                                             : RewardLogin::UNAVAILABLE);
        *dayRewards.add_loots() = createItemReward(kCoin, 500 * day);
        *dayRewards.add_loots() = createItemReward(kDiamond, 5 * day);
        if (!isFirstLoginToday || day != today) continue;
        for (const Looted& item : dayRewards.loots()) giveReward(*context.player, context.world.tables, item);
    }
}

void registerRewardsHandlers(World& world) {
    world.registerPlayerHandler<OnlineRewardGetInput, OnlineRewardGetOutput>("UserData/OnlineRewardGet",
                                                                             claimOnlineReward);
}

}  // namespace sandbox
