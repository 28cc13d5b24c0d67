// Tests for the formation scene and its tutorial, and for the scene that shows another player's team.
#include "Contract/Game/UserData/HeroSwitchInput.pb.h"
#include "Contract/Game/UserData/PlayerFormationSetInput.pb.h"
#include "heroes/Heroes.h"
#include "scene/deploy/DeployScene.h"
#include "scene/formation/FormationScene.h"
#include "scene/formation_preview/PreviewScene.h"
#include "scene/town/TownScene.h"

using namespace qorv;
using namespace pb::contract::game::user_data;
using scene::formation::TutorialTask;
using user_data::PlayerData;

namespace {

constexpr engine::Point kBackButton{22, 284}, kConfirmButton{436, 284}, kWeaponSlot{116, 54}, kArmourSlot{168, 54},
    kSecondSkillSlot{332, 54};
constexpr unsigned kBronzeSword = 2001, kOakStaff = 2002;

class Formation : public Heroes {
protected:
    /// Opens the formation scene. By default, the player has three slots: the heroes 霜语法师 and 见习卫士 are in the
    /// first two, and the third is empty.
    void enter(TutorialTask tutorialTask = TutorialTask::kNone) {
        screen = nullptr;
        engine::Director::instance().replace(createNode<scene::formation::Scene>(tutorialTask));
        play(1);
    }
    /// Returns the centre of a slot in the list on the left. The first slot is at the top.
    static engine::Point positionOfSlot(unsigned slotIndex) { return {41, 242 - 54.0f * float(slotIndex) - 27}; }
    static std::vector<unsigned> heroIdsInFormation() {
        const auto& queue = PlayerData::instance().formation().queue();
        return {queue.begin(), queue.end()};
    }
    static unsigned heroIdOf(unsigned classId) { return heroOfClass(classId)->key(); }
};

TEST_F(Formation, AddsHeroToFirstEmptySlot) {
    changePlayer([this](sandbox::Player& player) { addHero(player, kEmberBlade, 5); });
    enter();
    saveScreenshot("hero");
    EXPECT_TRUE(sees("霜语法师"));
    tap(positionOfSlot(2));
    play(0.5);
    saveScreenshot("empty-place");
    tap("选择英雄");
    ASSERT_TRUE(waitFor("赤焰剑士"));
    play(0.5);
    tap("赤焰剑士");
    tap("确定");
    ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
    play(1);
    saveScreenshot("joined");
    EXPECT_TRUE(sees("赤焰剑士"));
    EXPECT_EQ(heroIdsInFormation(),
              (std::vector<unsigned>{heroIdOf(kFrostwhisper), heroIdOf(kYoungGuard), heroIdOf(kEmberBlade)}));

    tap(positionOfSlot(3));
    play(0.6);
    saveScreenshot("all-places");
    EXPECT_TRUE(sees("见习卫士"));
    EXPECT_TRUE(sees("开启等级"));
    tap("见习卫士");
    play(0.5);
    EXPECT_TRUE(sees("没有空闲的英雄"));
    tap("取消");
}

TEST_F(Formation, EquipsAndUnequipsArmour) {
    changePlayer([this](sandbox::Player& player) { sandbox::giveEquipment(player, *tables, 2007); });
    enter();
    tap(kArmourSlot);
    ASSERT_TRUE(waitFor("晨曦战甲"));
    play(0.5);
    tap("晨曦战甲");
    tap("确定");
    ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
    play(1);
    saveScreenshot("armour");
    EXPECT_TRUE(sees("晨曦战甲"));
    const unsigned health = heroOfClass(kFrostwhisper)->message().status().health();

    tap(kArmourSlot);
    play(0.6);
    saveScreenshot("armour-detail");
    tap("卸下");
    play(1);
    EXPECT_FALSE(sees("晨曦战甲"));
    EXPECT_EQ(heroOfClass(kFrostwhisper)->message().status().health(), health - 300);
    tap(kWeaponSlot);
    play(0.5);
    EXPECT_TRUE(sees("没有可用的装备"));
}

TEST_F(Formation, RefusesWeaponForOtherHeroClass) {
    changePlayer([this](sandbox::Player& player) {
        for (const unsigned classId : {kBronzeSword, kOakStaff}) sandbox::giveEquipment(player, *tables, classId);
    });
    enter();
    tap(kWeaponSlot);
    ASSERT_TRUE(waitFor("青铜剑"));
    play(0.5);
    tap("青铜剑");
    tap("确定");
    saveScreenshot("weapon-for-other-class");
    EXPECT_TRUE(sees("这位英雄不能使用它。"));
    EXPECT_EQ(support::server().countRequests("UserData/HeroEquip"), 0u);
    play(2);
    tap("橡木法杖");
    tap("确定");
    ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
    EXPECT_NE(heroOfClass(kFrostwhisper)->message().equipped_weapon_id(), 0u);
}

TEST_F(Formation, RetryAfterLostResponseShowsChange) {
    changePlayer([this](sandbox::Player& player) {
        addHero(player, kEmberBlade, 5);
        sandbox::giveEquipment(player, *tables, 2009);
        sandbox::giveSkill(player, *tables, 4006);
    });
    enter();
    const struct {
        const char* requestName;
        engine::Point slotPosition;
        const char* listItem;
    } changes[] = {
        {"HeroEquip", kArmourSlot, "皮甲"}, {"SkillEquip", kSecondSkillSlot, "重击"}, {"HeroSwitch", {}, "赤焰剑士"}};
    for (const auto& [requestName, slotPosition, listItem] : changes) {
        SCOPED_TRACE(requestName);
        support::server().loseNextResponse("UserData/" + std::string(requestName));
        if (requestName == std::string("HeroSwitch"))
            tap("更换");
        else
            tap(slotPosition);
        ASSERT_TRUE(waitFor(listItem));
        play(0.5);
        tap(listItem);
        tap("确定");
        ASSERT_TRUE(waitFor("重试"));
        tap("重试");
        ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
        play(0.5);
        EXPECT_TRUE(sees(listItem));
    }
}

TEST_F(Formation, UnknownHeroClearsPreviousHeroDetails) {
    changePlayer([](sandbox::Player& player) {
        sandbox::findHero(player, player.formation().queue(1))->set_hero_class_id(999);
    });
    enter();
    EXPECT_TRUE(sees("霜语法师"));
    tap(positionOfSlot(1));
    play(0.5);
    EXPECT_FALSE(sees("霜语法师"));
    EXPECT_TRUE(sees("防具"));
}

TEST_F(Formation, QuickTapsShowOnlyLastSelection) {
    enter();
    tapInstantly(positionOfSlot(3));
    play(0.05);
    tapInstantly(positionOfSlot(2));
    play(0.05);
    EXPECT_FALSE(sees("开启等级"));
    play(0.5);
    EXPECT_TRUE(sees("这个位置还没有英雄"));
}

TEST_F(Formation, ListScrollsToAllSlots) {
    changePlayer([this](sandbox::Player& player) {
        for (const unsigned classId : {kNightblade, kStonebreaker, kWindrunner}) {
            const unsigned id = addHero(player, classId, 5);
            player.mutable_formation()->set_queue(player.formation().queue_size() - 1, id);
            player.mutable_formation()->add_queue(0);
        }
        addHero(player, kEmberBlade, 5);
    });
    enter();
    constexpr engine::Point kLowerArrow{41, 14}, kUpperArrow{41, 252};
    tap(kLowerArrow);
    play(0.5);
    EXPECT_TRUE(sees("全部"));
    tap(kUpperArrow);
    play(0.5);
    EXPECT_FALSE(sees("全部"));
    tap(positionOfSlot(0));
    EXPECT_TRUE(sees("霜语法师"));

    enter(TutorialTask::kPlaceHeroes);  // must scroll to the only free slot, which is now the last one
    play(1);
    saveScreenshot("lesson-far-down");
    tap(positionOfSlot(2));
    EXPECT_TRUE(waitFor("赤焰剑士"));
}

TEST_F(Formation, SavesNewHeroOrder) {
    enter();
    const auto oldHeroIds = heroIdsInFormation();
    tap("顺序");
    play(0.6);
    tap("霜语法师");
    saveScreenshot("order");
    tap("交换");
    tap(kBackButton);
    play(0.4);
    saveScreenshot("order-question");
    tap("保存");
    ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
    play(0.6);
    EXPECT_EQ(heroIdsInFormation(), (std::vector<unsigned>{oldHeroIds[1], oldHeroIds[0], 0}));
    using Input = PlayerFormationSetInput;
    EXPECT_EQ(support::server().lastRequest<Input>("UserData/PlayerFormationSet").current_formation().queue_size(), 2);
    EXPECT_TRUE(sees("见习卫士")) << "the screen must show the hero who is now in the selected slot";
}

TEST_F(Formation, PreviewOfOtherTeamIsReadOnly) {
    sandbox::Player otherPlayer;
    const unsigned firstHeroId = addHero(otherPlayer, kSilverMarshal, 12, 3),
                   secondHeroId = addHero(otherPlayer, kNightblade, 9);
    sandbox::giveEquipment(otherPlayer, *tables, 2006);
    otherPlayer.mutable_storage()->mutable_storage_hero()->mutable_heroes(1)->set_equipped_weapon_id(1);
    for (const unsigned id : {firstHeroId, 0u, secondHeroId, 77u}) otherPlayer.mutable_formation()->add_queue(id);
    const auto ownHeroIds = heroIdsInFormation();
    const engine::Ref<scene::formation_preview::Scene> preview =
        createNode<scene::formation_preview::Scene>(otherPlayer);
    engine::Director::instance().push(preview.get());
    play(1);
    saveScreenshot("other-hero");
    EXPECT_TRUE(sees("银铠统领"));
    tap(positionOfSlot(2));  // ignored: this slot is empty
    play(0.4);
    EXPECT_TRUE(sees("银铠统领"));
    tap(positionOfSlot(3));
    play(0.5);
    saveScreenshot("other-armed");
    EXPECT_TRUE(sees("夜刃"));
    EXPECT_TRUE(sees("晨曦长剑"));
    tap(positionOfSlot(0));
    play(0.6);
    saveScreenshot("other-places");
    tap("银铠统领");
    play(0.6);
    EXPECT_FALSE(sees("夜刃"));
    EXPECT_EQ(heroIdsInFormation(), ownHeroIds);
    tap(kBackButton);
    play(0.5);
    EXPECT_EQ(scene<scene::formation_preview::Scene>(), nullptr);
}

TEST_F(Formation, TutorialLeadsThroughSelectionBackToTown) {
    changePlayer([this](sandbox::Player& player) {
        addHero(player, kEmberBlade, 5);
        sandbox::giveEquipment(player, *tables, 2002);
    });
    const struct {
        TutorialTask tutorialTask;
        engine::Point slotPosition;
        const char* listItem;
    } cases[] = {{TutorialTask::kEquip, kWeaponSlot, "橡木法杖"},
                 {TutorialTask::kPlaceHeroes, positionOfSlot(2), "赤焰剑士"}};
    for (const auto& [tutorialTask, slotPosition, listItem] : cases) {
        SCOPED_TRACE(listItem);
        enter(tutorialTask);
        play(1);
        saveScreenshot(std::string("lesson-") + listItem);
        tap("顺序");  // ignored: during this step, only the highlighted control can be tapped
        EXPECT_EQ(scene<scene::deploy::Scene>(), nullptr);
        tap(slotPosition);
        ASSERT_TRUE(waitFor(listItem));
        play(1);
        saveScreenshot(std::string("lesson-choice-") + listItem);
        tap(listItem);
        play(0.6);
        tap(kConfirmButton);
        ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
        play(1);
        saveScreenshot(std::string("lesson-back-") + listItem);
        tap(kBackButton);
        EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
    }
}

TEST_F(Formation, CancelledRequestEndsTutorial) {
    changePlayer([this](sandbox::Player& player) { sandbox::giveEquipment(player, *tables, 2002); });
    enter(TutorialTask::kEquip);
    play(1);
    tap(kWeaponSlot);
    ASSERT_TRUE(waitFor("橡木法杖"));
    play(1);
    tap("橡木法杖");
    play(0.6);
    support::server().setNextError("UserData/HeroEquip", 9, "服务器正忙");
    tap(kConfirmButton);
    ASSERT_TRUE(waitFor("服务器正忙"));
    tap("取消");
    play(0.5);
    tap(kBackButton);
    play(1);
    EXPECT_FALSE(sees("看，英雄更强了！现在回到城镇。"));
    tap("顺序");
    EXPECT_NE(scene<scene::deploy::Scene>(), nullptr);
}

TEST_F(Formation, TutorialDoesNotBlockPlayerWithoutFirstHero) {
    changePlayer([](sandbox::Player& player) { player.mutable_formation()->set_queue(0, 0); });
    for (const TutorialTask tutorialTask : {TutorialTask::kEquip, TutorialTask::kLearn}) {
        enter(tutorialTask);
        play(1);
        tap("选择英雄");
        EXPECT_TRUE(waitFor("霜语法师")) << "the player must be able to fill the empty slot";
    }
}

}  // namespace
