#include "user_data/OnlineRewardData.h"

#include "engine/SystemLog.h"
#include "utility/Session.h"

namespace qorv::user_data {

OnlineRewardData::OnlineRewardData() {
    utility::Session::onNewSession([this] {
        orderNo = 0;
        constexpr float kUnknownSeconds = -1;
        constexpr std::uint32_t kNoRemainingRewards = 0;
        setRemainingSecond(kUnknownSeconds, kUnknownSeconds, kNoRemainingRewards);
    });
}

void OnlineRewardData::setRemainingSecond(float remainingSeconds, float totalSeconds, std::uint32_t remainingRewards) {
    remainingSeconds_ = remainingSeconds;
    totalSeconds_ = totalSeconds;
    remainingRewards_ = remainingRewards;
    tickConnection_ = {};  // stops the previous countdown
    if (remainingSeconds > 0)
        tickConnection_ =
            utility::GlobalScheduler::instance()->tickSignal.connect([this](float seconds) { countDown(seconds); });
}

void OnlineRewardData::countDown(float seconds) {
    if (remainingSeconds_ < 0) LOG_FAILED_ASSERTION();
    remainingSeconds_ = seconds < remainingSeconds_ ? remainingSeconds_ - seconds : 0;
    if (remainingSeconds_ == 0) tickConnection_ = {};  // stops the countdown
}

}  // namespace qorv::user_data
