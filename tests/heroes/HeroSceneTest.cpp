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

constexpr const char* kSummonPath = "UserData/HeroSummon";

class HeroScene : public Heroes {
protected:
    static constexpr engine::Point kBackButton{22, 284};

    /// Returns a short name for the running scene if the hero scene can open it, or an empty string for any other
    /// scene.
    static std::string openSceneName() {
        if (scene<qorv::scene::train::Scene>()) return "training";
        if (scene<qorv::scene::inherit::Scene>()) return "inheritance";
        if (scene<qorv::scene::surmount::Scene>()) return "surmounting";
        if (scene<qorv::scene::formation::Scene>()) return "formation";
        return "";
    }

    // Tests also call this to return from another scene, not just for the first visit.
    void enter(HeroContentType content = kHeroes) {
        openFromEmptyScene([&] { routes::toHeroes(content); });
        waitForScene<ManageScene>();
    }
};

TEST_F(HeroScene, ListsFormationFirstThenBestHeroes) {
    changePlayer([this](sandbox::Player& player) {
        addHero(player, kEmberBlade, 60, 3);
        addHero(player, kMoonshade, 1);
        addHero(player, kSilverMarshal, 12, 7);
    });
    enter();
    saveScreenshot("heroes");
    // 赤焰剑士 is searched for but not expected, because it ranks below 月影 and its row is outside the
    // visible part of the list.
    const std::vector<std::string> expected{"霜语法师", "见习卫士", "月影"};
    EXPECT_EQ(visibleTextsFromTop({"见习卫士", "赤焰剑士", "霜语法师", "月影"}), expected);
    EXPECT_TRUE(sees("上阵"));
}

