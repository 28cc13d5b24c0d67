// Tests for `MissionFlow`, the queue of server events that scenes show one after another.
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

struct Scene : mission::MissionDelegate {
    std::set<std::uint32_t> takes;
    std::vector<std::uint32_t> offered, preloaded;
    std::function<void()> during;

    bool processMission(const std::shared_ptr<Entry>& entry) override {
        offered.push_back(entry->kind);
        if (during) during();
        return takes.contains(entry->kind);
    }
    bool preloadMission(const std::shared_ptr<Entry>& entry) override {
        preloaded.push_back(entry->kind);
        return entry->kind != Entry::kEnterTutorial;
    }
};

class Missions : public Tables {
protected:
    void put(const std::string& events, bool checkNow = false) {
        flow.putMissionsWithEventList(fromText<pb::entity::game::event_data::EventList>(events), checkNow);
    }
    std::vector<std::uint32_t> queued() const {
        std::vector<std::uint32_t> kinds;
        for (const auto& entry : flow.queue()) kinds.push_back(entry->kind);
        return kinds;
    }
    ~Missions() override { flow.reset(); }
    MissionFlow& flow = MissionFlow::instance();
    Scene scene;
};

constexpr const char* kNews = "events { event: NEWSBOARD }";
constexpr const char* kReward = "events { event: LOGIN_REWARD }";

TEST_F(Missions, ConvertsServerEventsToMissions) {
    const struct {
        std::string event;
        std::vector<std::uint32_t> kinds;
    } cases[] = {
        {"event: NEWSBOARD", {1}},
        {"event: LOGIN_REWARD", {2}},
        {"event: FIRST_TIME_DRAW_HERO", {3}},
        {"event: LEVEL_UP_PACK", {3}},
        {"event: HIGH_QUALITY_REWARD", {4}},
        {"event: PLAYER_LEVEL_UP", {5}},
        {"event: NEXT_CHAPTER next_charpter_id: 4", {6}},
        {"event: FEATURE_ACTIVE feature_operation { feature: ARENA }", {7}},
        {"event: FEATURE_ACTIVE feature_operation { feature: ITEM_PURCHASE } market_appear_activity_id: 3", {9}},
        {"event: MARKET_APPEAR market_appear_description: 'now'", {9}},
        {"event: STORY", {}},
        {"event: EMPTY", {}},
        {"event: RELOGIN", {}},
        {"event: DIFF_DATA diff { type: PLAYER_STATUS player_status { level: 7 } }", {}},
    };
    for (const auto& [event, kinds] : cases) {
        flow.reset();
        put("events { " + event + " }");
        EXPECT_EQ(queued(), kinds) << event;
    }
    EXPECT_TRUE(global_data::AccountManager::instance().reloginRequired_);
    EXPECT_EQ(user_data::PlayerData::instance().status().level(), 7u);
}

TEST_F(Missions, OffersQueuedMissionsInOrder) {
    flow.checkFirst();
    flow.preload();  // only logs a message, because there is no delegate
    put(std::string(kNews) + kReward, true);
    flow.delegate = &scene;
    scene.takes = {Entry::kDisplayLoginReward};
    flow.checkFirst();
    EXPECT_THAT(scene.offered, ElementsAre(1, 2));
    EXPECT_THAT(queued(), ElementsAre(1));
    flow.checkNext();
    EXPECT_THAT(scene.offered, ElementsAre(1, 2)) << "rejected missions must wait for the next `checkFirst()`";

    scene.takes = {Entry::kDisplayNewsboard, Entry::kDisplayLoginReward};
    put(kReward, true);  // starts again with the first event, because the queue had reached its end
    EXPECT_THAT(scene.offered, ElementsAre(1, 2, 1));
    flow.checkNext();
    EXPECT_THAT(queued(), IsEmpty());

    put("events { event: NEWSBOARD } events { event: LEVEL_UP_PACK } events { event: NEWSBOARD }");
    flow.preload();
    EXPECT_THAT(scene.preloaded, ElementsAre(1, 3));
}

TEST_F(Missions, DelegateMayModifyQueueDuringCallback) {
    flow.delegate = &scene;
    scene.takes = {Entry::kDisplayNewsboard};
    scene.during = [&] { flow.reset(); };  // simulates returning to the title screen
    put(std::string(kNews) + kNews, true);
    EXPECT_THAT(queued(), IsEmpty());
    EXPECT_THAT(scene.offered, ElementsAre(1));

    flow.delegate = &scene;
    scene.offered.clear();
    scene.during = [&] { flow.delegate = nullptr; };  // simulates closing the scene
    scene.takes.clear();
    put(std::string(kNews) + kReward, true);
    EXPECT_THAT(scene.offered, ElementsAre(1));
    EXPECT_THAT(queued(), ElementsAre(1, 2));

    flow.delegate = &scene;
    scene.offered.clear();
    scene.takes = {Entry::kDisplayNewsboard, Entry::kDisplayLoginReward};
    scene.during = [&] { flow.checkNext(); };  // simulates a scene that finishes the event immediately
    flow.checkFirst();
    EXPECT_THAT(scene.offered, ElementsAre(1, 2));
    EXPECT_THAT(queued(), IsEmpty());

    put(std::string(kNews) + kReward);
    scene.offered.clear();
    scene.takes.clear();
    scene.during = [&] { flow.checkFirst(); };
    flow.checkFirst();
    EXPECT_THAT(scene.offered, ElementsAre(1, 2));
    EXPECT_THAT(queued(), ElementsAre(1, 2));
}

TEST(Replay, WinDependsOnViewersSide) {
    using user_data::ReplayData;
    const struct {
        const char* result;
        std::uint32_t viewer;
        bool win;
    } cases[] = {{"title: VICTORY_M defender_player_id: 8", 8, false},
                 {"title: VICTORY_M defender_player_id: 8", 7, true},
                 {"title: DEFEAT_L defender_player_id: 8", 8, true},
                 {"title: DEFEAT_L defender_player_id: 8", 0, false},
                 {"title: VICTORY_S defender_player_id: 0", 0, true}};
    for (const auto& [result, viewer, win] : cases) {
        const auto replay = std::make_shared<ReplayData::Replay>(
            fromText<ReplayData::Replay>("result { " + std::string(result) +
                                         " attacker_damage { damage_cause: 3 } "
                                         "attacker_damage { damage_cause: 9 } defender_damage { damage_cause: 4 } }"));
        const auto data = ReplayData::replayDataForPlayback(replay, viewer);
        EXPECT_EQ(data->win(), win) << result << " seen by " << viewer;
        EXPECT_EQ(data->maximumDamage(), 9u);
        EXPECT_EQ(data->previousRating, 3u);
    }
}

}  // namespace
