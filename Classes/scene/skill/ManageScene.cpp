#include "scene/skill/ManageScene.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "Entity/Game/UserData/SkillSynthesisData.pb.h"
#include "Routes.h"
#include "panel/OpenFeature.h"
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
    skills().listAllSkills();
}

void ManageUi::refreshForAssembled(std::uint32_t skillClassId) {
    skills().listAllSkills();
    fragments().refreshForClassId(skillClassId);
}

// --- Scene

ManageScene::ManageScene() : FragmentScene(Ident::kSkillManage, "ASSEMBLING_SKILL") { releaseUnused(); }

bool ManageScene::init() {
    if (!FragmentScene::init()) return false;
    mainUi_->buttonCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->skills().itemClickedCallback = [this](unsigned index, int code) { onSkillItemClicked(index, code); };
    mainUi_->tabShownCallback = [this](SkillContentType tab) {
        emptyListNote_.remove();
        if (!mainUi_->isEmptyList()) return;
        emptyListNote_ = showNotification(
            utility::localizedString(tab == kSkills ? "EMPTY_SKILL_LIST" : "EMPTY_SKILL_FRAGMENT_LIST"));
    };
    return true;
}

void ManageScene::onButtonClicked(int button) {
    if (button == ManageUi::kFormation) routes::toFormation();
    if (button == ManageUi::kExit) routes::toTown();
}

void ManageScene::onSkillItemClicked(unsigned index, int code) {
    const SkillDataPtr skill = mainUi_->skills().skillWithIndex(index);
    if (!skill) return;
    if (code == kShowSkill) showDetail(&DetailUi::setSkill, skill, SkillSlot());
    if (code == kUpgradeSkill) gotoSynthetizeScene(skill);
}

void ManageScene::onDetailPanelClosed(int reason) {
    if (reason == kAssemble) return assemble(detailPanel_->view()->classId());
    const SkillDataPtr skill = reason == kUpgrade ? detailPanel_->view()->skill() : nullptr;
    if (skill) gotoSynthetizeScene(skill);
}

void ManageScene::gotoSynthetizeScene(const SkillDataPtr& skill) {
    if (panel::isFeatureOpen(*this, pb::entity::game::event_data::SKILL_UPGRADE)) routes::toSkillUpgrade(ident_, skill);
}

// --- Tutorial

bool ManageSceneWithTutorial::init() {
    if (!ManageScene::init()) return false;
    // Scroll to the first skill that can be upgraded, because skills with the maximum level are listed first.
    mainUi_->skills().verticalCenterForIndex(mainUi_->skills().firstToUpgrade());
    panel::tutorial::Guide::of(this).show<panel::tutorial::TutorialUi_step45>([this]() -> std::vector<engine::Node*> {
        engine::Node* const button = mainUi_->skills().firstUpgradeButton();
        return button ? std::vector{button} : std::vector<engine::Node*>();
    });
    return true;
}

void ManageSceneWithTutorial::gotoSynthetizeScene(const SkillDataPtr& skill) {
    routes::toSkillUpgradeGuided(ident_, skill);
}

}  // namespace qorv::scene::skill

void qorv::routes::toSkills() { scene::loading::goTo<scene::skill::ManageScene>(); }
void qorv::routes::toSkillsGuided() { scene::loading::goTo<scene::skill::ManageSceneWithTutorial>(); }
