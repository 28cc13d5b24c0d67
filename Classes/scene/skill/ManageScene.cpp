#include "scene/skill/ManageScene.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "Entity/Game/UserData/SkillSynthesisData.pb.h"
#include "Routes.h"
#include "panel/FeatureCheck.h"
#include "panel/tutorial/Guide.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::scene::skill {

LAYOUT_CLASS(ContentSwitchControl);
LAYOUT_CLASS(FragmentListItemLayer);
LAYOUT_CLASS(FragmentListView);
LAYOUT_CLASS(ManageUi, "enter", "switch_to_skill", "switch_to_fragment");

// --- View

void FragmentListItemLayer::setFragment(const user_data::SkillFragmentData& fragment) {
    showFragment(fragment);
    setLabel(manaLabel_.get(), fragment.information().mana_cost());
}

const user_data::RecordList<user_data::SkillFragmentData>& FragmentListView::stacks() {
    return user_data::PlayerData::instance().skillFragments();
}

void ManageUi::onLayoutLoaded() {
    TwoListsUi::onLayoutLoaded();
    skillList().listAllSkills();
}

void ManageUi::refreshForAssembled(std::uint32_t skillClassId) {
    skillList().listAllSkills();
    fragments().refreshForClassId(skillClassId);
}

// --- Scene

ManageScene::ManageScene() : FragmentScene(Ident::kSkillManage, "ASSEMBLING_SKILL") { releaseUnusedResources(); }

bool ManageScene::init() {
    if (!FragmentScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->skillList().itemClickedCallback = [this](unsigned index, int action) {
        onSkillItemClicked(index, action);
    };
    mainUi_->tabShownCallback = [this](SkillContentType tab) {
        emptyListNotification_.remove();
        if (!mainUi_->isEmptyList()) return;
        const char* const textKey = tab == kSkills ? "EMPTY_SKILL_LIST" : "EMPTY_SKILL_FRAGMENT_LIST";
        emptyListNotification_ = showNotification(utility::localizedString(textKey));
    };
    return true;
}

void ManageScene::onButtonClicked(int button) {
    if (button == ManageUi::kFormation) routes::toFormation();
    if (button == ManageUi::kExit) routes::toTown();
}

void ManageScene::onSkillItemClicked(unsigned index, int action) {
    const SkillDataPtr skill = mainUi_->skillList().skillWithIndex(index);
    if (!skill) return;
    constexpr auto kNoSlot = SkillSlot();
    if (action == kShowSkill) showDetail(&DetailUi::setSkill, skill, kNoSlot);
    if (action == kUpgradeSkill) gotoSynthetizeScene(skill);
}

void ManageScene::onDetailPanelClosed(int reason) {
    if (reason == kAssemble) assemble(detailPanel_->view()->classId());
    if (reason == kUpgrade) {
        const SkillDataPtr skill = detailPanel_->view()->skill();
        if (skill) gotoSynthetizeScene(skill);
    }
}

void ManageScene::gotoSynthetizeScene(const SkillDataPtr& skill) {
    if (panel::checkFeatureUnlocked(*this, pb::entity::game::event_data::SKILL_UPGRADE))
        routes::toSkillUpgrade(ident_, skill);
}

// --- Tutorial

bool ManageSceneWithTutorial::init() {
    if (!ManageScene::init()) return false;
    // Scroll to the first skill that can be upgraded, because skills at the maximum level are listed first.
    mainUi_->skillList().verticalCenterForIndex(mainUi_->skillList().firstUpgradableIndex());
    panel::tutorial::Guide::of(this).show<panel::tutorial::TutorialUi_step45>([this]() -> std::vector<engine::Node*> {
        engine::Node* const upgradeButton = mainUi_->skillList().firstUpgradeButton();
        return upgradeButton ? std::vector{upgradeButton} : std::vector<engine::Node*>();
    });
    return true;
}

void ManageSceneWithTutorial::gotoSynthetizeScene(const SkillDataPtr& skill) {
    routes::toSkillUpgradeTutorial(ident_, skill);
}

}  // namespace qorv::scene::skill

void qorv::routes::toSkills() { scene::loading::goTo<scene::skill::ManageScene>(); }
void qorv::routes::toSkillsTutorial() { scene::loading::goTo<scene::skill::ManageSceneWithTutorial>(); }
