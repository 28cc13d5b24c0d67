#include "user_data/OnlineRewardData.h"

#include "engine/SystemLog.h"
#include "utility/Session.h"

namespace qorv::user_data {

OnlineRewardData::OnlineRewardData() {
    utility::Session::onNewSession([this] {
        orderNo = 0;
        setRemainingSecond(-1, -1, 0);
    });
}

void OnlineRewardData::setRemainingSecond(float remaining, float total, std::uint32_t rewardsLeft) {
    remaining_ = remaining;
    total_ = total;
    rewardsLeft_ = rewardsLeft;
    connection_ = {};
    if (remaining > 0)
        connection_ =
            utility::GlobalScheduler::instance()->tickSignal.connect([this](float seconds) { countDown(seconds); });
}

void OnlineRewardData::countDown(float seconds) {
    if (remaining_ < 0) ASSERTION_LINE();
    remaining_ = seconds < remaining_ ? remaining_ - seconds : 0;
    if (remaining_ == 0) connection_ = {};
}

}  // namespace qorv::user_data
