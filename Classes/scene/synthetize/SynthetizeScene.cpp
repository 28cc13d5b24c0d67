#include "scene/synthetize/SynthetizeScene.h"

#include "Entity/Game/UserData/SkillUpgradeData.pb.h"
#include "Routes.h"
#include "net/contract/Heroes.h"
#include "panel/ServerCall.h"
#include "panel/tutorial/Guide.h"
#include "scene/SceneSwitcher.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/StatusValues.h"

namespace qorv::scene::synthetize {

using net::remote_api::contract::game::user_data::SkillUpgrade;
using panel::tutorial::Guide;
using user_data::PlayerData;
using utility::localizedString;
using utility::SceneSwitcher;

LAYOUT_CLASS(SkillMaterial, "select_skill", "skill_selected");
LAYOUT_CLASS(MainUi, "enter");
LAYOUT_CLASS(ResultUi, "enter", "exit", "enter_fail", "exit_fail");

// --- View

void SkillMaterial::setSkill(const SkillDataPtr& skill) {
    playTimeline(skill ? "skill_selected" : "select_skill");
    if (!skill) return;
    constexpr unsigned kSmallPicture = 0;
    control::showPicture(icon_.get(), control::displayDataOf(skill->information(), kSmallPicture).picture);
    nameLabel_->setText(skill->information().name());
}

void MainUi::onLayoutLoaded() {
    initWidget(itemCard_);
    for (SkillMaterial* const slot : materialSlots()) {
        slot->onLayoutLoaded();
        slot->clickedCallback = [this] { safeCallFunction(materialClickedCallback); };
    }
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    refreshCoinLabel();  // the player may have bought coins in another scene
    playTimeline("enter");
}

void MainUi::refresh(const SkillDataPtr& skill, const Skills& materials) {
    itemCard_->setSkill(skill);
    refreshCoinLabel();
    std::size_t slotIndex = 0;
    for (SkillMaterial* const slot : materialSlots()) {
        slot->setSkill(slotIndex < materials.size() ? materials[slotIndex] : nullptr);
        ++slotIndex;
    }
    successRateLabel_->setText("");
    coinRequirementLabel_->setText("");
    if (materials.empty()) return;
    setLabel(successRateLabel_.get(), skill->upgradeProbability(materials), "", "%");
    setLabelForNumber(coinRequirementLabel_.get(), skill->coinRequirementForUpgrade());
}

void MainUi::refreshCoinLabel() {
    setLabelForNumber(currentCoinLabel_.get(), PlayerData::instance().itemQuantityForClassId(kCoin));
}

std::vector<SkillMaterial*> MainUi::materialSlots() const {
    return {skillMaterial1_.get(), skillMaterial2_.get(), skillMaterial3_.get(),
            skillMaterial4_.get(), skillMaterial5_.get(), skillMaterial6_.get()};
}

std::vector<engine::Node*> MainUi::tutorialControls() const {
    const auto slots = materialSlots();
    std::vector<engine::Node*> controls(slots.begin(), slots.end());
    controls.push_back(synthetizeButton_.get());
    return controls;
}

// --- Result popup

void ResultUi::onLayoutLoaded() { initWidget(level_, user_data::kMaxSkillLevel); }

void ResultUi::setResult(const pb::entity::game::user_data::SkillUpgradeOutputData& result) {
    succeeded_ = result.level_from() < result.level_to();
    level_->setValues(result.level_from(), result.level_to());
    const bool hasAttributeChange = !result.modifier_changes().empty();
    label_->setVisible(hasAttributeChange);
    if (!hasAttributeChange) return;
    const auto& attributeChange = result.modifier_changes(0);
    label_->setValues(utility::getStatusTitle(attributeChange.type()), attributeChange.value_from(),
                      attributeChange.value_to());
}

// --- Material selection

bool SelectSkillScene::init(const SkillDataPtr& skill) {
    if (!SelectScene::init()) return false;
    skill_ = skill;
    setMultiSelectMode(kMaxMaterials);
    mainUi_->setConfirmEnabled(true);  // the player can also confirm an empty selection, to remove all materials
    return true;
}

void SelectSkillScene::onEnterTransitionFinished() {
    SelectScene::onEnterTransitionFinished();
    if (numberOfItems() == 0) showNotification(localizedString("NO_AVAILABLE_SKILL"));
}

void SelectSkillScene::onButtonClicked(int button) {
    if (button == skill::SelectUi::kConfirm) safeCallFunction(confirmedCallback, selectedSkills());
    SceneSwitcher::pop();
}

// --- Scene

bool Scene::init(Ident returnTo, const SkillDataPtr& skill) {
    if (!skill || !StepwiseUpgradeScene::init()) return false;
    returnIdent_ = returnTo;
    skill_ = skill;
    selectSkillScene_ = uniqued_from_object(createNode<SelectSkillScene>(skill));
    if (!selectSkillScene_) return false;
    selectSkillScene_->confirmedCallback = [this](const Skills& selectedSkills) { setMaterials(selectedSkills); };
    mainUi_->buttonClickedCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->materialClickedCallback = [this] { selectMaterials(); };
    const Skills noMaterials;
    setMaterials(noMaterials);
    if (!createPopup(moneyExchangePanel_, &Scene::onMoneyExchangeClosed, "money exchange panel")) return false;
    moneyExchangePanel_->exchangedCallback = [this] { mainUi_->refreshCoinLabel(); };
    return createResultPanel();
}

void Scene::selectMaterials() {
    selectSkillScene_->refresh(materials_);
    SceneSwitcher::push(selectSkillScene_.get(), /*animated=*/false);
}

void Scene::setMaterials(const Skills& materials) {
    materials_ = materials;
    mainUi_->refresh(skill_, materials);
}

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) goBack();
    if (button == MainUi::kSynthetize) synthetize();
}

