// Tests for `MissionFlow`, the queue of popups and tutorials ("missions") that the server has requested. Scenes show
// them one at a time.
#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/EventData/EventList.pb.h"
#include "Tables.h"
#include "global_data/AccountManager.h"
#include "mission/MissionFlow.h"
#include "user_data/ReplayData.h"

using namespace qorv;
using mission::Entry;
using mission::MissionFlow;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Delegate that only accepts missions of the kinds in `acceptedKinds`, and records the kinds that it was offered.
struct TestDelegate : mission::MissionDelegate {
    // Starts empty, so the delegate rejects every mission until a test fills this set.
    std::set<std::uint32_t> acceptedKinds;
    std::vector<std::uint32_t> offeredKinds, preloadedKinds;
    std::function<void()> processCallback;  // called for each offered mission

    // The kind is logged before the callback runs, and the answer is looked up after it. Offers
    // nested inside the callback therefore appear in the log in the order they happen, and a
    // callback that changes `acceptedKinds` also changes the answer for the current mission.
    bool processMission(const std::shared_ptr<Entry>& entry) override {
        offeredKinds.push_back(entry->kind);
        // Calling an empty `std::function` throws, so tests that set no callback depend on this
        // check.
        if (processCallback) processCallback();
        return acceptedKinds.contains(entry->kind);
    }
    // Answers false for tutorials only, which lets a test see how `preload()` reacts to a refusal
    // in the middle of the queue.
    bool preloadMission(const std::shared_ptr<Entry>& entry) override {
        preloadedKinds.push_back(entry->kind);
        return entry->kind != Entry::kEnterTutorial;
    }
};

class Missions : public Tables {
protected:
    // Parses `events` as protobuf text format. With `checkNow` left at false the missions are only
    // queued, so a test can inspect the queue before the delegate is asked about anything.
    void queueEvents(const std::string& events, bool checkNow = false) {
        flow.putMissionsWithEventList(fromText<pb::entity::game::event_data::EventList>(events), checkNow);
    }
    std::vector<std::uint32_t> queuedKinds() const {
        std::vector<std::uint32_t> kinds;
        for (const auto& entry : flow.queue()) kinds.push_back(entry->kind);
        return kinds;
    }
    // The flow is a singleton that outlives the fixture, so entries left in its queue would leak
    // into the next test. This body runs before the members are destroyed, so `missionDelegate`
    // still exists during the reset.
    ~Missions() override { flow.reset(); }
    MissionFlow& flow = MissionFlow::instance();
    TestDelegate missionDelegate;
};

// `events` is a repeated field, so joining these strings yields one list with several events in
// that order.
constexpr const char* kNewsEvent = "events { event: NEWSBOARD }";
constexpr const char* kRewardEvent = "events { event: LOGIN_REWARD }";

TEST_F(Missions, ConvertsServerEventsToMissions) {
    // An empty `expectedKinds` means that the event must queue nothing. `FEATURE_ACTIVE` appears
    // twice because its result depends on the feature: `ARENA` gives `kEnableFeature`, while
    // `ITEM_PURCHASE` with an activity ID gives `kMarketAvailable`.
    const struct {
        std::string event;
        std::vector<std::uint32_t> expectedKinds;
    } cases[] = {
        {"event: NEWSBOARD", {Entry::kDisplayNewsboard}},
        {"event: LOGIN_REWARD", {Entry::kDisplayLoginReward}},
        {"event: FIRST_TIME_DRAW_HERO", {Entry::kEnterTutorial}},
        {"event: LEVEL_UP_PACK", {Entry::kEnterTutorial}},
        {"event: HIGH_QUALITY_REWARD", {Entry::kDisplayRewardList}},
        {"event: PLAYER_LEVEL_UP", {Entry::kDisplayPlayerLevelUp}},
        {"event: NEXT_CHAPTER next_charpter_id: 4", {Entry::kEnableChapter}},
        {"event: FEATURE_ACTIVE feature_operation { feature: ARENA }", {Entry::kEnableFeature}},
        {"event: FEATURE_ACTIVE feature_operation { feature: ITEM_PURCHASE } market_appear_activity_id: 3",
         {Entry::kMarketAvailable}},
        {"event: MARKET_APPEAR market_appear_description: 'now'", {Entry::kMarketAvailable}},
        {"event: STORY", {}},
        {"event: EMPTY", {}},
        {"event: RELOGIN", {}},
        {"event: DIFF_DATA diff { type: PLAYER_STATUS player_status { level: 7 } }", {}},
    };
    for (const auto& [event, expectedKinds] : cases) {
        // Each case needs an empty queue, because `queuedKinds()` returns everything that is still
        // waiting.
        flow.reset();
        queueEvents("events { " + event + " }");
        EXPECT_EQ(queuedKinds(), expectedKinds) << event;
    }
    // `RELOGIN` and `DIFF_DATA` queue no mission but act on other singletons. Those effects
    // survive `flow.reset()`, so they can be checked once after the loop.
    EXPECT_TRUE(global_data::AccountManager::instance().reloginRequired_);
    EXPECT_EQ(user_data::PlayerData::instance().status().level(), 7u);
}

