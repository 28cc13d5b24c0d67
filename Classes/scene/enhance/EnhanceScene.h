// Forge scene, in which the player spends coins to enhance a piece of equipment. Each enhancement heats up the forge.
// If the forge is too hot, the player must wait, or pay to cool it down.
#pragma once
#include "control/ItemCard.h"
#include "engine/Particles.h"
#include "panel/ReloadableScreen.h"
#include "panel/money_exchange/MoneyExchangePanel.h"
#include "scene/StepwiseUpgradeScene.h"
#include "scene/enhance/CooldownFrame.h"

namespace qorv::pb::entity::game::user_data {
class EquipmentUpgradeOutputData;
}

namespace qorv::scene::enhance {

using EquipmentDataPtr = std::shared_ptr<user_data::EquipmentData>;

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kExit, kEnhance, kCooldownBoost };
    static constexpr auto kClass = "scene::enhance::MainUi";
    static constexpr auto kLayout = "interface/%s/enhance_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(itemCard_), LAYOUT_MEMBER(coinRequirementLabel_),
                         LAYOUT_MEMBER(currentCoinLabel_), LAYOUT_MEMBER(diamondLabel_),
                         LAYOUT_MEMBER(incrementLabel1_), LAYOUT_MEMBER(incrementLevel_), LAYOUT_MEMBER(enhanceButton_),
                         LAYOUT_MEMBER(cooldownBoostButton_), LAYOUT_MEMBER(cooldownFrame_)});
        binding.buttonHandlers(&MainUi::buttonClickedCallback, {{"onExitButtonClicked", kExit},
                                                                {"onEnhanceButtonClicked", kEnhance},
                                                                {"onCooldownBoostButtonClicked", kCooldownBoost}});
        binding.widgetClasses<control::ItemCard, control::IncrementLabel, control::IncrementLevel, CooldownFrame,
                              control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonClickedCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void setEquipment(const EquipmentDataPtr& equipment);
    /// Updates the displayed attributes and currencies, and the price of the next enhancement.
    void refresh();
    void refreshWithData(const pb::entity::game::user_data::ForgeData& data);
    CooldownFrame& heatGauge() const { return *cooldownFrame_; }
    engine::Node* enhanceButton() const { return enhanceButton_.get(); }

private:
    /// Shows either the enhance button or the button that cools down the forge. They occupy the same position.
    void showButton(Button button);

    EquipmentDataPtr equipment_;
    Owned<control::ItemCard> itemCard_;
    Owned<engine::TextLabel> coinRequirementLabel_, currentCoinLabel_, diamondLabel_;
    Owned<control::IncrementLabel> incrementLabel1_;
    Owned<control::IncrementLevel> incrementLevel_;
    Owned<engine::Node> enhanceButton_, cooldownBoostButton_;
    Owned<CooldownFrame> cooldownFrame_;
};

/// View of the popup that shows the result of an enhancement. If the equipment gained more than one level, the popup
/// plays a different animation.
class ResultUi : public UpgradeResultUi<ResultUi> {
public:
    static constexpr auto kClass = "panel::enhance::ResultUi";
    static constexpr auto kLayout = "interface/%s/enhance_scene/result_ui";
    static void bind(Binding<ResultUi>& binding) {
        binding.members({LAYOUT_MEMBER(incrementLevel_), LAYOUT_MEMBER(incrementLabel1_),
                         LAYOUT_MEMBER(incrementLabel2_), LAYOUT_MEMBER(incrementLabel3_),
                         LAYOUT_MEMBER(particleSystem_)});
        binding.widgetClasses<control::LevelLabel, control::IncrementLabel, control::IncrementLevel,
                              control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded();
    void onEnter() override;
    void setResult(const pb::entity::game::user_data::EquipmentUpgradeOutputData& result);

private:
    const char* enterTimeline() const override { return isCritical_ ? "enter_c" : "enter_n"; }
    const char* exitTimeline() const override { return isCritical_ ? "exit_c" : "exit_n"; }

    bool isCritical_ = false;
    Owned<control::IncrementLevel> incrementLevel_;
    Owned<control::IncrementLabel> incrementLabel1_, incrementLabel2_, incrementLabel3_;
    Owned<engine::Particles> particleSystem_;
};

class Scene : public StepwiseUpgradeScene<MainUi, ResultUi>, public panel::ReloadableScreen {
public:
    Scene() : StepwiseUpgradeScene(Ident::kEnhance) {}
    using StepwiseUpgradeScene::init;
    bool init(Ident returnTo, const EquipmentDataPtr& equipment);

protected:
    virtual void onButtonClicked(int button);
    virtual void onGetStatusSuccessed() {}

private:
    void reload() override { invokeEquipmentUpgradeStatusGet(); }
    bool maxLevelReached() const override;
    void goBack() override;
    void onResultClosed(int reason) override;
    void onMoneyExchangeClosed(int reason);

    void enhanceEquipment();
    /// Offers to cool down the forge for diamonds.
    void boostCooldown();
    void payForCooldown(std::uint32_t price);
    std::uint32_t diamondForBoostCooldown() const;
    void showForgeState(const pb::entity::game::user_data::ForgeData& data);
    void invokeEquipmentUpgradeStatusGet();
    void invokeEquipmentUpgrade();
    void invokeEquipmentUpgradeCooldown();

    Ident returnIdent_ = Ident::kEquipmentManage;
    EquipmentDataPtr equipment_;
    // Whether the heroes' attributes must be requested from the server when the player leaves the scene.
    bool mustRefreshFormation_ = false;
    Owned<panel::money_exchange::MoneyExchangePanel> moneyExchangePanel_;
};

/// Forge scene with a tutorial, which points at the enhance button as soon as the forge's state is loaded. The tutorial
/// ends when the player taps any button.
class SceneWithTutorial : public Scene {
private:
    void onButtonClicked(int button) override;
    void onGetStatusSuccessed() override;

    bool hasShownStep_ = false;
};

}  // namespace qorv::scene::enhance