void Scene::synthetize() {
    if (materials_.empty())
        showNotification(localizedString("NO_MATERIAL_FOR_SYNTHETIZE"));
    else if (skill_->haveEnoughCoinForUpgrade())
        invokeSkillUpgrade();
    else
        addChild(moneyExchangePanel_.get());
}

void Scene::invokeSkillUpgrade() {
    std::vector<std::uint32_t> materialIds;
    for (const SkillDataPtr& material : materials_) materialIds.push_back(material->key());
    const auto showUpgradedSkill = [this](const SkillUpgrade& response) {
        const Skills noMaterials;
        setMaterials(noMaterials);
        showResult(response.result());
    };
    panel::callServer<SkillUpgrade>(this, "SYNTHETIZING_SKILL", showUpgradedSkill, {}, skill_->key(), materialIds);
}

void Scene::onMoneyExchangeClosed(int reason) {
    if (reason == panel::money_exchange::kCharge) routes::pushChargeScene();
}

void Scene::goBack() { routes::leaveUpgradeScene(returnIdent_); }

// --- Tutorial

void SceneWithTutorial::onEnter() {
    Scene::onEnter();
    if (isTutorialFinished_) return;
    Guide::of(this).show<panel::tutorial::TutorialUi_step46>([this] { return mainUi_->tutorialControls(); });
}

void SceneWithTutorial::onButtonClicked(int button) {
    isTutorialFinished_ = true;
    Guide::of(this).endStep();
    Scene::onButtonClicked(button);
}

}  // namespace qorv::scene::synthetize

void qorv::routes::toSkillUpgrade(scene::Ident returnTo, const std::shared_ptr<user_data::SkillData>& skill) {
    scene::loading::goTo<scene::synthetize::Scene>(returnTo, skill);
}
void qorv::routes::toSkillUpgradeTutorial(scene::Ident returnTo, const std::shared_ptr<user_data::SkillData>& skill) {
    scene::loading::goTo<scene::synthetize::SceneWithTutorial>(returnTo, skill);
}
