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

constexpr engine::Point kBack{22, 284}, kSecondSkill{324, 54}, kConfirm{436, 284};

class Skills : public WithSkills {
protected:
    void enter(TutorialTask lesson = TutorialTask::kNone) {
        screen = nullptr;
        engine::Director::instance().replace(createNode<scene::formation::Scene>(lesson));
        play(1);
    }
    /// Selects a skill in the list and returns to the formation.
    void choose(const char* name) {
        ASSERT_TRUE(waitFor(name));
        play(0.5);
        picture(std::string("picker-") + name);
        tap(name);
        tap(kConfirm);
        ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
        play(1);
    }
};

TEST_F(Skills, SkillCanBeEquippedReplacedAndRemoved) {
    change([this](sandbox::Player& player) {
        player.mutable_storage()->mutable_storage_hero()->mutable_heroes(1)->set_second_skill_id(ids[0]);
    });
    enter();
    tap(kSecondSkill);
    choose("坚守");  // takes the skill from another hero who has it equipped
    picture("learnt");
    EXPECT_EQ(heroOfClass(1002)->message().second_skill_id(), ids[0]);
    EXPECT_EQ(heroOfClass(1006)->message().second_skill_id(), 0u);

    tap(kSecondSkill);
    play(2);
    picture("detail");
    tap("更换");
    choose("落雷");
    EXPECT_EQ(heroOfClass(1002)->message().second_skill_id(), ids[1]);
    tap(kSecondSkill);
    play(0.6);
    EXPECT_TRUE(sees("升级")) << "skills at the highest level also have an upgrade button";
    tap("卸下");
    play(1);
    EXPECT_EQ(heroOfClass(1002)->message().second_skill_id(), 0u);
    EXPECT_FALSE(sees("落雷"));
}

TEST_F(Skills, OffersNoSkillThatHeroAlreadyHas) {
    const auto guard = heroOfClass(1006);
    const auto offered = guard->availableSkillsForSlot(kSecondSlot);
    EXPECT_EQ(std::count(offered.begin(), offered.end(), skill(2)), 0) << "this skill is already the hero's talent";
    EXPECT_EQ(offered.size(), 3u);
}

TEST_F(Skills, PopupButtonsDependOnSkillSlot) {
    const engine::Ref<DetailPanel> panel = createNode<DetailPanel>();
    panel->view()->setModifiable(false);
    const struct {
        unsigned skill;
        SkillSlot slot;
        bool canChange, canUpgrade;
    } cases[] = {
        {0, SkillSlot(), false, true}, {1, SkillSlot(), false, false}, {1, kTalentSlot, false, true},
        {1, kSecondSlot, true, true},  {0, kThirdSlot, true, true},    {0, kSuitSlot, false, false},
    };
    for (const auto& [index, slot, canChange, canUpgrade] : cases) {
        SCOPED_TRACE(std::to_string(index) + " in " + std::to_string(slot));
        panel->view()->setSkill(skill(index), slot);
        show(panel);
        EXPECT_EQ(sees("更换"), canChange);
        EXPECT_EQ(sees("卸下"), canChange);
        EXPECT_EQ(sees("升级"), canUpgrade);
        EXPECT_EQ(sees("适合"), index == 1) << "the other skill suits all hero classes";
        panel->removeFromParent();
    }
}

TEST_F(Skills, PopupRepeatsSkillEffectWhileOpen) {
    const engine::Ref<DetailPanel> panel = createNode<DetailPanel>();
    panel->view()->setSkill(skill(1));
    const auto isPlaying = [&] { return !all<scene::battle::AnimationNode>(panel.get()).empty(); };
    for (int time = 0; time < 2; ++time) {
        show(panel);
        EXPECT_FALSE(isPlaying());
        for (int round = 0; round < 3; ++round) {
            ASSERT_TRUE(playUntil(isPlaying));
            play(0.2);
            if (round == 0) picture("effect");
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
    const auto collect = [](unsigned count) {
        change([&](sandbox::Player& player) {
            auto& stacks = *player.mutable_storage()->mutable_storage_skill_fragment();
            stacks.clear_skill_fragments();
            stacks.add_skill_fragments()->set_skill_class_id(kHoldTheLine);
            stacks.mutable_skill_fragments(0)->set_quantity(count);
        });
    };
    collect(9);
    panel->view()->setFragment(PlayerData::instance().skillFragmentForClassId(kHoldTheLine));
    show(panel);
    picture("fragments");
    EXPECT_TRUE(sees("碎片：9/10"));
    tap("合成");
    EXPECT_TRUE(sees("技能碎片不足"));
    play(2);
    collect(10);
    tap("合成");
    play(0.4);
    EXPECT_EQ(closed, scene::skill::kAssemble);
}

TEST_F(Skills, SelectsSeveralSkillsUpToLimit) {
    const engine::Ref<scene::skill::SelectScene> picker = createNode<scene::skill::SelectScene>();
    engine::Director::instance().replace(picker.get());
    picker->setMultiSelectMode(3);
    auto& list = *all<scene::skill::SkillListView>(picker.get()).at(0);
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
    const auto told = all<panel::message_box::NotificationMessageBox>(picker.get()).at(0)->toWorldSpace({});
    EXPECT_EQ(told.x, 0) << "the message box must cover the whole screen, not only the list";
    EXPECT_EQ(told.y, 0);
    picture("several");
    EXPECT_EQ(picker->selectedSkills(),
              (scene::skill::Skills{skill(1), list.skillWithIndex(2), list.skillWithIndex(3)}));
    EXPECT_EQ(picker->selectedSkill(), skill(1));
}

TEST_F(Skills, TutorialEquipsSkillAndReturnsToTown) {
    enter(TutorialTask::kLearn);
    play(1);
    picture("lesson");
    tap(kSecondSkill);
    ASSERT_TRUE(waitFor("落雷"));
    play(1);
    picture("lesson-choice");
    tap("落雷");
    play(0.6);
    picture("lesson-confirm");
    tap(kConfirm);
    ASSERT_TRUE(playUntil([] { return scene<scene::formation::Scene>() != nullptr; }));
    play(1);
    picture("lesson-back");
    tap(kBack);
    EXPECT_TRUE(playUntil([] { return scene<scene::town::Scene>() != nullptr; }));
    EXPECT_EQ(heroOfClass(1002)->message().second_skill_id(), ids[1]);
}

}  // namespace
