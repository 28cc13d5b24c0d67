#include "scene/enhance/EnhanceScene.h"

#include "Entity/Game/UserData/EquipmentUpgradeData.pb.h"
#include "Entity/Game/UserData/ForgeData.pb.h"
#include "Routes.h"
#include "asset_mgr/MiscConfig.h"
#include "engine/Numbers.h"
#include "net/contract/Items.h"
#include "panel/tutorial/Guide.h"
#include "scene/FormationRefresh.h"
#include "scene/loading/LoadingScene.h"
#include "user_data/EquipmentData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/StatusValues.h"

namespace qorv::scene::enhance {

namespace contract = net::remote_api::contract::game::user_data;
using asset_mgr::MiscConfig;
using panel::callServer;
using panel::tutorial::Guide;
using user_data::PlayerData;
using utility::localizedString;

LAYOUT_CLASS(MainUi, "enter");
LAYOUT_CLASS(ResultUi, "enter_n", "exit_n", "enter_c", "exit_c");

// --- Main view

void MainUi::onLayoutLoaded() {
    initWidget(itemCard_);
    initWidget(incrementLevel_, MiscConfig::instance()->maxEquipmentLevel());
    initWidget(cooldownFrame_);
    showButton(kEnhance);
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    if (equipment_) refresh();  // the player may have bought diamonds in the top-up scene
    playTimeline("enter");
}

void MainUi::setEquipment(const EquipmentDataPtr& equipment) {
    equipment_ = equipment;
    refresh();
}

void MainUi::refresh() {
    const auto& player = PlayerData::instance();
    const std::uint32_t level = equipment_->message().level();
    itemCard_->setEquipment(equipment_);
    incrementLevel_->setValues(level, level + 1);
    const auto [type, value] = equipment_->baseModifier();
    const int valueIncrease = utility::getStatusValue(equipment_->information().upgrade_modifier(), type);
    incrementLabel1_->setValues(utility::getStatusTitle(type), unsigned(value), unsigned(value + valueIncrease));
    setLabelForNumber(coinRequirementLabel_.get(), equipment_->coinRequiredForEnhance());
    setLabelForNumber(currentCoinLabel_.get(), player.itemQuantityForClassId(kCoin));
    setLabelForNumber(diamondLabel_.get(), player.itemQuantityForClassId(kDiamond));
    cooldownFrame_->setNextDuration(equipment_->durationForEnhance());
}

void MainUi::refreshWithData(const pb::entity::game::user_data::ForgeData& data) {
    refresh();
    cooldownFrame_->refreshWithData(data);
    showButton(data.is_overheating() ? kCooldownBoost : kEnhance);
}

void MainUi::showButton(Button button) {
    enhanceButton_->setVisible(button == kEnhance);
    cooldownBoostButton_->setVisible(button == kCooldownBoost);
}

// --- Result popup

void ResultUi::onLayoutLoaded() { initWidget(incrementLevel_, MiscConfig::instance()->maxEquipmentLevel()); }

void ResultUi::onEnter() {
    UpgradeResultUi::onEnter();
    particleSystem_->reset();
}

void ResultUi::setResult(const pb::entity::game::user_data::EquipmentUpgradeOutputData& result) {
    isCritical_ = result.level_to() > result.level_from() + 1;
    incrementLevel_->setValues(result.level_from(), result.level_to());
    int changeIndex = 0;
    for (control::IncrementLabel* const label :
         {incrementLabel1_.get(), incrementLabel2_.get(), incrementLabel3_.get()}) {
        const bool hasChange = changeIndex < result.modifier_changes_size();
        label->setVisible(hasChange);
        if (!hasChange) continue;
        const auto& change = result.modifier_changes(changeIndex);
        label->setValues(utility::getStatusTitle(change.type()), change.from(), change.to());
        ++changeIndex;
    }
}

// --- Scene

bool Scene::init(Ident returnTo, const EquipmentDataPtr& equipment) {
    if (!equipment || !ViewScene::init()) return false;
    returnIdent_ = returnTo;
    equipment_ = equipment;
    mainUi_->buttonClickedCallback = [this](int button) { onButtonClicked(button); };
    mainUi_->setEquipment(equipment);
    if (!createPopup(moneyExchangePanel_, &Scene::onMoneyExchangeClosed, "money exchange panel") ||
        !createResultPanel())
        return false;
    moneyExchangePanel_->exchangedCallback = [this] { mainUi_->refresh(); };
    invokeEquipmentUpgradeStatusGet();
    return true;
}

void Scene::onButtonClicked(int button) {
    if (button == MainUi::kExit) goBack();
    if (button == MainUi::kEnhance) enhanceEquipment();
    if (button == MainUi::kCooldownBoost) boostCooldown();
}

bool Scene::maxLevelReached() const { return equipment_->maxLevelReached(); }

void Scene::goBack() {
    refreshFormationAndLeave(this, mustRefreshFormation_, [this] { routes::leaveUpgradeScene(returnIdent_); });
}

void Scene::onResultClosed(int reason) {
    mainUi_->heatGauge().setUpdatable(true);  // now the gauge shows the heat that the enhancement added
    StepwiseUpgradeScene::onResultClosed(reason);
}

void Scene::onMoneyExchangeClosed(int reason) {
    if (reason == panel::money_exchange::kCharge) routes::pushChargeScene();
}

void Scene::enhanceEquipment() {
    constexpr std::uint32_t kEquipmentLevelsPerPlayerLevel = 3;
    const std::uint32_t playerLevel = PlayerData::instance().status().level();
    const std::uint32_t maxLevelForPlayer = kEquipmentLevelsPerPlayerLevel * playerLevel;
    if (equipment_->maxLevelReached())
        showNotification(localizedString("MAX_LEVEL_REACHED"));
    else if (equipment_->message().level() >= maxLevelForPlayer)
        showNotification(localizedString("EQUIPMENT_LEVEL_TOO_HIGH"));
    else if (!equipment_->haveEnoughCoinForEnhance())
        addChild(moneyExchangePanel_.get());
    else
        invokeEquipmentUpgrade();
}

void Scene::boostCooldown() {
    const std::uint32_t price = diamondForBoostCooldown();
    auto* const messageBox = showQuestionMessageBox(utility::formatText("PATTERN_RESET_COOLDOWN_%u", price));
    if (!messageBox) return;
    messageBox->setButtons("CONFIRM", "ABORT", [this, price](Buttons button) {
        if (button == kOk) payForCooldown(price);
    });
}

void Scene::payForCooldown(std::uint32_t price) {
    const bool hasEnoughDiamonds = PlayerData::instance().itemQuantityForClassId(kDiamond) >= price;
    if (hasEnoughDiamonds)
        invokeEquipmentUpgradeCooldown();
    else
        showNoEnoughMoneyMessageBox(pb::entity::common::DIAMOND);
}

std::uint32_t Scene::diamondForBoostCooldown() const {
    const std::string configValue =
        MiscConfig::instance()->globalConfigValueForKey("Equipment.Forge_CoolDownCostPerMinute");
    const auto diamondsPerMinute = engine::parseNumber<std::uint32_t>(configValue);
    if (!diamondsPerMinute) LOG_INFO("exception:%s", ("no number: \"" + configValue + "\"").c_str());
    return diamondsPerMinute.value_or(0) * mainUi_->heatGauge().remainingMinutes();
}

void Scene::showForgeState(const pb::entity::game::user_data::ForgeData& data) {
    mainUi_->refreshWithData(data);
    LOG_INFO("Cooldown seconds: %u Forge availabe seconds: %u", data.cooldown_seconds(), data.forge_seconds());
}

// --- Server calls

void Scene::invokeEquipmentUpgradeStatusGet() {
    const auto showCurrentState = [this](const contract::EquipmentUpgradeStatusGet& response) {
        showForgeState(response.cooldownData());
        onGetStatusSuccessed();  // starts the tutorial, if there is one
    };
    callServer<contract::EquipmentUpgradeStatusGet>(this, "QUERY_UPGRADING_EQUIPMENT_STATUS", showCurrentState,
                                                    {.onCancelled = [this] { goBack(); }});
}

void Scene::invokeEquipmentUpgrade() {
    const auto showEnhancedEquipment = [this](const contract::EquipmentUpgrade& response) {
        mustRefreshFormation_ = true;
        mainUi_->heatGauge().setUpdatable(false);  // the gauge only rises after the result popup has closed
        showForgeState(response.cooldownData());
        showResult(response.result());
    };
    callServer<contract::EquipmentUpgrade>(this, "UPGRADING_EQUIPMENT", showEnhancedEquipment, {}, equipment_->key());
}

void Scene::invokeEquipmentUpgradeCooldown() {
    const auto showCooledForge = [this](const contract::EquipmentUpgradeCooldown& response) {
        mainUi_->refreshWithData(response.cooldownData());
    };
    callServer<contract::EquipmentUpgradeCooldown>(this, "REMOVE_EQUIPMENT_UPGRADE_COOLDOWN", showCooledForge, {});
}

// --- Tutorial

void SceneWithTutorial::onGetStatusSuccessed() {
    if (std::exchange(hasShownStep_, true)) return;
    Guide::of(this).show<panel::tutorial::TutorialUi_step43>(mainUi_->enhanceButton());
}

void SceneWithTutorial::onButtonClicked(int button) {
    Guide::of(this).endStep();
    Scene::onButtonClicked(button);
}

}  // namespace qorv::scene::enhance

void qorv::routes::toEnhancing(scene::Ident returnTo, const std::shared_ptr<user_data::EquipmentData>& equipment) {
    scene::loading::goTo<scene::enhance::Scene>(returnTo, equipment);
}
void qorv::routes::toEnhancingTutorial(scene::Ident returnTo,
                                       const std::shared_ptr<user_data::EquipmentData>& equipment) {
    scene::loading::goTo<scene::enhance::SceneWithTutorial>(returnTo, equipment);
}
