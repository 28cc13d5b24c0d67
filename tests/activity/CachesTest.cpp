// Tests the client's caches of activity data (activities are limited-time events): expiry, default values and
// countdowns.
#include "engine/Clock.h"
#include "panels/Popups.h"
#include "scene/activity/ActivityDataManager.h"
#include "scene/activity/golden_apple/GoldenAppleRanking.h"
#include "scene/activity/styx_ferry/StyxData.h"
#include "utility/Session.h"

using namespace qorv;
using namespace scene::activity;
using namespace pb::entity::game::activity;

namespace {

class HubCaches : public Popups {};

TEST_F(HubCaches, RankingsExpireAfterSixMinutes) {
    using golden_apple::GoldenAppleRanking;
    auto& rankings = GoldenAppleRanking::instance();
    constexpr std::time_t kStartTime = 1700000000;
    std::time_t now = kStartTime;
    engine::setWallClock([&] { return std::chrono::system_clock::from_time_t(now); });
    rankings.set({}, GoldenAppleRanking::kLastWeek);
    for (const auto& [secondsLater, isValid] :
         {std::pair{0, true}, {359, true}, {360, false}, {3660, false}, {-60, true}}) {
        now = kStartTime + secondsLater;
        EXPECT_EQ(rankings.valid(GoldenAppleRanking::kLastWeek), isValid) << secondsLater;
        EXPECT_FALSE(rankings.valid(GoldenAppleRanking::kThisWeek));
    }
    engine::setWallClock({});
}

TEST_F(HubCaches, ReturnsDefaultsUntilDataArrives) {
    auto& data = ActivityDataManager::instance();
    data.setHolyWineActivity({});
    EXPECT_FALSE(data.valid());
    EXPECT_EQ(data.cardLotteryActivity().cost(), 0u);
    data.set({});
    data.setCardLotteryActivity(support::parseText<CardLotteryActivity>("free_times: 3"));
    EXPECT_EQ(data.cardLotteryActivity().free_times(), 3u);
    data.setGoldenAppleActivity(
        support::parseText<GoldenAppleActivity>("progress_list { option: Athena progress: 5 }"));
    EXPECT_EQ(data.goldenAppleProgressForGodness(golden_apple::Godness::kAthena).progress(), 5u);
    EXPECT_EQ(data.goldenAppleProgressForGodness(golden_apple::Godness::kHera).progress(), 0u);
    utility::Session::begin();
    EXPECT_FALSE(data.valid()) << "a new session must clear the previous player's activities";
}

TEST_F(HubCaches, CountsDownRemainingFerryTime) {
    auto& ferry = styx_ferry::StyxDataManager::instance();
    const struct {
        const char* initialStatus;
        StyxFerryStatus finalStatus;
    } cases[] = {{"FERRYING", ARRIVED}, {"NOT_STARTED", NOT_STARTED}};
    for (const auto& [initialStatus, finalStatus] : cases) {
        ferry.set(support::parseText<StyxEnterData>("remaining_seconds: 2 next_seconds: 100 ferry_status: " +
                                                    std::string(initialStatus)));
        playWithoutWaiting(1.1);
        EXPECT_EQ(ferry.data()->remaining_seconds(), 1u);
        playWithoutWaiting(1);
        EXPECT_EQ(ferry.data()->remaining_seconds(), 0u);
        EXPECT_EQ(ferry.data()->next_seconds(), 98u);
        EXPECT_EQ(ferry.data()->ferry_status(), finalStatus);
    }
    ferry.set(support::parseText<StyxEnterData>("remaining_seconds: 0 ferry_status: FERRYING"));
    playWithoutWaiting(1.1);
    EXPECT_EQ(ferry.data()->ferry_status(), ARRIVED) << "a ferry without remaining time has arrived";
    auto& lootTargets = styx_ferry::StyxLootTargetList::instance();
    styx_ferry::StyxLootTargetList::Boxes boxes;
    boxes.Add()->set_remaining_seconds(1);
    boxes.Add()->set_remaining_seconds(9);
    lootTargets.set(boxes);
    playWithoutWaiting(3.1);
    ASSERT_EQ(lootTargets.boxes().size(), 2);
    EXPECT_EQ(lootTargets.boxes().at(0).remaining_seconds(), 0u);
    EXPECT_EQ(lootTargets.boxes().at(1).remaining_seconds(), 6u);
    lootTargets.clear();
    EXPECT_TRUE(lootTargets.empty());
}

}  // namespace
