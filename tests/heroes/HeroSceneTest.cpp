// Tests for the hero scene: the lists of heroes and souls, the scenes that it opens, and summoning heroes.
#include "Entity/Game/EventData/Feature.pb.h"
#include "Routes.h"
#include "heroes/Heroes.h"
#include "mission/MissionFlow.h"
#include "scene/formation/FormationScene.h"
#include "scene/hero/ManageScene.h"
#include "scene/inherit/InheritScene.h"
#include "scene/surmount/SurmountScene.h"
#include "scene/town/TownScene.h"
#include "scene/train/TrainScene.h"

using namespace qorv;
using scene::hero::ManageScene;

namespace {

constexpr const char* kSummon = "UserData/HeroSummon";

class HeroScene : public Heroes {
protected:
    static constexpr engine::Point kBack{22, 284};

    static std::string placeReached() {
        if (scene<qorv::scene::train::Scene>()) return "training";
        if (scene<qorv::scene::inherit::Scene>()) return "inheritance";
        if (scene<qorv::scene::surmount::Scene>()) return "surmounting";
        if (scene<qorv::scene::formation::Scene>()) return "formation";
        return "";
    }

    void enter(HeroContentType content = kHeroes) {
        leaveTo([&] { routes::toHeroes(content); });
        arrive<ManageScene>();
    }
};

TEST_F(HeroScene, ListsFormationFirstThenBestHeroes) {
    change([this](sandbox::Player& player) {
        add(player, 1001, 60, 3);
        add(player, 1010, 1);
        add(player, 1008, 12, 7);
    });
    enter();
    picture("heroes");
    const std::vector<std::string> expected{"霜语法师", "见习卫士", "月影"};
    EXPECT_EQ(order({"见习卫士", "赤焰剑士", "霜语法师", "月影"}), expected);
    EXPECT_TRUE(sees("上阵"));
}

TEST_F(HeroScene, UpgradeButtonsOpenTheirScenesOnceUnlocked) {
    change([](sandbox::Player& player) { addSouls(player, 1006, 100); });
    const struct {
        unsigned playerLevel;
        HeroContentType content;
        std::vector<const char*> taps;
        const char *way, *notice;
    } cases[] = {
        {20, kHeroes, {"培养"}, "training", ""},
        {20, kHeroes, {"传承"}, "inheritance", ""},
        {20, kHeroes, {"霜语法师", "培养"}, "training", ""},
        {20, kHeroes, {"霜语法师", "传承"}, "inheritance", ""},
        {20, kHeroSouls, {"超越"}, "surmounting", ""},
        {20, kHeroSouls, {"见习卫士", "超越"}, "surmounting", ""},
        {5, kHeroes, {"培养"}, "", "10"},
        {5, kHeroes, {"霜语法师", "传承"}, "", "20"},
    };
    for (const auto& [level, content, taps, way, notice] : cases) {
        change([level = level](sandbox::Player& player) { player.mutable_status()->set_level(level); });
        scene::hero::ManageUi::clearState();
        enter(content);
        engine::clearSystemLog();
        for (const char* const text : taps) {
            tap(text);
            play(0.5);
        }
        play(0.5);
        EXPECT_EQ(placeReached(), way) << taps.back();
        EXPECT_TRUE(!*notice || sees("达到 " + std::string(notice) + " 级后开启。")) << taps.back();
    }
}

TEST_F(HeroScene, RestoresTabAndScrollPositions) {
    change([this](sandbox::Player& player) {
        for (unsigned classId = 1001; classId <= 1012; ++classId) add(player, classId, classId - 1000);
        for (unsigned classId = 1001; classId <= 1012; ++classId) addSouls(player, classId, 100);
    });
    const auto offset = [](bool souls) {
        auto* const lists = souls ? static_cast<control::tableview::ListLayer*>(
                                        all<scene::hero::SoulListView>(scene<ManageScene>()).at(0))
                                  : all<scene::hero::HeroListView>(scene<ManageScene>()).at(0);
        return lists->tableView()->offset().y;
    };
    enter();
    const float top = offset(false);
    drag({200, 60}, {200, 200});
    const float heroes = offset(false);
    EXPECT_GT(heroes, top + 50);
    tap("魂魄");
    drag({200, 60}, {200, 150});
    const float souls = offset(true);
    tap("超越");

    enter();
    picture("souls-again");
    EXPECT_EQ(offset(false), heroes);
    EXPECT_EQ(offset(true), souls);
    EXPECT_TRUE(sees("超越"));

    tap(kBack);
    ASSERT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
    enter();
    EXPECT_EQ(offset(false), top);
    EXPECT_TRUE(sees("培养"));

    tap("魂魄");
    tap("超越");
    enter();
    tap("阵容");
    ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
    enter();
    EXPECT_TRUE(sees("培养")) << "the scene must forget its tab when the player goes to the formation";
}

class Summoning : public HeroScene {
protected:
    Summoning() {
        change([](sandbox::Player& player) {
            addSouls(player, 1001, 45);
            addSouls(player, 1006, 9);
            addSouls(player, 1012, 3);
        });
        enter(kHeroSouls);
    }
};

TEST_F(Summoning, SummonedHeroCanBeViewedImmediately) {
    picture("souls");
    const std::vector<std::string> expected{"赤焰剑士", "见习卫士", "晨星射手"};
    EXPECT_EQ(order({"晨星射手", "见习卫士", "赤焰剑士"}), expected);
    for (const std::string& line : engine::systemLogLines())
        EXPECT_EQ(line.find("can't find hero data"), std::string::npos)
            << "souls of heroes that the player doesn't own must not log an error";
    tap("赤焰剑士");
    play(0.5);
    picture("soul");
    tap("召唤");
    play(1);
    picture("summoning");
    ASSERT_TRUE(waitFor("查看英雄"));
    play(1);
    picture("summoned");
    tap("查看英雄");
    play(1);
    picture("summoned-hero");
    EXPECT_TRUE(sees("培养"));
    EXPECT_TRUE(sees("以火淬剑，以身为盾。") || sees("赤焰剑士"));
    EXPECT_EQ(support::server().countRequests(kSummon), 1u);
}

TEST_F(Summoning, ClosesAfterAnimationAndResponse) {
    const auto isOpen = [] { return !all<scene::hero::SummoningUi>(scene<ManageScene>()).empty(); };
    support::server().holdResponses(kSummon);
    press(middle("召唤"));
    pass(1);
    EXPECT_FALSE(sees("正在召唤英雄……")) << "the summoning animation is still playing";
    pass(3);
    EXPECT_TRUE(sees("正在召唤英雄……"));
    EXPECT_TRUE(isOpen());
    picture("summoning-waits");
    support::server().releaseResponses(kSummon);
    EXPECT_TRUE(waitFor("查看英雄"));
    EXPECT_FALSE(isOpen());
}

TEST_F(Summoning, FailedRequestCanBeRetriedOrCancelled) {
    support::server().setNextError(kSummon, 9, "服务器正忙");
    tap("召唤");
    ASSERT_TRUE(waitFor("服务器正忙"));
    play(2);
    support::server().holdResponses(kSummon);
    press(middle("重试"));
    pass(0.5);
    EXPECT_TRUE(sees("正在召唤英雄……"));
    support::server().setNextError(kSummon, 9, "还是很忙");
    support::server().releaseResponses(kSummon);
    ASSERT_TRUE(waitFor("还是很忙"));
    tap("取消");
    play(1);
    EXPECT_TRUE(sees("召唤")) << "the soul list must be shown again";
    EXPECT_FALSE(sees("还是很忙"));
    EXPECT_FALSE(sees("召唤英雄"));
}

TEST_F(HeroScene, TutorialLeadsFromTownToTraining) {
    mission::MissionFlow::instance().put(
        std::make_shared<mission::EnableFeature>(pb::entity::game::event_data::HERO_DEVELOP), true);
    screen = nullptr;
    engine::Director::instance().replace(createNode<scene::town::Scene>(scene::town::ViewOption::kPlain));
    ASSERT_TRUE(waitFor("英雄可以培养了。点击“英雄”。"));
    tap("英雄");
    ASSERT_TRUE(waitFor("点击“培养”，让第一位英雄变得更强。"));
    play(1);
    picture("lesson");
    tap(kBack);
    tap("见习卫士");
    EXPECT_TRUE(scene<ManageScene>());
    tap(engine::Point{392, middle("霜语法师").y});
    EXPECT_TRUE(waitFor("点击“培养”，看看这位英雄能变得多强。"));
}

}  // namespace
