// Tests for the scene that lists skills, and for the scene in which the player upgrades a skill by consuming others.
#include "Routes.h"
#include "scene/skill/ManageScene.h"
#include "scene/synthetize/SynthetizeScene.h"
#include "scene/town/TownScene.h"
#include "skills/Skills.h"

using namespace qorv;
using scene::skill::ManageScene;
using user_data::PlayerData;
using Upgrading = scene::synthetize::Scene;

namespace {

constexpr engine::Point kBack{22, 284}, kConfirm{436, 284}, kFirstPlace{228, 198}, kUpgrade{406, 60},
    kFirstUpgrade{392, 138}, kFirstStack{377, 198}, kSkillsTab{65, 249};
constexpr const char* kCall = "UserData/SkillUpgrade";

class SkillUpgrade : public WithSkills {
protected:
    SkillUpgrade() { setItems(sandbox::kCoin, 100000); }
    void enter() {
        leaveTo(routes::toSkills);
        arrive<ManageScene>();
    }
    void enter(unsigned index) {
        leaveTo([&] { routes::toSkillUpgrade(scene::Ident::kSkillManage, skill(index)); });
        arrive<Upgrading>();
    }
    void choose(std::initializer_list<const char*> names) {
        tap(kFirstPlace);
        play(1);
        for (const char* const name : names) tap(name);
        picture("choice");
        tap(kConfirm);
        play(1);
    }
    /// Sets the random number that the server uses for the next upgrades. An upgrade succeeds if this number is below
    /// the upgrade's success rate.
    static void roll(float value) {
        support::server().changeWorld(
            [value](sandbox::World& world) { world.rollPercent = [value] { return value; }; });
    }
    static std::size_t count() { return PlayerData::instance().acquiredSkills().size(); }
};

TEST_F(SkillUpgrade, AssembledFragmentsBecomeUpgradableSkill) {
    change([](sandbox::Player& player) {
        auto& stacks = *player.mutable_storage()->mutable_storage_skill_fragment();
        stacks.clear_skill_fragments();
        for (const auto& [classId, quantity] : {std::pair{kHoldTheLine, 9u}, {kThunderfall, 12u}}) {
            auto& stack = *stacks.add_skill_fragments();
            stack.set_skill_class_id(classId);
            stack.set_quantity(quantity);
        }
    });
    enter();
    picture("skills");
    tap("碎片");
    play(1);
    picture("fragments");
    EXPECT_EQ(order({"落雷", "坚守"}), (std::vector<std::string>{"落雷", "坚守"}))
        << "fragments that can be assembled come first";
    const auto marks = all<control::VocationIcon>(all<scene::skill::FragmentListView>(scene<ManageScene>()).at(0));
    EXPECT_EQ(std::count_if(marks.begin(), marks.end(), [](auto* mark) { return mark->isVisible(); }), 1)
        << "skills for all hero classes have no class icon";
    tap(kFirstStack);
    ASSERT_TRUE(playUntil([] { return count() == 6; }));
    play(1);
    picture("assembled");
    tap(engine::Point{240, 20});
    play(1);
    tap(kSkillsTab);
    play(1);
    EXPECT_EQ(count(), 6u);
    tap("升级");
    arrive<Upgrading>();
    tap(kBack);
    arrive<ManageScene>();
}

TEST_F(SkillUpgrade, ConsumesMaterialsEvenOnFailure) {
    enter(0);
    picture("nothing-chosen");
    tap(kUpgrade);
    EXPECT_TRUE(sees("先选择要消耗的技能")) << "an upgrade needs at least one material";
    play(2);
    choose({"重击", "晨光"});
    picture("two-chosen");
    const auto price = skill(0)->coinRequirementForUpgrade();
    const int before = skill(0)->modifierValueForStatusType(pb::entity::common::DEFENSE);
    roll(99);
    tap(kUpgrade);
    ASSERT_TRUE(waitFor("升级失败"));
    play(0.5);
    picture("failed");
    EXPECT_EQ(skill(0)->message().level(), 3u);
    EXPECT_EQ(count(), 3u);
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(sandbox::kCoin), 100000 - price);
    tap(engine::Point{240, 20});
    play(0.6);

    roll(0);
    choose({"落雷"});
    tap(kUpgrade);
    ASSERT_TRUE(waitFor("升级成功"));
    play(0.5);
    picture("raised");
    EXPECT_EQ(skill(0)->message().level(), 4u);
    EXPECT_GT(skill(0)->modifierValueForStatusType(pb::entity::common::DEFENSE), before);
}

TEST_F(SkillUpgrade, FirstUpgradeAlwaysSucceeds) {
    change([this](sandbox::Player& player) {
        for (auto& one : *player.mutable_storage()->mutable_storage_skill()->mutable_acquired_skills())
            sandbox::setSkillLevel(one, *tables, 1);
    });
    enter(0);
    choose({"重击"});
    roll(99);
    tap(kUpgrade);
    EXPECT_TRUE(waitFor("升级成功"));
}

TEST_F(SkillUpgrade, SelectedMaterialsCanBeDeselected) {
    enter(0);
    choose({"晨光", "落雷"});
    choose({"落雷"});
    picture("one-left");
    EXPECT_TRUE(sees("晨光"));
    EXPECT_FALSE(sees("落雷"));
    choose({"晨光"});
    EXPECT_FALSE(sees("晨光"));
    EXPECT_FALSE(sees("%"));
}