TEST_F(Missions, OffersQueuedMissionsInOrder) {
    // The queue is empty and no delegate is set, and neither call may fail in that state.
    flow.checkFirst();
    flow.preload();  // only logs a message, because there is no delegate
    // Asks for an immediate check without a delegate, so both missions must simply stay in the
    // queue.
    queueEvents(std::string(kNewsEvent) + kRewardEvent, true);
    flow.delegate = &missionDelegate;
    missionDelegate.acceptedKinds = {Entry::kDisplayLoginReward};
    // The newsboard is offered first and rejected, so it stays queued and the check moves on. The
    // reward is accepted, which removes it from the queue.
    flow.checkFirst();
    EXPECT_THAT(missionDelegate.offeredKinds, ElementsAre(Entry::kDisplayNewsboard, Entry::kDisplayLoginReward));
    EXPECT_THAT(queuedKinds(), ElementsAre(Entry::kDisplayNewsboard));
    flow.checkNext();
    EXPECT_THAT(missionDelegate.offeredKinds, ElementsAre(Entry::kDisplayNewsboard, Entry::kDisplayLoginReward))
        << "rejected missions must wait for the next `checkFirst()`";

    missionDelegate.acceptedKinds = {Entry::kDisplayNewsboard, Entry::kDisplayLoginReward};
    // The previous check reached the end of the queue, so this one starts at the front again.
    queueEvents(kRewardEvent, true);
    // The queue held the newsboard and a new reward, but only the newsboard was offered: an
    // accepted mission ends the check, and the next one has to wait for `checkNext()`.
    EXPECT_THAT(missionDelegate.offeredKinds,
                ElementsAre(Entry::kDisplayNewsboard, Entry::kDisplayLoginReward, Entry::kDisplayNewsboard));
    flow.checkNext();
    EXPECT_THAT(queuedKinds(), IsEmpty());

    queueEvents("events { event: NEWSBOARD } events { event: LEVEL_UP_PACK } events { event: NEWSBOARD }");
    // The delegate refuses the tutorial, and the second newsboard behind it is not offered for
    // preloading.
    flow.preload();
    EXPECT_THAT(missionDelegate.preloadedKinds, ElementsAre(Entry::kDisplayNewsboard, Entry::kEnterTutorial));
}

