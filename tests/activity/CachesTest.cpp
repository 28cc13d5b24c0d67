// Tests the client's caches of activity data: how long they stay valid, their default values, and their countdowns.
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
    std::time_t now = 1700000000;
    engine::setWallClock([&] { return std::chrono::system_clock::from_time_t(now); });
    rankings.set({}, GoldenAppleRanking::kLastWeek);
    for (const auto& [seconds, isGood] : {std::pair{0, true}, {359, true}, {360, false}, {3660, false}, {-60, true}}) {
        now = 1700000000 + seconds;
        EXPECT_EQ(rankings.valid(GoldenAppleRanking::kLastWeek), isGood) << seconds;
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
        const char* status;
        StyxFerryStatus after;
    } cases[] = {{"FERRYING", ARRIVED}, {"NOT_STARTED", NOT_STARTED}};
    for (const auto& [status, after] : cases) {
        ferry.set(support::parseText<StyxEnterData>("remaining_seconds: 2 next_seconds: 100 ferry_status: " +
                                                    std::string(status)));
        pass(1.1);
        EXPECT_EQ(ferry.data()->remaining_seconds(), 1u);
        pass(1);
        EXPECT_EQ(ferry.data()->remaining_seconds(), 0u);
        EXPECT_EQ(ferry.data()->next_seconds(), 98u);
        EXPECT_EQ(ferry.data()->ferry_status(), after);
    }
    ferry.set(support::parseText<StyxEnterData>("remaining_seconds: 0 ferry_status: FERRYING"));
    pass(1.1);
    EXPECT_EQ(ferry.data()->ferry_status(), ARRIVED) << "a ferry without remaining time has arrived";
    auto& boxes = styx_ferry::StyxLootTargetList::instance();
    styx_ferry::StyxLootTargetList::Boxes found;
    found.Add()->set_remaining_seconds(1);
    found.Add()->set_remaining_seconds(9);
    boxes.set(found);
    pass(3.1);
    ASSERT_EQ(boxes.boxes().size(), 2);
    EXPECT_EQ(boxes.boxes().at(0).remaining_seconds(), 0u);
    EXPECT_EQ(boxes.boxes().at(1).remaining_seconds(), 6u);
    boxes.clear();
    EXPECT_TRUE(boxes.empty());
}

}  // namespace
