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

constexpr engine::Point kBack{22, 284}, kWeapon{116, 54}, kArmour{168, 54}, kSecondSkill{332, 54};
constexpr unsigned kBronzeSword = 2001, kOakStaff = 2002;

class Formation : public Heroes {
protected:
    /// Opens the formation scene. By default, the player has three slots: the heroes 霜语法师 and 见习卫士 are in the
    /// first two, and the third is empty.
    void enter(TutorialTask lesson = TutorialTask::kNone) {
        screen = nullptr;
        engine::Director::instance().replace(createNode<scene::formation::Scene>(lesson));
        play(1);
    }
    /// Returns the centre of a slot in the list on the left. The first slot is at the top.
    static engine::Point place(unsigned index) { return {41, 242 - 54.0f * float(index) - 27}; }
    static std::vector<unsigned> queue() {
        const auto& places = PlayerData::instance().formation().queue();
        return {places.begin(), places.end()};
    }
    static unsigned idOf(unsigned classId) { return heroOfClass(classId)->key(); }
};

TEST_F(Formation, AddsHeroToFirstEmptySlot) {
    change([this](sandbox::Player& player) { add(player, 1001, 5); });
    enter();
    picture("hero");
    EXPECT_TRUE(sees("霜语法师"));
    tap(place(2));
    play(0.5);
    picture("empty-place");
    tap("选择英雄");
    ASSERT_TRUE(waitFor("赤焰剑士"));
    play(0.5);
    tap("赤焰剑士");
    tap("确定");
    ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
    play(1);
    picture("joined");
    EXPECT_TRUE(sees("赤焰剑士"));
    EXPECT_EQ(queue(), (std::vector<unsigned>{idOf(1002), idOf(1006), idOf(1001)}));

    tap(place(3));
    play(0.6);
    picture("all-places");
    EXPECT_TRUE(sees("见习卫士"));
    EXPECT_TRUE(sees("开启等级"));
    tap("见习卫士");
    play(0.5);
    EXPECT_TRUE(sees("没有空闲的英雄"));
    tap("取消");
}

TEST_F(Formation, EquipsAndUnequipsArmour) {
    change([this](sandbox::Player& player) { sandbox::giveEquipment(player, *tables, 2007); });
    enter();
    tap(kArmour);
    ASSERT_TRUE(waitFor("晨曦战甲"));
    play(0.5);
    tap("晨曦战甲");
    tap("确定");
    ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
    play(1);
    picture("armour");
    EXPECT_TRUE(sees("晨曦战甲"));
    const unsigned health = heroOfClass(1002)->message().status().health();

    tap(kArmour);
    play(0.6);
    picture("armour-detail");
    tap("卸下");
    play(1);
    EXPECT_FALSE(sees("晨曦战甲"));
    EXPECT_EQ(heroOfClass(1002)->message().status().health(), health - 300);
    tap(kWeapon);
    play(0.5);
    EXPECT_TRUE(sees("没有可用的装备"));
}

TEST_F(Formation, RefusesWeaponForOtherHeroClass) {
    change([this](sandbox::Player& player) {
        for (const unsigned classId : {kBronzeSword, kOakStaff}) sandbox::giveEquipment(player, *tables, classId);
    });
    enter();
    tap(kWeapon);
    ASSERT_TRUE(waitFor("青铜剑"));
    play(0.5);
    tap("青铜剑");
    tap("确定");
    picture("weapon-for-other-class");
    EXPECT_TRUE(sees("这位英雄不能使用它。"));
    EXPECT_EQ(support::server().countRequests("UserData/HeroEquip"), 0u);
    play(2);
    tap("橡木法杖");
    tap("确定");
    ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
    EXPECT_NE(heroOfClass(1002)->message().equipped_weapon_id(), 0u);
}