TEST_F(Missions, DelegateMayModifyQueueDuringCallback) {
    flow.delegate = &missionDelegate;
    missionDelegate.acceptedKinds = {Entry::kDisplayNewsboard};
    // The queue is emptied while its first entry is still being processed. The flow must then
    // neither remove an entry that is already gone nor offer the second newsboard.
    missionDelegate.processCallback = [&] { flow.reset(); };  // simulates returning to the title screen
    queueEvents(std::string(kNewsEvent) + kNewsEvent, true);
    EXPECT_THAT(queuedKinds(), IsEmpty());
    EXPECT_THAT(missionDelegate.offeredKinds, ElementsAre(Entry::kDisplayNewsboard));

    flow.delegate = &missionDelegate;
    missionDelegate.offeredKinds.clear();
    // The mission is rejected, so the check would normally go on to the reward. With the delegate
    // gone it must stop there and keep both missions for the next scene.
    missionDelegate.processCallback = [&] { flow.delegate = nullptr; };  // simulates closing the scene
    missionDelegate.acceptedKinds.clear();
    queueEvents(std::string(kNewsEvent) + kRewardEvent, true);
    EXPECT_THAT(missionDelegate.offeredKinds, ElementsAre(Entry::kDisplayNewsboard));
    EXPECT_THAT(queuedKinds(), ElementsAre(Entry::kDisplayNewsboard, Entry::kDisplayLoginReward));

    flow.delegate = &missionDelegate;
    missionDelegate.offeredKinds.clear();
    missionDelegate.acceptedKinds = {Entry::kDisplayNewsboard, Entry::kDisplayLoginReward};
    // The queue still holds both missions from the previous step. `checkNext()` now runs before
    // the delegate has returned its answer, yet each mission must be offered once and removed
    // once.
    missionDelegate.processCallback = [&] { flow.checkNext(); };  // simulates missions that finish immediately
    flow.checkFirst();
    EXPECT_THAT(missionDelegate.offeredKinds, ElementsAre(Entry::kDisplayNewsboard, Entry::kDisplayLoginReward));
    EXPECT_THAT(queuedKinds(), IsEmpty());

    queueEvents(std::string(kNewsEvent) + kRewardEvent);
    missionDelegate.offeredKinds.clear();
    missionDelegate.acceptedKinds.clear();
    // Both missions are rejected, so restarting from the front inside the callback could offer the
    // newsboard forever. The expected log shows that a nested `checkFirst()` does not restart the
    // running check.
    missionDelegate.processCallback = [&] { flow.checkFirst(); };
    flow.checkFirst();
    EXPECT_THAT(missionDelegate.offeredKinds, ElementsAre(Entry::kDisplayNewsboard, Entry::kDisplayLoginReward));
    EXPECT_THAT(queuedKinds(), ElementsAre(Entry::kDisplayNewsboard, Entry::kDisplayLoginReward));
}

TEST(Replay, WinDependsOnViewersSide) {
    using user_data::ReplayData;
    // The title describes the attacker's result, so it is inverted for the defender: `VICTORY_M`
    // with defender 8 is a loss for viewer 8 and a win for viewer 7. In the last case both IDs are
    // 0, which must not count as a match, so the viewer keeps the attacker's result.
    const struct {
        const char* result;
        std::uint32_t viewerPlayerId;
        bool expectedWin;
    } cases[] = {{"title: VICTORY_M defender_player_id: 8", 8, false},
                 {"title: VICTORY_M defender_player_id: 8", 7, true},
                 {"title: DEFEAT_L defender_player_id: 8", 8, true},
                 {"title: DEFEAT_L defender_player_id: 8", 0, false},
                 {"title: VICTORY_S defender_player_id: 0", 0, true}};
    for (const auto& [result, viewerPlayerId, expectedWin] : cases) {
        const auto replay = std::make_shared<ReplayData::Replay>(
            fromText<ReplayData::Replay>("result { " + std::string(result) +
                                         " attacker_damage { damage_cause: 3 } "
                                         "attacker_damage { damage_cause: 9 } defender_damage { damage_cause: 4 } }"));
        const auto data = ReplayData::replayDataForPlayback(replay, viewerPlayerId);
        EXPECT_EQ(data->win(), expectedWin) << result << " seen by " << viewerPlayerId;
        // The largest `damage_cause` of both sides together: 3 and 9 from the attacker, 4 from the
        // defender.
        EXPECT_EQ(data->maximumDamage(), 9u);
        EXPECT_EQ(data->previousRating, 3u);
    }
}

}  // namespace