TEST_F(SkillUpgrade, ReopenedListShowsSelectedMaterial) {
    change([this](sandbox::Player& player) {
        for (int more = 0; more < 10; ++more) sandbox::giveSkill(player, *tables, kHeavyBlow);
    });
    enter(0);
    tap(kFirstPlace);
    play(1);
    drag({200, 60}, {200, 250});
    drag({200, 60}, {200, 250});
    drag({200, 60}, {200, 250});
    tap("落雷");
    picture("far-down");
    tap(kConfirm);
    play(1);
    ASSERT_TRUE(sees("落雷"));
    tap(kFirstPlace);
    play(1);
    picture("again");
    EXPECT_TRUE(sees("落雷"));
}

TEST_F(SkillUpgrade, RetryAfterLostResponseUpgradesOnce) {
    enter(0);
    roll(0);
    choose({"重击"});
    support::server().loseNextResponse(kCall);
    tap(kUpgrade);
    ASSERT_TRUE(waitFor("重试"));
    play(0.5);
    tap("重试");
    ASSERT_TRUE(waitFor("升级成功"));
    EXPECT_EQ(skill(0)->message().level(), 4u);
    EXPECT_EQ(count(), 4u);
}

TEST_F(SkillUpgrade, OffersOnlyRemainingMaterialsAfterLostResponse) {
    setItems(sandbox::kCoin, skill(0)->coinRequirementForUpgrade());
    enter(0);
    roll(0);
    choose({"晨光"});
    support::server().loseNextResponse(kCall);
    tap(kUpgrade);
    cancelAndSync();
    tap(kFirstPlace);
    play(1);
    EXPECT_FALSE(sees("晨光")) << "the server has consumed this skill";
    tap(kBack);
    play(1);
    tap(kUpgrade);
    ASSERT_TRUE(waitFor("升级成功")) << "the same upgrade can be repeated, although its price is already paid";
    EXPECT_EQ(skill(0)->message().level(), 4u);
    EXPECT_EQ(count(), 4u);
}

TEST_F(SkillUpgrade, EquippedSkillsCannotBeConsumed) {
    enter(0);
    choose({"重击"});
    support::server().changePlayer([this](sandbox::PlayerState& state) {
        auto& heroes = *state.mutable_player()->mutable_storage()->mutable_storage_hero()->mutable_heroes();
        heroes[0].set_second_skill_id(ids[2]);
        heroes[1].set_second_skill_id(ids[3]);
    });
    tap(kUpgrade);
    EXPECT_TRUE(waitFor("不能升级"));
    EXPECT_EQ(count(), 5u);
}

TEST_F(SkillUpgrade, MaximumLevelClosesUpgradeScene) {
    change([this](sandbox::Player& player) {
        sandbox::setSkillLevel(*player.mutable_storage()->mutable_storage_skill()->mutable_acquired_skills(0), *tables,
                               9);
    });
    enter(0);
    roll(0);
    choose({"重击"});
    tap(kUpgrade);
    ASSERT_TRUE(waitFor("升级成功"));
    play(0.5);
    tap(engine::Point{240, 20});
    play(0.6);
    tap("确定");
    arrive<ManageScene>();
    EXPECT_FALSE(skill(0)->canUpgrade());
}

TEST_F(SkillUpgrade, TutorialContinuesDuringMaterialSelection) {
    leaveTo(routes::toSkillsGuided);
    arrive<ManageScene>();
    play(1);
    picture("lesson");
    EXPECT_TRUE(sees("点击这个技能旁"));
    tap(kBack);
    EXPECT_TRUE(scene<ManageScene>()) << "the tutorial must block all buttons except the upgrade button";
    tap(kFirstUpgrade);
    arrive<Upgrading>();
    play(1);
    picture("lesson-materials");
    EXPECT_TRUE(sees("放入不需要的技能"));
    tap(kBack);
    EXPECT_TRUE(scene<Upgrading>());
    choose({"重击"});
    play(1);
    picture("lesson-goes-on");
    EXPECT_TRUE(sees("放入不需要的技能"));
    tap(kUpgrade);
    ASSERT_TRUE(waitFor("点击任意处继续"));
    play(0.5);
    tap(engine::Point{240, 20});
    play(0.6);
    tap(kBack);
    arrive<ManageScene>();
}

TEST_F(SkillUpgrade, TutorialSkipsSkillsAtMaximumLevel) {
    change([this](sandbox::Player& player) {
        for (int one = 0; one < 6; ++one)
            sandbox::setSkillLevel(sandbox::giveSkill(player, *tables, kThunderfall), *tables, 10);
    });
    leaveTo(routes::toSkillsGuided);
    arrive<ManageScene>();
    play(1);
    picture("lesson-below");
    EXPECT_TRUE(sees("点击这个技能旁的“升级”。"));
}

TEST_F(SkillUpgrade, LevelUpProvidesSpareSkillForTutorial) {
    unsigned spare = 0;
    change([&](sandbox::Player& player) {
        auto& heroes = *player.mutable_storage()->mutable_storage_hero()->mutable_heroes();
        auto& skills = *player.mutable_storage()->mutable_storage_skill()->mutable_acquired_skills();
        skills.DeleteSubrange(2, skills.size() - 2);
        for (int index = 0; index < 2; ++index) heroes[index].set_second_skill_id(skills[index].skill_id());
        player.mutable_status()->set_level(11);
        player.mutable_status()->set_experience_to_levelup(1);
        pb::entity::game::event_data::EventList events;
        sandbox::giveExperience(player, *tables, 1, events);
    });
    for (const auto& skill : PlayerData::instance().acquiredSkills()) spare += skill->heroEquipped() ? 0 : 1;
    EXPECT_EQ(spare, 1u);
}

}  // namespace