TEST_F(Formation, RetryAfterLostResponseShowsChange) {
    change([this](sandbox::Player& player) {
        add(player, 1001, 5);
        sandbox::giveEquipment(player, *tables, 2009);
        sandbox::giveSkill(player, *tables, 4006);
    });
    enter();
    const struct {
        const char* call;
        engine::Point place;
        const char* choice;
    } changes[] = {
        {"HeroEquip", kArmour, "皮甲"}, {"SkillEquip", kSecondSkill, "重击"}, {"HeroSwitch", {}, "赤焰剑士"}};
    for (const auto& [call, place, choice] : changes) {
        SCOPED_TRACE(call);
        support::server().loseNextResponse("UserData/" + std::string(call));
        place == engine::Point() ? tap("更换") : tap(place);
        ASSERT_TRUE(waitFor(choice));
        play(0.5);
        tap(choice);
        tap("确定");
        ASSERT_TRUE(waitFor("重试"));
        tap("重试");
        ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
        play(0.5);
        EXPECT_TRUE(sees(choice));
    }
}

TEST_F(Formation, HeroCanBeConfirmedAgainAfterLostResponse) {
    change([this](sandbox::Player& player) {
        add(player, 1001, 5);
        player.mutable_formation()->add_queue(0);
    });
    enter();
    tap(place(3));  // the second of two empty slots; the hero joins the first one
    play(0.5);
    tap("选择英雄");
    ASSERT_TRUE(waitFor("赤焰剑士"));
    play(0.5);
    tap("赤焰剑士");
    support::server().loseNextResponse("UserData/HeroSwitch");
    tap("确定");
    cancelAndSync();
    tap("确定");
    ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
    EXPECT_EQ(queue(), (std::vector<unsigned>{idOf(1002), idOf(1006), idOf(1001), 0}));
}

TEST_F(Formation, UnknownHeroClearsPreviousHeroDetails) {
    change([](sandbox::Player& player) {
        sandbox::findHero(player, player.formation().queue(1))->set_hero_class_id(999);
    });
    enter();
    EXPECT_TRUE(sees("霜语法师"));
    tap(place(1));
    play(0.5);
    EXPECT_FALSE(sees("霜语法师"));
    EXPECT_TRUE(sees("防具"));
}

TEST_F(Formation, QuickTapsShowOnlyLastSelection) {
    enter();
    press(place(3));
    play(0.05);
    press(place(2));
    play(0.05);
    EXPECT_FALSE(sees("开启等级"));
    play(0.5);
    EXPECT_TRUE(sees("这个位置还没有英雄"));
}

TEST_F(Formation, ListScrollsToAllSlots) {
    change([this](sandbox::Player& player) {
        for (const unsigned classId : {1003, 1004, 1005}) {
            const unsigned id = add(player, classId, 5);
            player.mutable_formation()->set_queue(player.formation().queue_size() - 1, id);
            player.mutable_formation()->add_queue(0);
        }
        add(player, 1001, 5);
    });
    enter();
    tap(engine::Point{41, 14});
    play(0.5);
    EXPECT_TRUE(sees("全部"));
    tap(engine::Point{41, 252});
    play(0.5);
    EXPECT_FALSE(sees("全部"));
    tap(place(0));
    EXPECT_TRUE(sees("霜语法师"));

    enter(TutorialTask::kPlaceHeroes);  // the only free slot is now the last one
    play(1);
    picture("lesson-far-down");
    tap(place(2));
    EXPECT_TRUE(waitFor("赤焰剑士"));
}

TEST_F(Formation, SavesNewHeroOrder) {
    enter();
    const auto before = queue();
    tap("顺序");
    play(0.6);
    tap("霜语法师");
    picture("order");
    tap("交换");
    tap(kBack);
    play(0.4);
    picture("order-question");
    tap("保存");
    ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
    play(0.6);
    EXPECT_EQ(queue(), (std::vector<unsigned>{before[1], before[0], 0}));
    using Input = PlayerFormationSetInput;
    EXPECT_EQ(support::server().lastRequest<Input>("UserData/PlayerFormationSet").current_formation().queue_size(), 2);
    EXPECT_TRUE(sees("见习卫士")) << "the screen must show the hero who is now in the selected slot";
}

