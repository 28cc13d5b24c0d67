// Tests the rewards for time spent in the game. If a response is lost and the client retries, the player must receive
// the reward only once.
#include "town/Town.h"
#include "user_data/OnlineRewardData.h"

using namespace qorv;

namespace {

class Rewards : public InTown {
protected:
    static unsigned coins() { return user_data::PlayerData::instance().itemQuantityForClassId(17001); }
    void makeRewardReady() {
        updatePlayerState([](auto& state) { state.mutable_online_reward()->set_ready_at(1); });
        user_data::OnlineRewardData::instance().setRemainingSecond(0, 300, 2);
    }
};

TEST_F(Rewards, RetryClaimsTimedRewardOnce) {
    updatePlayerState([](auto& state) { state.mutable_online_reward()->set_left_times(2); });
    enterTown(2);
    play(0.5);
    makeRewardReady();
    play(1.2);
    const unsigned oldCoins = coins();
    support::server().loseNextResponse("UserData/OnlineRewardGet");
    tap("领取");
    play(0.5);
    EXPECT_EQ(coins(), oldCoins);
    tap("重试");
    play(1);
    EXPECT_EQ(coins(), oldCoins + 500);
    tap(engine::Point{240, 40});
    play(1);

    makeRewardReady();
    play(1.2);
    tap("领取");
    ASSERT_TRUE(waitFor("800")) << "the rewards appear one by one, then all together";
    saveScreenshot("online-reward");
    EXPECT_EQ(coins(), oldCoins + 1300 + 600) << "the claim also raises the player's level, which earns 600 coins";
}

TEST_F(Rewards, AppearsAfterCancelIfOnlyResponseWasLost) {
    const auto claim = [this] {
        makeRewardReady();
        play(1.2);
        tap("领取");
        play(1);
    };
    updatePlayerState([](auto& state) { state.mutable_online_reward()->set_left_times(4); });
    enterTown(2);
    play(0.5);
    claim();
    support::server().loseNextResponse("UserData/OnlineRewardGet");
    tap(engine::Point{240, 40});
    play(1);
    claim();
    const unsigned oldCoins = coins();
    tap("取消");
    play(1);
    EXPECT_GT(coins(), oldCoins);
}

}  // namespace
