// Tests for the daily quests: the progress bar, its chests, and their contents.
#include "Contract/Game/UserData/DailyTaskInput.pb.h"
#include "Contract/Game/UserData/DailyTaskOutput.pb.h"
#include "scene/daily_quest/DailyQuestScene.h"
#include "town/Town.h"

using namespace qorv;
using namespace scene::daily_quest;

namespace {

// Opens the quest scene with chosen progress and reads the progress bar back as one string, so
// that a test can compare all segments and chests at once.
class DailyQuests : public InTown {
protected:
    // These paths select the requests for which a test prepares a reply, an error or a lost
    // response, or which it counts.
    static constexpr const char* kQuestsPath = "UserData/DailyTask";
    static constexpr const char* kOpenBoxPath = "UserData/DailyTaskBonusGet";

    /// Sets today's progress and opens the scene. `completedTimes` is keyed by quest number. Its values count completed
    /// actions, for example 3 if the player has won 3 of the 5 battles that a quest requires.
    void enter(const std::map<unsigned, unsigned>& completedTimes) {
        updatePlayerState([&](sandbox::PlayerState& state) {
            // Progress belongs to one calendar day. It must be stored for the day of the test
            // clock, because the server starts again from zero on another day.
            state.mutable_quests()->set_day(sandbox::calendarDay(support::kNow));
            for (const auto& [questNumber, times] : completedTimes)
                (*state.mutable_quests()->mutable_progress())[questNumber] = times;
        });
        user_data::PlayerData::instance().setPlayer(player);
        // After enter(), the fixture's screen is null. Tests that use this method look for nodes
        // in the running scene instead.
        screen = nullptr;
        engine::Director::instance().replace(createNode<Scene>());
        play(0.5);
    }
    /// Returns the segments of the progress bar, from left to right.
    static std::vector<ProgressNode*> progressNodesOf(engine::Node* root) {
        auto progressNodes = findNodes<ProgressNode>(root);
        // Box indexes refer to this order, so positionOfBox(0) is the leftmost chest. The
        // positions are relative to the parent node, so the comparison assumes that all segments
        // have the same parent.
        std::sort(progressNodes.begin(), progressNodes.end(),
                  [](const auto* left, const auto* right) { return left->position().x < right->position().x; });
        return progressNodes;
    }
    /// Describes the progress bar as text: for each segment, its percentage, followed by "!" if its chest can be
    /// opened, or "o" if the chest is already open.
    static std::string describeProgressBar(engine::Node* root) {
        // For example, "100o 50 " means a full segment with an open chest, then a half-filled one
        // whose chest can't be opened yet. Each segment ends with a space, including the last one.
        std::string text;
        for (ProgressNode* const progressNode : progressNodesOf(root)) {
            // Takes the first sprite inside the chest. Each segment must contain a chest with a
            // sprite, because front() isn't valid on an empty list.
            const auto* const boxFrame =
                findNodes<engine::Sprite>(findNodes<TreasureBox>(progressNode).front()).front()->frame();
            const auto hasBoxFrame = [&](const char* name) {
                // Compares pointers, not names. This works as long as the texture cache returns
                // the same frame object that the chest uses.
                return boxFrame == engine::TextureCache::instance().frame(name);
            };
            const bool canBeOpened = hasBoxFrame("quest_box_ready.png"), isOpen = hasBoxFrame("quest_box_opened.png");
            // The conversion cuts off the fraction, so 99.9 becomes 99 and a segment reads 100
            // only when it is full.
            text += std::to_string(int(findNodes<engine::ProgressBar>(progressNode).front()->percentage()));
            if (canBeOpened) text += '!';
            if (isOpen) text += 'o';
            text += ' ';
            // The animation must be visible exactly while the chest can be opened. As the check is
            // here, it runs for each segment whenever a test describes the bar.
            EXPECT_EQ(findNodes<control::AutoAnimateNode>(progressNode).front()->isVisible(), canBeOpened);
        }
        return text;
    }
    // Reads the client's copy of the player's data, so a change shows that the client has applied
    // the reward.
    static unsigned coins() { return user_data::PlayerData::instance().itemQuantityForClassId(sandbox::kCoin); }
    static engine::Point positionOfBox(unsigned boxIndex) {
        engine::Node* const box =
            findNodes<TreasureBox>(progressNodesOf(engine::Director::instance().runningScene())[boxIndex]).front();
        // Converts a point inside the chest to world coordinates, which the tap functions take.
        // Requires that enter() has made the quest scene the running scene.
        return box->toWorldSpace({21, 21});
    }
};

TEST_F(DailyQuests, ShowsProgressAndTreasureBoxStates) {
    const engine::Ref<MainUi> view = MainUi::load();
    screen->addChild(view.get());
    // Before the first refresh, the bar must be empty and no chest may look ready.
    EXPECT_EQ(describeProgressBar(view.get()), "0 0 0 0 0 0 ");
    // All cases refresh the same view, so their order matters: the points also fall, for example
    // from 100 to 15, and the view must then clear full segments and ready chests. With 15 points,
    // the first segment is full at 10, and 15 is halfway from 10 to 20, so the second shows 50.
    // With 130 points, the bar stays at 100, and opening the last chest leaves the earlier ones
    // ready.
    const struct {
        unsigned points;
        std::vector<unsigned> openedBoxes;
        const char* progressBar;
    } cases[] = {
        {100, {}, "100! 100! 100! 100! 100! 100! "},
        {15, {}, "100! 50 0 0 0 0 "},
        {20, {10}, "100o 100! 0 0 0 0 "},
        {0, {}, "0 0 0 0 0 0 "},
        {75, {10, 20, 40}, "100o 100o 100o 100! 50 0 "},
        {130, {100}, "100! 100! 100! 100! 100! 100o "},
    };
    for (const auto& [points, openedBoxes, progressBar] : cases) {
        DailyTaskOutputData data;
        data.set_total_active_point(points);
        for (const unsigned activePoint : openedBoxes) {
            // Only open chests get an entry. A chest that has been reached but has no entry must
            // be shown as ready.
            data.add_bonus_details()->set_active_point(activePoint);
            // The last element is the entry that the line above has just added.
            data.mutable_bonus_details()->rbegin()->set_has_got(true);
        }
        view->refreshWithData(data);
        EXPECT_EQ(describeProgressBar(view.get()), progressBar) << points;
        EXPECT_TRUE(sees(std::to_string(points)));
        // The checks above run before any frame is played, so the view must be up to date as soon
        // as refreshWithData() returns.
        play(0.1);
        saveScreenshot("quests-" + std::to_string(points));
    }
}

TEST_F(DailyQuests, ListsExactlyTheQuestsInGameTable) {
    pb::contract::game::user_data::DailyTaskOutput response;
    const auto addQuest = [&](unsigned number, const char* name) {
        DailyTaskItem& quest = *response.mutable_data()->add_daily_task_items();
        quest.set_task_no(number);
        quest.set_task_name(name);
        quest.set_complete_times(2);
        quest.set_target_times(7);
    };
    // The game table has no quest 99, so it must be left out, although the server sends it. Quest
    // 2 is in the table, and its name and counts must come from the response.
    addQuest(99, "无人知晓");
    addQuest(2, "换了名字");
    // The response must be prepared before enter(), because opening the scene sends the request.
    support::server().setNextResponse(kQuestsPath, response);
    enter({});
    EXPECT_FALSE(sees("无人知晓"));
    EXPECT_TRUE(sees("换了名字"));
    EXPECT_TRUE(sees("2/7"));
    EXPECT_TRUE(sees("登录游戏")) << "quests that are missing from the response must also be listed";
}

TEST_F(DailyQuests, GrantsBoxRewardOnlyOnce) {
    // Completing quest 1 once fills exactly the first segment, so only the first chest can be
    // opened.
    enter({{1, 1}});
    saveScreenshot("quests");
    const unsigned oldCoins = coins();
    tapInstantly(positionOfBox(0));
    // The second tap follows without a frame in between. It must not send another request while
    // the first one is pending.
    tapInstantly(positionOfBox(0));
    ASSERT_TRUE(waitFor("点击任意处继续"));
    saveScreenshot("quests-reward");
    EXPECT_EQ(support::server().countRequests(kOpenBoxPath), 1u);
    EXPECT_EQ(coins(), oldCoins + 1000);
    constexpr engine::Point kOutsidePopup{30, 200};
    // A tap beside the reward popup closes it, so that the chests can be tapped again.
    tap(kOutsidePopup);
    play(0.3);
    EXPECT_EQ(describeProgressBar(engine::Director::instance().runningScene()), "100o 0 0 0 0 0 ");

    tap(positionOfBox(0));
    play(0.5);
    EXPECT_EQ(support::server().countRequests(kOpenBoxPath), 2u)
        << "a second tap must also send a request, because only the server knows if the reward is still available";
    // The second chest hasn't been reached. The player must get a message, stay in the quest scene
    // after cancelling, and receive no coins.
    tap(positionOfBox(1));
    ASSERT_TRUE(waitFor("活跃度不足"));
    tap("取消");
    play(0.3);
    EXPECT_TRUE(sees("登录游戏"));
    EXPECT_EQ(coins(), oldCoins + 1000);
}

TEST_F(DailyQuests, RetryAfterLostResponseOpensBox) {
    enter({{1, 1}});
    const unsigned oldCoins = coins();
    // Only the first response is lost, so the retry gets an answer. The chest must then be open
    // and the 1000 coins added once, although the request was sent twice.
    support::server().loseNextResponse(kOpenBoxPath);
    tap(positionOfBox(0));
    ASSERT_TRUE(waitFor("重试"));
    tap("重试");
    play(0.5);
    EXPECT_EQ(describeProgressBar(engine::Director::instance().runningScene()), "100o 0 0 0 0 0 ");
    EXPECT_EQ(coins(), oldCoins + 1000);
}

TEST_F(DailyQuests, ShowsMultipleRewardsOneByOne) {
    // This progress is enough for the third chest, which contains more than one reward.
    enter({{1, 1}, {5, 5}, {6, 3}, {7, 1}});
    tap(positionOfBox(2));
    // The waits run in the order in which the rewards must appear. The last one makes sure that
    // the second reward also disappears.
    EXPECT_TRUE(waitFor("金币"));
    EXPECT_TRUE(waitFor("培养药水"));
    EXPECT_TRUE(playUntil([] { return !sees("培养药水"); }));
}

TEST_F(DailyQuests, ShowsContentsOfEachBox) {
    enter({});
    tap("奖励");
    play(0.5);
    saveScreenshot("quests-boxes");
    EXPECT_TRUE(sees("金币"));
    tapInstantly(centerOfText("40"));
    // Selects another tier right after the first tap. The popup must end up with the rewards of
    // the last selected tier, 60.
    tapInstantly(centerOfText("60"));
    play(0.4);
    saveScreenshot("quests-boxes-60");
    EXPECT_TRUE(sees("圣酒"));

    tapInstantly(centerOfText("20"));
    constexpr engine::Point kCloseButton{431, 278};
    // Closes the popup immediately after tier 20 was selected. When it is opened again, tier 20
    // must still be selected, and the rewards of tier 60 must be gone.
    tapInstantly(kCloseButton);
    play(0.5);
    ASSERT_TRUE(sees("登录游戏"));
    tap("奖励");
    EXPECT_TRUE(sees("强化石")) << "the reopened popup must show the rewards of the highlighted tier";
    EXPECT_FALSE(sees("圣酒"));
}

TEST_F(DailyQuests, FailedRequestCanBeRetriedOrCancelled) {
    // The error applies to one request only, so the retry below succeeds. It has to be set again
    // for the second half of the test.
    support::server().setNextError(kQuestsPath, 9, "服务器正忙");
    enter({});
    tap("重试");
    EXPECT_TRUE(waitFor("登录游戏"));
    support::server().setNextError(kQuestsPath, 9, "服务器正忙");
    enter({});
    // A weak reference doesn't keep the scene alive, so lock() returns null at the end only if the
    // cancelled scene has been destroyed.
    const engine::Weak<Scene> cancelledScene = scene<Scene>();
    tap("取消");
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
    EXPECT_FALSE(cancelledScene.lock());
}

// --- Sandbox server

TEST_F(DailyQuests, ServerResetsProgressEachDay) {
    using namespace pb::contract::game::user_data;
    support::server().updateWorld([](sandbox::World& world) {
        std::int64_t now = support::kNow;
        // The clock reads the local variable by reference, so that the test can move the time
        // forward. It has to be replaced before this function returns, as the last line does.
        world.now = [&] { return now; };
        auto& account = *world.findAccount("tester");
        auto* const state = sandbox::World::findPlayer(account, 1);
        sandbox::CallContext context{world, 1, &account, state, state->mutable_player()};
        DailyTaskOutput response;
        const auto requestQuests = [&] { world.handleRequest(kQuestsPath, context, DailyTaskInput(), response); };

        // Counts six battles, but the quest needs only five. Its counter must stop at 5, and its
        // points must be granted once.
        for (int i = 0; i < 6; ++i) sandbox::countQuestProgress(context, "Battle/LevelChallenge");
        requestQuests();
        EXPECT_EQ(response.data().total_active_point(), 10u);
        EXPECT_EQ(response.data().daily_task_items(4).complete_times(), 5u);
        EXPECT_EQ(state->daily_task_bonus_count(), 1u);
        // Moves the clock forward by one full day, so the next request falls on a new calendar day
        // and must start with 0 points.
        now += 24 * 60 * 60;
        requestQuests();
        EXPECT_EQ(response.data().total_active_point(), 0u);
        world.now = [] { return support::kNow; };
    });
}

}  // namespace
