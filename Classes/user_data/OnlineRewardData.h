// The countdown to the next reward for time spent in the game.
#pragma once
#include <cstdint>

#include "utility/GlobalScheduler.h"
#include "utility/Singleton.h"

namespace qorv::user_data {

class OnlineRewardData : public utility::Singleton<OnlineRewardData> {
public:
    OnlineRewardData();
    /// What the server told last.
    void setRemainingSecond(float remaining, float total, std::uint32_t rewardsLeft);
    float remainingSecond() const { return remaining_; }
    /// How many can still be taken today.
    std::uint32_t rewardsLeft() const { return rewardsLeft_; }
    /// The last one of the day has been taken: then the server tells nothing but zeros.
    bool isOver() const { return remaining_ == 0 && total_ == 0 && rewardsLeft_ == 0; }
    bool canBeTaken() const { return remaining_ == 0 && !isOver(); }
    /// The number by which the next one is claimed.
    std::uint32_t orderNo = 0;

private:
    void countDown(float seconds);
    float total_ = -1;
    float remaining_ = -1;  // nothing told yet
    std::uint32_t rewardsLeft_ = 0;
    utility::TickConnection connection_;
};

}  // namespace qorv::user_data
