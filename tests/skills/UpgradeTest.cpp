// Tests for the scene that lists skills, and for the scene in which the player upgrades a skill by consuming others.
#include "Routes.h"
#include "scene/skill/ManageScene.h"
#include "scene/synthetize/SynthetizeScene.h"
#include "scene/town/TownScene.h"
#include "skills/Skills.h"

using namespace qorv;
using scene::skill::ManageScene;
using user_data::PlayerData;
using UpgradeScene = scene::synthetize::Scene;

namespace {

constexpr engine::Point kBackButton{22, 284}, kOutsidePopup{240, 20}, kConfirmButton{436, 284},
    kFirstMaterialSlot{228, 198}, kUpgradeButton{406, 60}, kFirstUpgradeButton{392, 138},
    kFirstAssembleButton{377, 198}, kSkillsTab{65, 249};
constexpr const char* kUpgradePath = "UserData/SkillUpgrade";

class SkillUpgrade : public WithSkills {
protected:
    SkillUpgrade() { setItems(sandbox::kCoin, 100000); }
    void enter() {
        openFromEmptyScene(routes::toSkills);
        waitForScene<ManageScene>();
    }
    void enter(unsigned index) {
        openFromEmptyScene([&] { routes::toSkillUpgrade(scene::Ident::kSkillManage, skill(index)); });
        waitForScene<UpgradeScene>();
    }
    void selectMaterials(std::initializer_list<const char*> names) {
        tap(kFirstMaterialSlot);
        play(1);
        for (const char* const name : names) tap(name);
        saveScreenshot("choice");
        tap(kConfirmButton);
        play(1);
    }
    /// Sets the random number that the server uses for the next upgrades. An upgrade succeeds if this number is below
    /// the upgrade's success rate.
    static void setUpgradeRoll(float value) {
        support::server().updateWorld(
            [value](sandbox::World& world) { world.rollPercent = [value] { return value; }; });
    }
    static std::size_t skillCount() { return PlayerData::instance().acquiredSkills().size(); }
};

TEST_F(SkillUpgrade, AssembledFragmentsBecomeUpgradableSkill) {
    changePlayer([](sandbox::Player& player) {
        auto& fragments = *player.mutable_storage()->mutable_storage_skill_fragment();
        fragments.clear_skill_fragments();
        for (const auto& [classId, quantity] : {std::pair{kHoldTheLine, 9u}, {kThunderfall, 12u}}) {
            auto& fragment = *fragments.add_skill_fragments();
            fragment.set_skill_class_id(classId);
            fragment.set_quantity(quantity);
        }
    });
    enter();
    saveScreenshot("skills");
    tap("碎片");
    play(1);
    saveScreenshot("fragments");
    EXPECT_EQ(visibleTextsFromTop({"落雷", "坚守"}), (std::vector<std::string>{"落雷", "坚守"}))
        << "fragments that can be assembled come first";
    const auto icons =
        findNodes<control::VocationIcon>(findNodes<scene::skill::FragmentListView>(scene<ManageScene>()).at(0));
    EXPECT_EQ(std::count_if(icons.begin(), icons.end(), [](auto* icon) { return icon->isVisible(); }), 1)
        << "skills for all hero classes have no class icon";
    tap(kFirstAssembleButton);
    ASSERT_TRUE(playUntil([] { return skillCount() == 6; }));
    play(1);
    saveScreenshot("assembled");
    tap(kOutsidePopup);
    play(1);
    tap(kSkillsTab);
    play(1);
    EXPECT_EQ(skillCount(), 6u);
    tap("升级");
    waitForScene<UpgradeScene>();
    tap(kBackButton);
    waitForScene<ManageScene>();
}

TEST_F(SkillUpgrade, ConsumesMaterialsEvenOnFailure) {
    enter(0);
    saveScreenshot("nothing-chosen");
    tap(kUpgradeButton);
    EXPECT_TRUE(sees("先选择要消耗的技能")) << "an upgrade needs at least one material";
    play(2);
    selectMaterials({"重击", "晨光"});
    saveScreenshot("two-chosen");
    const auto price = skill(0)->coinRequirementForUpgrade();
    const int oldDefense = skill(0)->modifierValueForStatusType(pb::entity::common::DEFENSE);
    setUpgradeRoll(99);
    tap(kUpgradeButton);
    ASSERT_TRUE(waitFor("升级失败"));
    play(0.5);
    saveScreenshot("failed");
    EXPECT_EQ(skill(0)->message().level(), 3u);
    EXPECT_EQ(skillCount(), 3u);
    EXPECT_EQ(PlayerData::instance().itemQuantityForClassId(sandbox::kCoin), 100000 - price);
    tap(kOutsidePopup);
    play(0.6);

    setUpgradeRoll(0);
    selectMaterials({"落雷"});
    tap(kUpgradeButton);
    ASSERT_TRUE(waitFor("升级成功"));
    play(0.5);
    saveScreenshot("raised");
    EXPECT_EQ(skill(0)->message().level(), 4u);
    EXPECT_GT(skill(0)->modifierValueForStatusType(pb::entity::common::DEFENSE), oldDefense);
}

TEST_F(SkillUpgrade, FirstUpgradeAlwaysSucceeds) {
    changePlayer([this](sandbox::Player& player) {
        for (auto& skill : *player.mutable_storage()->mutable_storage_skill()->mutable_acquired_skills())
            sandbox::setSkillLevel(skill, *tables, 1);
    });
    enter(0);
    selectMaterials({"重击"});
    setUpgradeRoll(99);
    tap(kUpgradeButton);
    EXPECT_TRUE(waitFor("升级成功"));
}

TEST_F(SkillUpgrade, SelectedMaterialsCanBeDeselected) {
    enter(0);
    selectMaterials({"晨光", "落雷"});
    selectMaterials({"落雷"});
    saveScreenshot("one-left");
    EXPECT_TRUE(sees("晨光"));
    EXPECT_FALSE(sees("落雷"));
    selectMaterials({"晨光"});
    EXPECT_FALSE(sees("晨光"));
    EXPECT_FALSE(sees("%"));
}

TEST_F(SkillUpgrade, ReopenedListShowsSelectedMaterial) {
    changePlayer([this](sandbox::Player& player) {
        for (int i = 0; i < 10; ++i) sandbox::giveSkill(player, *tables, kHeavyBlow);
    });
    enter(0);
    tap(kFirstMaterialSlot);
    play(1);
    drag({200, 60}, {200, 250});
    drag({200, 60}, {200, 250});
    drag({200, 60}, {200, 250});
    tap("落雷");
    saveScreenshot("far-down");
    tap(kConfirmButton);
    play(1);
    ASSERT_TRUE(sees("落雷"));
    tap(kFirstMaterialSlot);
    play(1);
    saveScreenshot("again");
    EXPECT_TRUE(sees("落雷"));
}

TEST_F(SkillUpgrade, RetryAfterLostResponseUpgradesOnce) {
    enter(0);
    setUpgradeRoll(0);
    selectMaterials({"重击"});
    support::server().loseNextResponse(kUpgradePath);
    tap(kUpgradeButton);
    ASSERT_TRUE(waitFor("重试"));
    play(0.5);
    tap("重试");
    ASSERT_TRUE(waitFor("升级成功"));
    EXPECT_EQ(skill(0)->message().level(), 4u);
    EXPECT_EQ(skillCount(), 4u);
}

TEST_F(SkillUpgrade, EquippedSkillsCannotBeConsumed) {
    enter(0);
    selectMaterials({"重击"});
    support::server().updateTestPlayer([this](sandbox::PlayerState& state) {
        auto& heroes = *state.mutable_player()->mutable_storage()->mutable_storage_hero()->mutable_heroes();
        heroes[0].set_second_skill_id(skillIds[2]);
        heroes[1].set_second_skill_id(skillIds[3]);
    });
    tap(kUpgradeButton);
    EXPECT_TRUE(waitFor("不能升级"));
    EXPECT_EQ(skillCount(), 5u);
}

TEST_F(SkillUpgrade, MaximumLevelClosesUpgradeScene) {
    changePlayer([this](sandbox::Player& player) {
        sandbox::setSkillLevel(*player.mutable_storage()->mutable_storage_skill()->mutable_acquired_skills(0), *tables,
                               9);
    });
    enter(0);
    setUpgradeRoll(0);
    selectMaterials({"重击"});
    tap(kUpgradeButton);
    ASSERT_TRUE(waitFor("升级成功"));
    play(0.5);
    tap(kOutsidePopup);
    play(0.6);
    tap("确定");
    waitForScene<ManageScene>();
    EXPECT_FALSE(skill(0)->canUpgrade());
}

TEST_F(SkillUpgrade, TutorialContinuesDuringMaterialSelection) {
    openFromEmptyScene(routes::toSkillsTutorial);
    waitForScene<ManageScene>();
    play(1);
    saveScreenshot("lesson");
    EXPECT_TRUE(sees("点击这个技能旁"));
    tap(kBackButton);
    EXPECT_TRUE(scene<ManageScene>()) << "the tutorial must block all buttons except the upgrade button";
    tap(kFirstUpgradeButton);
    waitForScene<UpgradeScene>();
    play(1);
    saveScreenshot("lesson-materials");
    EXPECT_TRUE(sees("放入不需要的技能"));
    tap(kBackButton);
    EXPECT_TRUE(scene<UpgradeScene>());
    selectMaterials({"重击"});
    play(1);
    saveScreenshot("lesson-goes-on");
    EXPECT_TRUE(sees("放入不需要的技能"));
    tap(kUpgradeButton);
    ASSERT_TRUE(waitFor("点击任意处继续"));
    play(0.5);
    tap(kOutsidePopup);
    play(0.6);
    tap(kBackButton);
    waitForScene<ManageScene>();
}

TEST_F(SkillUpgrade, TutorialSkipsSkillsAtMaximumLevel) {
    changePlayer([this](sandbox::Player& player) {
        for (int i = 0; i < 6; ++i)
            sandbox::setSkillLevel(sandbox::giveSkill(player, *tables, kThunderfall), *tables, 10);
    });
    openFromEmptyScene(routes::toSkillsTutorial);
    waitForScene<ManageScene>();
    play(1);
    saveScreenshot("lesson-below");
    EXPECT_TRUE(sees("点击这个技能旁的“升级”。"));
}

TEST_F(SkillUpgrade, LevelUpProvidesSpareSkillForTutorial) {
    changePlayer([&](sandbox::Player& player) {
        auto& heroes = *player.mutable_storage()->mutable_storage_hero()->mutable_heroes();
        auto& skills = *player.mutable_storage()->mutable_storage_skill()->mutable_acquired_skills();
        skills.DeleteSubrange(2, skills.size() - 2);
        for (int index = 0; index < 2; ++index) heroes[index].set_second_skill_id(skills[index].skill_id());
        player.mutable_status()->set_level(11);
        player.mutable_status()->set_experience_to_levelup(1);
        pb::entity::game::event_data::EventList events;
        sandbox::giveExperience(player, *tables, 1, events);
    });
    unsigned unequippedSkills = 0;
    for (const auto& skill : PlayerData::instance().acquiredSkills())
        if (!skill->heroEquipped()) ++unequippedSkills;
    EXPECT_EQ(unequippedSkills, 1u);
}

}  // namespace
