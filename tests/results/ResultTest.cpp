// Tests for the scene that shows the result of a battle and its rewards, and for returning from it to the previous
// scene.
#include "Entity/Game/BattleData/Replay.pb.h"
#include "Entity/Game/EventData/Feature.pb.h"
#include "mission/MissionFlow.h"
#include "rewards/Rewards.h"
#include "scene/SceneSwitcher.h"
#include "scene/battle_result/HeroGrowthList.h"
#include "scene/battle_result/ResultScene.h"
#include "scene/blood_battle/BattleDataManager.h"
#include "scene/friendship/FriendshipScene.h"
#include "scene/town/TownScene.h"
#include "user_data/ReplayData.h"
#include "utility/Session.h"

using namespace qorv;
using scene::Ident;
using scene::battle::BattleContext;
using user_data::ReplayData;

namespace {

class BattleResults : public rewards::Rewards {
protected:
    /// Creates a battle with this result, given in protobuf text format.
    static std::shared_ptr<ReplayData> createBattle(const std::string& resultText, ReplayData::BattleType type) {
        const auto replay = support::parseText<ReplayData::Replay>("result {" + resultText + "}");
        return std::make_shared<ReplayData>(type, std::make_shared<ReplayData::Replay>(replay));
    }
    void enter(BattleContext context, const std::shared_ptr<ReplayData>& battle) {
        result = createNode<scene::battle_result::Scene>(context, battle);
        ASSERT_TRUE(result);
        screen = nullptr;
        engine::Director::instance().replace(result.get());
        play(1);
    }
    engine::Ref<scene::battle_result::Scene> result;
};

constexpr const char* kTwoHeroes = R"(
    hero_experiences { hero_id: 1 delta: 340 level_from: 12 level_to: 14 experiences_from: 80
                       experiences_from_capacity: 20 experiences_to: 30 experiences_to_capacity: 70 }
    hero_experiences { hero_id: 99 delta: 1 level_from: 1 level_to: 1 experiences_from: 0
                       experiences_from_capacity: 1 experiences_to: 0 experiences_to_capacity: 1 }
    hero_experiences { hero_id: 2 delta: 120 level_from: 1 level_to: 1 experiences_from: 0
                       experiences_from_capacity: 200 experiences_to: 120 experiences_to_capacity: 80 })";

TEST_F(BattleResults, VictoryRewardsAreAnimatedOnlyOnce) {
    const auto battle =
        createBattle(std::string("title: VICTORY_M coin: 1200 ") + kTwoHeroes +
                         R"(items { looted_type: EQUIPMENT item_id: 7 item_class_id: 2006 quantity: 1 name: "剑" }
                                          items { looted_type: ITEM item_class_id: 17007 quantity: 2 name: "体力药" })",
                     ReplayData::kCampaign);
    enter(Ident::kFriendship, battle);
    saveScreenshot("1-heroes");
    EXPECT_TRUE(sees("跳过"));
    EXPECT_FALSE(sees("继续"));
    tap("跳过");
    play(0.5);
    for (const char* const itemName : {"剑", "体力药"}) {
        ASSERT_TRUE(playUntil([&] { return sees("收下"); })) << itemName;
        play(0.5);
        saveScreenshot(std::string("2-received-") + itemName);
        tap("收下");
        ASSERT_TRUE(playUntil([] { return !sees("收下"); }));
    }
    play(1.5);
    saveScreenshot("3-all");
    EXPECT_TRUE(battle->resultsShown);
    EXPECT_TRUE(sees("体力药"));

    enter(Ident::kFriendship, battle);
    saveScreenshot("4-again");
    EXPECT_TRUE(sees("继续"));
    EXPECT_TRUE(sees("体力药"));
    EXPECT_FALSE(sees("收下"));
    tap("继续");
    ASSERT_TRUE(playUntil([] { return scene<scene::friendship::Scene>() != nullptr; }));
    EXPECT_TRUE(waitFor("复仇")) << "a revenge battle returns to the list of enemies";
}

TEST_F(BattleResults, HeroRowsStayHiddenUntilAnimated) {
    result = createNode<scene::battle_result::Scene>(
        Ident::kTown, createBattle(std::string("title: VICTORY_M ") + kTwoHeroes, ReplayData::kCampaign));
    screen = nullptr;
    utility::SceneSwitcher::replace(result.get());
    play(0.13);
    saveScreenshot("fade");
    for (const auto* const row : findNodes<scene::battle_result::HeroGrowthItem>(result.get()))
        EXPECT_EQ(row->opacity(), 0);
}

// The experience bar is animated in many small steps. Rounding errors must not make a full bar wrap around to 0.
TEST_F(BattleResults, BarStaysFullAtMaximumLevel) {
    std::string experiences;
    for (int percent = 11; percent < 99; percent += 11)
        experiences += "hero_experiences { hero_id: 1 delta: 5 level_from: 149 level_to: 150 experiences_from: " +
                       std::to_string(percent) + " experiences_from_capacity: " + std::to_string(100 - percent) +
                       " experiences_to: 9 experiences_to_capacity: 0 }";
    enter(Ident::kTown, createBattle("title: VICTORY_M " + experiences, ReplayData::kCampaign));
    ASSERT_TRUE(waitFor("继续"));
    const auto rows = findNodes<scene::battle_result::HeroGrowthItem>(result.get());
    EXPECT_EQ(rows.size(), 8u);
    for (auto* const row : rows) EXPECT_GT(findNodes<engine::ProgressBar>(row).at(0)->percentage(), 99);
}