TEST_F(HeroScene, UpgradeButtonsOpenTheirScenesOnceUnlocked) {
    // Gives 见习卫士 a row in the soul list, which the surmounting cases need.
    changePlayer([](sandbox::Player& player) { addSouls(player, kYoungGuard, 100); });
    const struct {
        unsigned playerLevel;
        HeroContentType content;
        // Tapped one after another. A single text is a button in the list; with two, the first
        // selects a hero and the second is a button in the hero's details.
        std::vector<const char*> tappedTexts;
        // One of these is empty: either the scene opens, or the level that unlocks it is displayed.
        const char *expectedScene, *requiredLevel;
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
    for (const auto& [playerLevel, content, tappedTexts, expectedScene, requiredLevel] : cases) {
        changePlayer(
            [playerLevel = playerLevel](sandbox::Player& player) { player.mutable_status()->set_level(playerLevel); });
        // The scene remembers its tab and scroll positions between visits. Clearing them keeps one
        // case from influencing the next.
        scene::hero::ManageUi::clearState();
        enter(content);
        engine::clearSystemLog();
        for (const char* const text : tappedTexts) {
            tap(text);
            play(0.5);
        }
        play(0.5);
        // For the locked cases both sides must be empty, which means that none of the upgrade
        // scenes has opened.
        EXPECT_EQ(openSceneName(), expectedScene) << tappedTexts.back();
        // Passes at once if no level is given. The locked cases use level 5, which is below both
        // 10 and 20, and the first of them expects "达到 10 级后开启。".
        EXPECT_TRUE(!*requiredLevel || sees("达到 " + std::string(requiredLevel) + " 级后开启。"))
            << tappedTexts.back();
    }
}

TEST_F(HeroScene, RestoresTabAndScrollPositions) {
    changePlayer([this](sandbox::Player& player) {
        // Twelve heroes and twelve kinds of souls make both lists long enough to scroll.
        for (unsigned classId = 1001; classId <= 1012; ++classId) addHero(player, classId, classId - 1000);
        for (unsigned classId = 1001; classId <= 1012; ++classId) addSouls(player, classId, 100);
    });
    const auto heroListOffset = [] {
        return findNodes<scene::hero::HeroListView>(scene<ManageScene>()).at(0)->tableView()->offset().y;
    };
    const auto soulListOffset = [] {
        return findNodes<scene::hero::SoulListView>(scene<ManageScene>()).at(0)->tableView()->offset().y;
    };
    enter();
    const float initialHeroOffset = heroListOffset();
    drag({200, 60}, {200, 200});
    const float oldHeroOffset = heroListOffset();
    // Makes sure that the drag has moved the list. Otherwise the comparison after the return would
    // prove nothing.
    EXPECT_GT(oldHeroOffset, initialHeroOffset + 50);
    tap("魂魄");
    // This drag covers 90 instead of 140, so that the two lists are scrolled by different
    // distances.
    drag({200, 60}, {200, 150});
    const float oldSoulOffset = soulListOffset();
    tap("超越");

    // enter() asks for the hero tab, but after a visit to an upgrade scene the soul tab and both
    // scroll positions must come back.
    enter();
    saveScreenshot("souls-again");
    EXPECT_EQ(heroListOffset(), oldHeroOffset);
    EXPECT_EQ(soulListOffset(), oldSoulOffset);
    EXPECT_TRUE(sees("超越"));

    // Going back to the town ends the visit, so the next one must start with the hero tab at its
    // initial position.
    tap(kBackButton);
    ASSERT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
    enter();
    EXPECT_EQ(heroListOffset(), initialHeroOffset);
    EXPECT_TRUE(sees("培养"));

    // Selects the soul tab again and has it remembered by visiting the surmounting scene. Without
    // this, the check after the formation would pass even if nothing was reset.
    tap("魂魄");
    tap("超越");
    enter();
    tap("阵容");
    ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
    enter();
    EXPECT_TRUE(sees("培养")) << "opening the formation must reset the selected tab";
}

// Starts in the soul list with three kinds of heroes: one that can be summoned with its 45 souls,
// one that the player already owns, and one with just a few souls.
class Summoning : public HeroScene {
protected:
    Summoning() {
        changePlayer([](sandbox::Player& player) {
            addSouls(player, kEmberBlade, 45);
            addSouls(player, kYoungGuard, 9);
            addSouls(player, kDaystarArcher, 3);
        });
        enter(kHeroSouls);
    }
};

TEST_F(Summoning, SummonedHeroCanBeViewedImmediately) {
    saveScreenshot("souls");
    const std::vector<std::string> expected{"赤焰剑士", "见习卫士", "晨星射手"};
    EXPECT_EQ(visibleTextsFromTop({"晨星射手", "见习卫士", "赤焰剑士"}), expected);
    // This must be checked before the summoning, while the player still doesn't own 赤焰剑士.
    for (const std::string& line : engine::systemLogLines())
        EXPECT_EQ(line.find("can't find hero data"), std::string::npos)
            << "souls of heroes that the player doesn't own must not log an error";
    tap("赤焰剑士");
    play(0.5);
    saveScreenshot("soul");
    tap("召唤");
    play(1);
    saveScreenshot("summoning");
    ASSERT_TRUE(waitFor("查看英雄"));
    play(1);
    saveScreenshot("summoned");
    tap("查看英雄");
    play(1);
    saveScreenshot("summoned-hero");
    EXPECT_TRUE(sees("培养"));
    EXPECT_TRUE(sees("以火淬剑，以身为盾。") || sees("赤焰剑士"));
    EXPECT_EQ(support::server().countRequests(kSummonPath), 1u);
}

TEST_F(Summoning, ClosesAfterAnimationAndResponse) {
    const auto isSummoningOpen = [] { return !findNodes<scene::hero::SummoningUi>(scene<ManageScene>()).empty(); };
    // Summoning closes only when both the animation and the response are complete. Holding the
    // request makes the animation end first.
    support::server().holdRequests(kSummonPath);
    tapInstantly(centerOfText("召唤"));
    // Time is played without waiting as long as the request is held, because its response can't
    // arrive before the release.
    playWithoutWaiting(1);
    EXPECT_FALSE(sees("正在召唤英雄……")) << "the summoning animation is still playing";
    // After four seconds in total the animation is over and just the response is missing, so the
    // text about waiting must appear.
    playWithoutWaiting(3);
    EXPECT_TRUE(sees("正在召唤英雄……"));
    EXPECT_TRUE(isSummoningOpen());
    saveScreenshot("summoning-waits");
    support::server().releaseRequests(kSummonPath);
    EXPECT_TRUE(waitFor("查看英雄"));
    EXPECT_FALSE(isSummoningOpen());
}

TEST_F(Summoning, FailedRequestCanBeRetriedOrCancelled) {
    support::server().setNextError(kSummonPath, 9, "服务器正忙");
    tap("召唤");
    ASSERT_TRUE(waitFor("服务器正忙"));
    play(2);
    // Holding the retry gives the test time to see the waiting text.
    support::server().holdRequests(kSummonPath);
    tapInstantly(centerOfText("重试"));
    playWithoutWaiting(0.5);
    EXPECT_TRUE(sees("正在召唤英雄……"));
    // Set before the release, so that the held request is answered with this error. Its text
    // differs from the first, which shows that the retry itself has failed.
    support::server().setNextError(kSummonPath, 9, "还是很忙");
    support::server().releaseRequests(kSummonPath);
    ASSERT_TRUE(waitFor("还是很忙"));
    tap("取消");
    play(1);
    EXPECT_TRUE(sees("召唤")) << "the soul list must be shown again";
    EXPECT_FALSE(sees("还是很忙"));
    EXPECT_FALSE(sees("召唤英雄"));
}

TEST_F(HeroScene, TutorialLeadsFromTownToTraining) {
    // Makes the hero development feature the subject of the tutorial, whose first text then
    // appears in the town.
    mission::MissionFlow::instance().put(
        std::make_shared<mission::EnableFeature>(pb::entity::game::event_data::HERO_DEVELOP), true);
    screen = nullptr;
    engine::Director::instance().replace(createNode<scene::town::Scene>(scene::town::ViewOption::kPlain));
    ASSERT_TRUE(waitFor("英雄可以培养了。点击“英雄”。"));
    tap("英雄");
    ASSERT_TRUE(waitFor("点击“培养”，让第一位英雄变得更强。"));
    play(1);
    saveScreenshot("lesson");
    // During the lesson, neither the back button nor another hero may respond. The hero scene must
    // still be running after both taps.
    tap(kBackButton);
    tap("见习卫士");
    EXPECT_TRUE(scene<ManageScene>());
    // Each hero's row can have a button with the same text, so it is tapped by position: the
    // height comes from the row of 霜语法师, the first hero in the list.
    const engine::Point trainButton{392, centerOfText("霜语法师").y};
    tap(trainButton);
    EXPECT_TRUE(waitFor("点击“培养”，看看这位英雄能变得多强。"));
}

}  // namespace
