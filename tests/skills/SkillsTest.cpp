// Tests for skills: assigning them to heroes in the formation, the popup with their details, and selecting several
// skills.
#include "scene/battle/EffectAnimations.h"
#include "scene/formation/FormationScene.h"
#include "scene/skill/DetailPopup.h"
#include "scene/skill/SelectScene.h"
#include "scene/town/TownScene.h"
#include "skills/Skills.h"

using namespace qorv;
using scene::formation::TutorialTask;
using scene::skill::DetailPanel;
using user_data::PlayerData;

namespace {

constexpr engine::Point kBackButton{22, 284}, kSecondSkillSlot{324, 54}, kConfirmButton{436, 284};

class Skills : public WithSkills {
protected:
    void enter(TutorialTask tutorialTask = TutorialTask::kNone) {
        screen = nullptr;
        engine::Director::instance().replace(createNode<scene::formation::Scene>(tutorialTask));
        play(1);
    }
    /// Selects a skill in the list and returns to the formation.
    void selectSkill(const char* name) {
        ASSERT_TRUE(waitFor(name));
        play(0.5);
        saveScreenshot(std::string("picker-") + name);
        tap(name);
        tap(kConfirmButton);
        ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
        play(1);
    }
};

TEST_F(Skills, SkillCanBeEquippedReplacedAndRemoved) {
    changePlayer([this](sandbox::Player& player) {
        player.mutable_storage()->mutable_storage_hero()->mutable_heroes(1)->set_second_skill_id(skillIds[0]);
    });
    enter();
    tap(kSecondSkillSlot);
    selectSkill("坚守");  // takes the skill from another hero who has it equipped
    saveScreenshot("learnt");
    EXPECT_EQ(heroOfClass(kFrostwhisper)->message().second_skill_id(), skillIds[0]);
    EXPECT_EQ(heroOfClass(kYoungGuard)->message().second_skill_id(), 0u);

    tap(kSecondSkillSlot);
    play(2);
    saveScreenshot("detail");
    tap("更换");
    selectSkill("落雷");
    EXPECT_EQ(heroOfClass(kFrostwhisper)->message().second_skill_id(), skillIds[1]);
    tap(kSecondSkillSlot);
    play(0.6);
    EXPECT_TRUE(sees("升级")) << "skills at the highest level also have an upgrade button";
    tap("卸下");
    play(1);
    EXPECT_EQ(heroOfClass(kFrostwhisper)->message().second_skill_id(), 0u);
    EXPECT_FALSE(sees("落雷"));
}

TEST_F(Skills, OffersNoSkillThatHeroAlreadyHas) {
    const auto hero = heroOfClass(kYoungGuard);
    const auto availableSkills = hero->availableSkillsForSlot(kSecondSlot);
    EXPECT_EQ(std::count(availableSkills.begin(), availableSkills.end(), skill(2)), 0)
        << "this skill is already the hero's talent";
    EXPECT_EQ(availableSkills.size(), 3u);
}

TEST_F(Skills, PopupButtonsDependOnSkillSlot) {
    const engine::Ref<DetailPanel> panel = createNode<DetailPanel>();
    panel->view()->setModifiable(false);
    const struct {
        unsigned skillIndex;
        SkillSlot slot;
        bool canChange, canUpgrade;
    } cases[] = {
        {0, SkillSlot(), false, true}, {1, SkillSlot(), false, false}, {1, kTalentSlot, false, true},
        {1, kSecondSlot, true, true},  {0, kThirdSlot, true, true},    {0, kSuitSlot, false, false},
    };
    for (const auto& [skillIndex, slot, canChange, canUpgrade] : cases) {
        SCOPED_TRACE(std::to_string(skillIndex) + " in " + std::to_string(slot));
        panel->view()->setSkill(skill(skillIndex), slot);
        openPopup(panel);
        EXPECT_EQ(sees("更换"), canChange);
        EXPECT_EQ(sees("卸下"), canChange);
        EXPECT_EQ(sees("升级"), canUpgrade);
        EXPECT_EQ(sees("适合"), skillIndex == 1) << "the other skill suits all hero classes";
        panel->removeFromParent();
    }
}

TEST_F(Skills, PopupRepeatsSkillEffectWhileOpen) {
    const engine::Ref<DetailPanel> panel = createNode<DetailPanel>();
    panel->view()->setSkill(skill(1));
    const auto isPlaying = [&] { return !findNodes<scene::battle::AnimationNode>(panel.get()).empty(); };
    for (int visit = 0; visit < 2; ++visit) {
        openPopup(panel);
        EXPECT_FALSE(isPlaying());
        for (int repetition = 0; repetition < 3; ++repetition) {
            ASSERT_TRUE(playUntil(isPlaying));
            play(0.2);
            if (repetition == 0) saveScreenshot("effect");
            ASSERT_TRUE(playUntil([&] { return !isPlaying(); }));
        }
        ASSERT_TRUE(playUntil(isPlaying));
        panel->removeFromParent();
        play(2);
        EXPECT_FALSE(isPlaying());
    }
}

TEST_F(Skills, AssemblesSkillOnlyWithEnoughFragments) {
    const engine::Ref<DetailPanel> panel = createNode<DetailPanel>();
    const auto setFragments = [](unsigned count) {
        changePlayer([&](sandbox::Player& player) {
            auto& fragments = *player.mutable_storage()->mutable_storage_skill_fragment();
            fragments.clear_skill_fragments();
            fragments.add_skill_fragments()->set_skill_class_id(kHoldTheLine);
            fragments.mutable_skill_fragments(0)->set_quantity(count);
        });
    };
    setFragments(9);
    panel->view()->setFragment(PlayerData::instance().skillFragmentForClassId(kHoldTheLine));
    openPopup(panel);
    saveScreenshot("fragments");
    EXPECT_TRUE(sees("碎片：9/10"));
    tap("合成");
    EXPECT_TRUE(sees("技能碎片不足"));
    play(2);
    setFragments(10);
    tap("合成");
    play(0.4);
    EXPECT_EQ(closeReason, scene::skill::kAssemble);
}

TEST_F(Skills, SelectsSeveralSkillsUpToLimit) {
    const engine::Ref<scene::skill::SelectScene> picker = createNode<scene::skill::SelectScene>();
    engine::Director::instance().replace(picker.get());
    picker->setMultiSelectMode(3);
    auto& list = *findNodes<scene::skill::SkillListView>(picker.get()).at(0);
    list.listSkillForSynthetize(*skill(0), {skill(1)});
    play(0.5);
    EXPECT_EQ(picker->selectedSkills(), (scene::skill::Skills{skill(1)}));
    EXPECT_EQ(list.skillWithIndex(1), skill(3)) << "the selected skills are followed by the others in ascending order";
    EXPECT_FALSE(sees("升级"));
    list.select(3);
    list.select(2);
    list.select(1);
    play(0.4);
    EXPECT_TRUE(sees("不能再选了"));
    const auto messageBoxPosition =
        findNodes<panel::message_box::NotificationMessageBox>(picker.get()).at(0)->toWorldSpace({});
    EXPECT_EQ(messageBoxPosition.x, 0) << "the message box must cover the whole screen, not only the list";
    EXPECT_EQ(messageBoxPosition.y, 0);
    saveScreenshot("several");
    EXPECT_EQ(picker->selectedSkills(),
              (scene::skill::Skills{skill(1), list.skillWithIndex(2), list.skillWithIndex(3)}));
    EXPECT_EQ(picker->selectedSkill(), skill(1));
}

TEST_F(Skills, TutorialEquipsSkillAndReturnsToTown) {
    enter(TutorialTask::kLearn);
    play(1);
    saveScreenshot("lesson");
    tap(kSecondSkillSlot);
    ASSERT_TRUE(waitFor("落雷"));
    play(1);
    saveScreenshot("lesson-choice");
    tap("落雷");
    play(0.6);
    saveScreenshot("lesson-confirm");
    tap(kConfirmButton);
    ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
    play(1);
    saveScreenshot("lesson-back");
    tap(kBackButton);
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
    EXPECT_EQ(heroOfClass(kFrostwhisper)->message().second_skill_id(), skillIds[1]);
}

}  // namespace
