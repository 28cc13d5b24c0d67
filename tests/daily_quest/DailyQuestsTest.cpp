// Tests for the daily quests: the progress bar, its chests, and their contents.
#include "Contract/Game/UserData/DailyTaskInput.pb.h"
#include "Contract/Game/UserData/DailyTaskOutput.pb.h"
#include "scene/daily_quest/DailyQuestScene.h"
#include "town/Town.h"

using namespace qorv;
using namespace scene::daily_quest;

namespace {

class DailyQuests : public InTown {
protected:
    static constexpr const char* kAsk = "UserData/DailyTask";
    static constexpr const char* kOpen = "UserData/DailyTaskBonusGet";

    /// Opens the scene for a player who has made progress today. `done` maps quest numbers to the number of times that
    /// the player has completed the quest's task.
    void enter(const std::map<unsigned, unsigned>& done) {
        change([&](sandbox::PlayerState& state) {
            state.mutable_quests()->set_day(sandbox::calendarDay(support::kNow));
            for (const auto& [quest, times] : done) (*state.mutable_quests()->mutable_progress())[quest] = times;
        });
        user_data::PlayerData::instance().setPlayer(player);
        screen = nullptr;
        engine::Director::instance().replace(createNode<Scene>());
        play(0.5);
    }
    /// Returns the parts of the progress bar, from left to right.
    static std::vector<ProgressNode*> trackOf(engine::Node* root) {
        auto parts = all<ProgressNode>(root);
        std::sort(parts.begin(), parts.end(),
                  [](const auto* a, const auto* b) { return a->position().x < b->position().x; });
        return parts;
    }
    /// Describes the progress bar as text: for each part, its percentage, followed by "!" if its chest can be opened,
    /// or "o" if the chest is already open.
    static std::string textOf(engine::Node* root) {
        std::string text;
        for (ProgressNode* const part : trackOf(root)) {
            const auto* const frame = all<engine::Sprite>(all<TreasureBox>(part).front()).front()->frame();
            const auto shows = [&](const char* name) { return frame == engine::TextureCache::instance().frame(name); };
            text += std::to_string(int(all<engine::ProgressBar>(part).front()->percentage()));
            text += shows("quest_box_ready.png") ? "! " : shows("quest_box_opened.png") ? "o " : " ";
            EXPECT_EQ(all<control::AutoAnimateNode>(part).front()->isVisible(), shows("quest_box_ready.png"));
        }
        return text;
    }
    static unsigned coins() { return user_data::PlayerData::instance().itemQuantityForClassId(sandbox::kCoin); }
    static engine::Point box(unsigned index) {
        engine::Node* const found =
            all<TreasureBox>(trackOf(engine::Director::instance().runningScene())[index]).front();
        return found->toWorldSpace({21, 21});
    }
};

TEST_F(DailyQuests, ShowsProgressAndTreasureBoxStates) {
    const engine::Ref<MainUi> view = MainUi::load();
    screen->addChild(view.get());
    EXPECT_EQ(textOf(view.get()), "0 0 0 0 0 0 ");
    const struct {
        unsigned points;
        std::vector<unsigned> taken;
        const char* track;
    } cases[] = {
        {100, {}, "100! 100! 100! 100! 100! 100! "},
        {15, {}, "100! 50 0 0 0 0 "},
        {20, {10}, "100o 100! 0 0 0 0 "},
        {0, {}, "0 0 0 0 0 0 "},
        {75, {10, 20, 40}, "100o 100o 100o 100! 50 0 "},
        {130, {100}, "100! 100! 100! 100! 100! 100o "},
    };
    for (const auto& [points, taken, track] : cases) {
        DailyTaskOutputData data;
        data.set_total_active_point(points);
        for (const unsigned box : taken) {
            data.add_bonus_details()->set_active_point(box);
            data.mutable_bonus_details()->rbegin()->set_has_got(true);
        }
        view->refreshWithData(data);
        EXPECT_EQ(textOf(view.get()), track) << points;
        EXPECT_TRUE(sees(std::to_string(points)));
        play(0.1);
        picture("quests-" + std::to_string(points));
    }
}

TEST_F(DailyQuests, ListsExactlyTheQuestsInGameTable) {
    pb::contract::game::user_data::DailyTaskOutput answer;
    const auto add = [&](unsigned number, const char* name) {
        DailyTaskItem& quest = *answer.mutable_data()->add_daily_task_items();
        quest.set_task_no(number);
        quest.set_task_name(name);
        quest.set_complete_times(2);
        quest.set_target_times(7);
    };
    add(99, "无人知晓");
    add(2, "换了名字");
    support::server().setNextResponse(kAsk, answer);
    enter({});
    EXPECT_FALSE(sees("无人知晓"));
    EXPECT_TRUE(sees("换了名字"));
    EXPECT_TRUE(sees("2/7"));
    EXPECT_TRUE(sees("登录游戏")) << "quests that are missing from the response must also be listed";
}

TEST_F(DailyQuests, GrantsBoxRewardOnlyOnce) {
    enter({{1, 1}});
    picture("quests");
    const unsigned before = coins();
    press(box(0));
    press(box(0));
    ASSERT_TRUE(waitFor("点击任意处继续"));
    picture("quests-reward");
    EXPECT_EQ(support::server().countRequests(kOpen), 1u);
    EXPECT_EQ(coins(), before + 1000);
    tap(engine::Point{30, 200});
    play(0.3);
    EXPECT_EQ(textOf(engine::Director::instance().runningScene()), "100o 0 0 0 0 0 ");

    tap(box(0));
    play(0.5);
    EXPECT_EQ(support::server().countRequests(kOpen), 2u)
        << "opening a box again must also send a request, because the server decides";
    tap(box(1));
    ASSERT_TRUE(waitFor("活跃度不足"));
    tap("取消");
    play(0.3);
    EXPECT_TRUE(sees("登录游戏"));
    EXPECT_EQ(coins(), before + 1000);
}

TEST_F(DailyQuests, RetryAfterLostResponseOpensBox) {
    enter({{1, 1}});
    const unsigned before = coins();
    support::server().loseNextResponse(kOpen);
    tap(box(0));
    ASSERT_TRUE(waitFor("重试"));
    tap("重试");
    play(0.5);
    EXPECT_EQ(textOf(engine::Director::instance().runningScene()), "100o 0 0 0 0 0 ");
    EXPECT_EQ(coins(), before + 1000);
}

TEST_F(DailyQuests, ShowsMultipleRewardsOneByOne) {
    enter({{1, 1}, {5, 5}, {6, 3}, {7, 1}});
    tap(box(2));
    EXPECT_TRUE(waitFor("金币"));
    EXPECT_TRUE(waitFor("培养药水"));
    EXPECT_TRUE(playUntil([] { return !sees("培养药水"); }));
}

TEST_F(DailyQuests, ShowsContentsOfEachBox) {
    enter({});
    tap("奖励");
    play(0.5);
    picture("quests-boxes");
    EXPECT_TRUE(sees("金币"));
    press(middle("40"));
    press(middle("60"));
    play(0.4);
    picture("quests-boxes-60");
    EXPECT_TRUE(sees("圣酒"));

    press(middle("20"));
    press({431, 278});
    play(0.5);
    ASSERT_TRUE(sees("登录游戏"));
    tap("奖励");
    EXPECT_TRUE(sees("强化石")) << "the reopened popup must show the rewards of the highlighted tier";
    EXPECT_FALSE(sees("圣酒"));
}

TEST_F(DailyQuests, FailedRequestCanBeRetriedOrCancelled) {
    support::server().setNextError(kAsk, 9, "服务器正忙");
    enter({});
    tap("重试");
    EXPECT_TRUE(waitFor("登录游戏"));
    support::server().setNextError(kAsk, 9, "服务器正忙");
    enter({});
    const engine::Weak<Scene> left = scene<Scene>();
    tap("取消");
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
    EXPECT_FALSE(left.lock());
}

// --- Sandbox server

TEST_F(DailyQuests, ServerResetsProgressEachDay) {
    using namespace pb::contract::game::user_data;
    support::server().changeWorld([](sandbox::World& world) {
        std::int64_t now = support::kNow;
        world.now = [&] { return now; };
        auto& account = *world.findAccount("tester");
        auto* const state = sandbox::World::findPlayer(account, 1);
        sandbox::CallContext context{world, 1, &account, state, state->mutable_player()};
        DailyTaskOutput told;
        const auto doNow = [&](const char* operation) {
            world.handleRequest(operation, context, DailyTaskInput(), told);
        };

        for (int i = 0; i < 6; ++i) sandbox::countQuestProgress(context, "Battle/LevelChallenge");
        doNow(kAsk);
        EXPECT_EQ(told.data().total_active_point(), 10u);
        EXPECT_EQ(told.data().daily_task_items(4).complete_times(), 5u);
        EXPECT_EQ(state->daily_task_bonus_count(), 1u);
        now += 24 * 60 * 60;
        doNow(kAsk);
        EXPECT_EQ(told.data().total_active_point(), 0u);
        world.now = [] { return support::kNow; };
    });
}

}  // namespace
