// Countdown to the next online reward. Players earn these rewards by spending time in the game.
#pragma once
#include <cstdint>

#include "utility/GlobalScheduler.h"
#include "utility/Singleton.h"

namespace qorv::user_data {

class OnlineRewardData : public utility::Singleton<OnlineRewardData> {
public:
    OnlineRewardData();
    /// Sets the values received from the server.
    void setRemainingSecond(float remaining, float total, std::uint32_t rewardsLeft);
    float remainingSecond() const { return remaining_; }
    /// Returns the number of rewards that the player can still claim today.
    std::uint32_t rewardsLeft() const { return rewardsLeft_; }
    /// Returns whether the player has claimed the last reward of the day. The server then sends 0 for all values.
    bool isOver() const { return remaining_ == 0 && total_ == 0 && rewardsLeft_ == 0; }
    bool canBeTaken() const { return remaining_ == 0 && !isOver(); }
    /// Identifies the next reward in the request that claims it.
    std::uint32_t orderNo = 0;

private:
    void countDown(float seconds);
    float total_ = -1;
    float remaining_ = -1;  // negative until the first value is received from the server
    std::uint32_t rewardsLeft_ = 0;
    utility::TickConnection connection_;
};

}  // namespace qorv::user_data
