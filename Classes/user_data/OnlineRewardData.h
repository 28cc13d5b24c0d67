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
    void setRemainingSecond(float remainingSeconds, float totalSeconds, std::uint32_t remainingRewards);
    float remainingSecond() const { return remainingSeconds_; }
    /// Returns the number of rewards that the player can still claim today.
    std::uint32_t remainingRewards() const { return remainingRewards_; }
    /// Returns whether the player has claimed the last reward of the day. The server then sends 0 for all three values.
    bool areAllRewardsClaimed() const { return remainingSeconds_ == 0 && totalSeconds_ == 0 && remainingRewards_ == 0; }
    bool canBeClaimed() const { return remainingSeconds_ == 0 && !areAllRewardsClaimed(); }
    /// ID of the next reward, to be sent in the request that claims it.
    std::uint32_t orderNo = 0;

private:
    void countDown(float seconds);
    float totalSeconds_ = -1;
    float remainingSeconds_ = -1;  // negative until the first value is received from the server
    std::uint32_t remainingRewards_ = 0;
    utility::TickConnection tickConnection_;
};

}  // namespace qorv::user_data
