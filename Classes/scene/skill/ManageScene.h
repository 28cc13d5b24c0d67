// Scene in which the player upgrades skills and assembles new ones from fragments.
#pragma once
#include "control/Tabs.h"
#include "net/contract/Heroes.h"
#include "scene/FragmentScene.h"
#include "scene/TwoListsUi.h"
#include "scene/skill/DetailPopup.h"
#include "scene/skill/SkillList.h"

namespace qorv::scene::skill {

enum SkillContentType { kSkills = 1, kFragments };

class ContentSwitchControl : public control::Tabs<ContentSwitchControl, SkillContentType> {
public:
    static constexpr auto kClass = "scene::skill::ContentSwitchControl";
    static constexpr bool kIsSwitch = true;
    static void bind(Binding<ContentSwitchControl>& binding) {
        bindTabs(binding, {{"onTypeSkillActivated", kSkills}, {"onTypeFragmentActivated", kFragments}});
    }
    ContentSwitchControl() : Tabs(kSkills, RepeatedTap::kReportedOnce) {}
};

class FragmentListItemLayer : public control::FragmentRow<FragmentListItemLayer> {
public:
    static constexpr auto kClass = "scene::skill::FragmentListItemLayer";
    static constexpr auto kLayout = "interface/%s/skill_scene/fragment/fragment_list_item";
    static void bind(Binding<FragmentListItemLayer>& binding) {
        binding.members({LAYOUT_MEMBER(manaLabel_)});
        bindFragment(binding);
    }
    void setFragment(const user_data::SkillFragmentData& fragment);

private:
    Owned<engine::TextLabel> manaLabel_;
};

class FragmentListView
    : public control::FragmentList<FragmentListView, FragmentListItemLayer, user_data::SkillFragmentData> {
public:
    static constexpr auto kClass = "scene::skill::FragmentListView";
    static const user_data::RecordList<user_data::SkillFragmentData>& stacks();
};

/// View of the skill scene. Fills both lists when the view is loaded, not when their tab is shown.
class ManageUi : public TwoListsUi<ManageUi, ContentSwitchControl, SkillListView, FragmentListView> {
public:
    enum Button { kFormation, kExit };

    static constexpr auto kClass = "scene::skill::ManageUi";
    static constexpr auto kLayout = "interface/%s/skill_scene/manage_ui";
    static constexpr ListTimelines kListTimelines{"switch_to_skill", "switch_to_fragment"};
    static void bind(Binding<ManageUi>& binding) {
        binding.buttonHandlers(&ManageUi::buttonCallback,
                               {{"onGotoFormationButtonClicked", kFormation}, {"onExitButtonClicked", kExit}});
        bindLists(binding, "skillListView_", "fragmentListView_", "contentSwitcher_");
    }
    static bool showsSecondList(SkillContentType tab) { return tab == kFragments; }

    void onLayoutLoaded();
    SkillListView& skillList() const { return firstList(); }
    FragmentListView& fragments() const { return secondList(); }
    void refreshForAssembled(std::uint32_t skillClassId);
};

class ManageScene
    : public FragmentScene<ManageUi, DetailPanel, net::remote_api::contract::game::user_data::SkillSynthesis> {
public:
    ManageScene();
    bool init() override;

protected:
    virtual void gotoSynthetizeScene(const SkillDataPtr& skill);

private:
    void onButtonClicked(int button);
    void onSkillItemClicked(unsigned index, int action);
    void onDetailPanelClosed(int reason) override;

    panel::message_box::MessageBoxHandle emptyListNotification_;
};

/// Skill scene with a tutorial that points at the first skill that can be upgraded. It opens the upgrade scene even if
/// the feature isn't unlocked yet.
class ManageSceneWithTutorial : public ManageScene {
public:
    bool init() override;

private:
    void gotoSynthetizeScene(const SkillDataPtr& skill) override;
};

}  // namespace qorv::scene::skill