TEST_F(Formation, PreviewOfOtherTeamIsReadOnly) {
    sandbox::Player other;
    const unsigned first = add(other, 1008, 12, 3), second = add(other, 1003, 9);
    sandbox::giveEquipment(other, *tables, 2006);
    other.mutable_storage()->mutable_storage_hero()->mutable_heroes(1)->set_equipped_weapon_id(1);
    for (const unsigned id : {first, 0u, second, 77u}) other.mutable_formation()->add_queue(id);
    const auto own = queue();
    const engine::Ref<scene::formation_preview::Scene> preview = createNode<scene::formation_preview::Scene>(other);
    engine::Director::instance().push(preview.get());
    play(1);
    picture("other-hero");
    EXPECT_TRUE(sees("银铠统领"));
    tap(place(2));  // ignored: this slot is empty
    play(0.4);
    EXPECT_TRUE(sees("银铠统领"));
    tap(place(3));
    play(0.5);
    picture("other-armed");
    EXPECT_TRUE(sees("夜刃"));
    EXPECT_TRUE(sees("晨曦长剑"));
    tap(place(0));
    play(0.6);
    picture("other-places");
    tap("银铠统领");
    play(0.6);
    EXPECT_FALSE(sees("夜刃"));
    EXPECT_EQ(queue(), own);
    tap(kBack);
    play(0.5);
    EXPECT_EQ(scene<scene::formation_preview::Scene>(), nullptr);
}

TEST_F(Formation, TutorialLeadsThroughSelectionBackToTown) {
    change([this](sandbox::Player& player) {
        add(player, 1001, 5);
        sandbox::giveEquipment(player, *tables, 2002);
    });
    const struct {
        TutorialTask lesson;
        engine::Point first;
        const char* choice;
    } lessons[] = {{TutorialTask::kEquip, kWeapon, "橡木法杖"}, {TutorialTask::kPlaceHeroes, place(2), "赤焰剑士"}};
    for (const auto& [lesson, first, choice] : lessons) {
        SCOPED_TRACE(choice);
        enter(lesson);
        play(1);
        picture(std::string("lesson-") + choice);
        tap("顺序");  // ignored: during this step, only the highlighted control can be tapped
        EXPECT_EQ(scene<scene::deploy::Scene>(), nullptr);
        tap(first);
        ASSERT_TRUE(waitFor(choice));
        play(1);
        picture(std::string("lesson-choice-") + choice);
        tap(choice);
        play(0.6);
        tap(engine::Point{436, 284});
        ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
        play(1);
        picture(std::string("lesson-back-") + choice);
        tap(kBack);
        EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
    }
}

TEST_F(Formation, CancelledRequestEndsTutorial) {
    change([this](sandbox::Player& player) { sandbox::giveEquipment(player, *tables, 2002); });
    enter(TutorialTask::kEquip);
    play(1);
    tap(kWeapon);
    ASSERT_TRUE(waitFor("橡木法杖"));
    play(1);
    tap("橡木法杖");
    play(0.6);
    support::server().setNextError("UserData/HeroEquip", 9, "服务器正忙");
    tap(engine::Point{436, 284});
    ASSERT_TRUE(waitFor("服务器正忙"));
    tap("取消");
    play(0.5);
    tap(kBack);
    play(1);
    EXPECT_FALSE(sees("看，英雄更强了！现在回到城镇。"));
    tap("顺序");
    EXPECT_NE(scene<scene::deploy::Scene>(), nullptr);
}

TEST_F(Formation, TutorialDoesNotBlockPlayerWithoutFirstHero) {
    change([](sandbox::Player& player) { player.mutable_formation()->set_queue(0, 0); });
    for (const TutorialTask lesson : {TutorialTask::kEquip, TutorialTask::kLearn}) {
        enter(lesson);
        play(1);
        tap("选择英雄");
        EXPECT_TRUE(waitFor("霜语法师")) << "the player must be able to fill the empty slot";
    }
}

}  // namespace
