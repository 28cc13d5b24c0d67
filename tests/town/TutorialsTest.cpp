// Tests for the tutorials in the town. Each tutorial points at a button that opens another scene.
#include "Entity/Game/EventData/EventList.pb.h"
#include "Entity/Game/EventData/Feature.pb.h"
#include "scene/activity/ActivityScene.h"
#include "scene/arena/ArenaScene.h"
#include "scene/backpack/BackpackScene.h"
#include "scene/blood_battle/BloodBattleScene.h"
#include "scene/campaign/CampaignScene.h"
#include "scene/equipment/ManageScene.h"
#include "scene/formation/FormationScene.h"
#include "scene/shop/ShopScene.h"
#include "scene/skill/ManageScene.h"
#include "scene/soulstar/SoulStarScene.h"
#include "town/Town.h"

using namespace qorv;
using namespace pb::entity::game::event_data;
using mission::EnableFeature;
using mission::EnterTutorial;

namespace {

constexpr const char *kFormation = "formation", *kEquipment = "equipment", *kShop = "shop", *kSkills = "skills",
                     *kSoulStars = "soul stars", *kBackpack = "backpack", *kActivities = "activities",
                     *kArena = "arena", *kBloodBattle = "blood battle";

class TownTutorials : public InTown {
protected:
    /// Waits for a tutorial with this text. Checks that the player can only tap one button, which opens `destination`.
    void expectTutorial(const char* tutorialText, const char* buttonText, std::string_view destination) {
        ASSERT_TRUE(waitFor(tutorialText)) << tutorialText;
        saveScreenshot("lesson-" + std::string(destination));
        tap(engine::Point{10, 310});
        EXPECT_TRUE(staysInTown()) << tutorialText << ": only the highlighted button may react to taps";
        // The tutorial's text also contains the name of the button, and the animated hand sometimes covers the button's
        // title. So wait until the button itself can be found.
        ASSERT_TRUE(playUntil([&] { return sees(buttonText) && find(buttonText)->text() == buttonText; }))
            << tutorialText;
        tap(buttonText);
        EXPECT_TRUE(playUntil([&] { return currentDestination() == destination; })) << tutorialText;
    }

private:
    static std::string_view currentDestination() {
        if (scene<qorv::scene::formation::Scene>()) return kFormation;
        if (scene<qorv::scene::shop::SceneWithTutorial>()) return kShop;
        if (scene<qorv::scene::skill::ManageSceneWithTutorial>()) return kSkills;
        if (scene<qorv::scene::soulstar::SceneWithTutorial>()) return kSoulStars;
        if (scene<qorv::scene::activity::SceneWithTutorial>()) return kActivities;
        if (scene<qorv::scene::arena::SceneWithTutorial_challenge>()) return kArena;
        if (scene<qorv::scene::blood_battle::SceneWithTutorial>()) return kBloodBattle;
        if (scene<qorv::scene::backpack::ManageSceneWithTutorial>()) return kBackpack;
        return scene<qorv::scene::equipment::ManageSceneWithTutorial>() ? kEquipment : "";
    }
};

TEST_F(TownTutorials, ServerEventsStartTutorials) {
    const struct {
        EventList_Event event;
        const char *tutorialText, *buttonText, *destination;
    } cases[] = {
        {EventList_Event_FIRST_TIME_DRAW_HERO, "召集新的英雄", "商店", kShop},
        {EventList_Event_FIRST_TIME_SET_FORMATION, "让新伙伴上阵", "背包", kBackpack},
        {EventList_Event_FIRST_TIME_SET_FORMATION, "让新伙伴上阵", "阵容", kFormation},
        {EventList_Event_FIRST_TIME_EQUIP_HERO, "穿上装备", "阵容", kFormation},
        {EventList_Event_FIRST_TIME_OPEN_STORAGE, "准备了礼物", "活动", kActivities},
    };
    for (const auto& [event, tutorialText, buttonText, destination] : cases) {
        queueMission(std::make_shared<EnterTutorial>(event));
        enterTown(1);
        expectTutorial(tutorialText, buttonText, destination);
    }
}

TEST_F(TownTutorials, UnlockedFeaturesStartTutorials) {
    const struct {
        Feature feature;
        const char *tutorialText, *buttonText, *destination;
    } cases[] = {
        {SKILL, "让英雄学习技能", "阵容", kFormation},
        {ARENA, "竞技场开放了", "竞技场", kArena},
        {EQUIPMENT_UPGRADE, "装备可以强化了", "装备", kEquipment},
        {SKILL_UPGRADE, "技能可以升级了", "技能", kSkills},
        {SOUL_STAR, "夜空有了回应", "魂星", kSoulStars},
        {BLOOD_BATTLE, "血战开启了", "每日天梯", kBloodBattle},
    };
    for (const auto& [feature, tutorialText, buttonText, destination] : cases) {
        queueMission(std::make_shared<EnableFeature>(feature));
        enterTown();
        tap(engine::Point{450, 170});
        EXPECT_TRUE(staysInTown()) << "taps must be ignored while " << destination << " is being unlocked";
        expectTutorial(tutorialText, buttonText, destination);
    }
}

TEST_F(TownTutorials, ReturnFromBattleStartsTutorial) {
    const struct {
        ViewOption option;
        bool closesPopupFirst;
        const char *tutorialText, *buttonText, *destination;
    } cases[] = {
        {ViewOption::kEquipHero, true, "穿上装备", "阵容", kFormation},
        {ViewOption::kOpenStorage, true, "准备了礼物", "活动", kActivities},
        {ViewOption::kEquipSkill, true, "让英雄学习技能", "阵容", kFormation},
        {ViewOption::kBloodBattle, false, "血战开启了", "每日天梯", kBloodBattle},
        {ViewOption::kEquipmentUpgrade, false, "装备可以强化了", "装备", kEquipment},
        {ViewOption::kSkillUpgrade, false, "技能可以升级了", "技能", kSkills},
        {ViewOption::kSoulStar, false, "夜空有了回应", "魂星", kSoulStars},
        {ViewOption::kArena, false, "竞技场开放了", "竞技场", kArena},
    };
    for (const auto& [option, closesPopupFirst, tutorialText, buttonText, destination] : cases) {
        enterTown(30, option);
        if (closesPopupFirst) {
            ASSERT_TRUE(waitFor("先关闭")) << destination;
            tap(engine::Point{441, 268});
        }
        expectTutorial(tutorialText, buttonText, destination);
    }
}

TEST_F(TownTutorials, TutorialsLeadToFirstTwoBattles) {
    queueMission(std::make_shared<EnterTutorial>(EventList_Event_FIRST_TIME_CHALLENGE_FIRST_LEVEL));
    enterTown(1);
    ASSERT_TRUE(waitFor("远征从今天开始"));
    tap(engine::Point{10, 310});
    tap("战役");
    ASSERT_TRUE(waitFor("进入战役"));
    tap("穿过迷雾的远征");
    EXPECT_TRUE(waitFor("山贼守着哨岗。点击“挑战”，出战！"));

    queueMission(std::make_shared<EnterTutorial>(EventList_Event_FIRST_TIME_CHALLENGE_SECOND_LEVEL));
    enterTown(1);
    tap("商店");
    EXPECT_TRUE(playUntil([] { return scene<scene::campaign::Scene>() != nullptr; }));
}

TEST_F(TownTutorials, LateTutorialsWaitForNextVisit) {
    enterTown();
    queueMission(std::make_shared<EnableFeature>(ARENA));
    play(1);
    EXPECT_EQ(mission::MissionFlow::instance().queue().size(), 1u);
    enterTown();
    EXPECT_TRUE(waitFor("竞技场开放了"));
}

}  // namespace