TEST_F(BattleResults, TutorialContinuesDespiteUnlockedFeature) {
    mission::MissionFlow::instance().put(
        std::make_shared<mission::EnableFeature>(pb::entity::game::event_data::SKILL_UPGRADE), false);
    enter({Ident::kArena, scene::battle::TutorialBattle::kChallenge},
          createBattle("title: VICTORY_M", ReplayData::kAgainstPlayer));
    ASSERT_TRUE(waitFor("继续"));
    play(1);
    EXPECT_FALSE(sees("新功能开启"));
    tap("继续");
    EXPECT_TRUE(waitFor("打开商店看看")) << "the tutorial continues with the arena's shop";
}

TEST_F(BattleResults, DefeatOffersWaysToGetStronger) {
    enter(Ident::kTown, createBattle(std::string("title: DEFEAT_S ") + kTwoHeroes, ReplayData::kCampaign));
    play(4);
    tap("变强");
    play(0.5);
    saveScreenshot("guide");
    tap("前往商店");
    play(0.5);
    EXPECT_TRUE(sees("此处尚未开放") || !sees("前往商店"));
}

// Some of these results contain values that the server should never send. Even then, all animations must end, and the
// player must be able to leave the scene.
TEST_F(BattleResults, PlayerCanLeaveEvenInvalidResults) {
    const char* const kResults[] = {
        "title: DEFEAT_L",
        R"(title: VICTORY_L hero_experiences { hero_id: 1 delta: 5 level_from: 149 level_to: 150 experiences_from: 5
           experiences_from_capacity: 5 experiences_to: 0 experiences_to_capacity: 0 })",
        R"(title: VICTORY_L hero_experiences { hero_id: 1 delta: 5 level_from: 9 level_to: 4 experiences_from: 0
           experiences_from_capacity: 0 experiences_to: 9 experiences_to_capacity: 1 })",
        R"(title: VICTORY_L hero_experiences { hero_id: 1 delta: 5 level_from: 1 level_to: 4294967295
           experiences_from: 0 experiences_from_capacity: 0 experiences_to: 9 experiences_to_capacity: 1 })",
        R"(title: VICTORY_L hero_experiences { hero_id: 77 delta: 5 level_from: 1 level_to: 2 experiences_from: 0
           experiences_from_capacity: 0 experiences_to: 9 experiences_to_capacity: 1 })",
        "title: VICTORY_S attacker_damage { name: 'a' avatar_class_id: 1001 vocation: MAGE level: 3 queue: 1 "
        "damage_cause: 0 damage_bear: 0 }",
    };
    for (const char* const resultText : kResults) {
        for (const auto type : {ReplayData::kCampaign, ReplayData::kAgainstPlayer}) {
            enter(Ident::kTown, createBattle(resultText, type));
            if (sees("跳过")) tap("跳过");
            ASSERT_TRUE(playUntil([] { return sees("继续"); })) << resultText;
            play(1);
            tap("继续");
            EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; })) << resultText;
        }
    }
}

TEST_F(BattleResults, DefenderSeesOwnVictoryAndHeroes) {
    const auto battle = createBattle(R"(title: DEFEAT_L attacker_player_id: 5 defender_player_id: 1
        attacker_damage { name: "a" avatar_class_id: 1001 vocation: MAGE level: 3 queue: 1 damage_cause: 400 damage_bear: 0 }
        defender_damage { name: "b" avatar_class_id: 1003 vocation: MAGE level: 3 queue: 1 damage_cause: 300 damage_bear: 0 }
        defender_damage { name: "c" avatar_class_id: 1006 vocation: MAGE level: 3 queue: 2 damage_cause: 900 damage_bear: 0 })",
                                     ReplayData::kAgainstPlayer);
    battle->viewerPlayerId = 1;
    EXPECT_TRUE(battle->win());
    enter(Ident::kTown, battle);
    play(2.5);
    saveScreenshot("damage");
    EXPECT_TRUE(sees("胜利"));
    EXPECT_TRUE(sees("900"));
    EXPECT_FALSE(sees("400"));
}

TEST_F(BattleResults, UnknownItemShowsNameAndQuantity) {
    const auto battle =
        createBattle(R"(title: VICTORY_M items { looted_type: ITEM item_class_id: 999999 quantity: 12 name: "谜" })",
                     ReplayData::kCampaign);
    battle->resultsShown = true;
    enter(Ident::kTown, battle);
    EXPECT_TRUE(sees("谜"));
    EXPECT_TRUE(sees("12"));
}

TEST_F(BattleResults, NewSessionClearsBloodBattleData) {
    auto& battleData = scene::blood_battle::BattleDataManager::instance();
    battleData.set({});
    EXPECT_TRUE(battleData.valid());
    utility::Session::begin();
    EXPECT_FALSE(battleData.data());
}

}  // namespace
