// Scene in which the player upgrades a skill. The upgrade consumes other skills as materials, and can fail.
#pragma once
#include "control/ItemCard.h"
#include "panel/money_exchange/MoneyExchangePanel.h"
#include "scene/StepwiseUpgradeScene.h"
#include "scene/skill/SelectScene.h"

namespace qorv::pb::entity::game::user_data {
class SkillUpgradeOutputData;
}

namespace qorv::scene::synthetize {

using skill::SkillDataPtr;
using skill::Skills;

inline constexpr unsigned kMaxMaterials = 6;

/// Slot for a skill that the upgrade will consume.
class SkillMaterial : public LayoutWidget<SkillMaterial, engine::Layer> {
public:
    static constexpr auto kClass = "scene::synthetize::SkillMaterial";
    static void bind(Binding<SkillMaterial>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_)});
        binding.handlers({{"onAddSkillButtonClicked", &SkillMaterial::onClicked},
                          {"onSelectSkillButtonClicked", &SkillMaterial::onClicked}});
    }
    std::function<void()> clickedCallback;

    void onLayoutLoaded() { setSkill(nullptr); }
    /// Pass null to empty the slot.
    void setSkill(const SkillDataPtr& skill);

private:
    void onClicked() { safeCallFunction(clickedCallback); }
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> nameLabel_;
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kExit, kSynthetize };
    static constexpr auto kClass = "scene::synthetize::MainUi";
    static constexpr auto kLayout = "interface/%s/synthetize_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(itemCard_), LAYOUT_MEMBER(skillMaterial1_), LAYOUT_MEMBER(skillMaterial2_),
                         LAYOUT_MEMBER(skillMaterial3_), LAYOUT_MEMBER(skillMaterial4_), LAYOUT_MEMBER(skillMaterial5_),
                         LAYOUT_MEMBER(skillMaterial6_), LAYOUT_MEMBER(successRateLabel_),
                         LAYOUT_MEMBER(currentCoinLabel_), LAYOUT_MEMBER(coinRequirementLabel_),
                         LAYOUT_MEMBER(synthetizeButton_)});
        binding.buttonHandlers(&MainUi::buttonClickedCallback,
                               {{"onExitButtonClicked", kExit}, {"onSynthetizeButtonClicked", kSynthetize}});
        binding.widgetClasses<control::ItemCard, SkillMaterial, control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int button)> buttonClickedCallback;
    std::function<void()> materialClickedCallback;

    void onLayoutLoaded();
    void onEnter() override;
    /// Shows the skill and its materials. The price and the success rate are only visible if there are materials.
    void refresh(const SkillDataPtr& skill, const Skills& materials);
    void refreshCoinLabel();
    /// Returns the controls that the tutorial points at: the slots for materials, and the upgrade button.
    std::vector<engine::Node*> tutorialControls() const;

private:
    std::vector<SkillMaterial*> materialSlots() const;

    Owned<control::ItemCard> itemCard_;
    Owned<SkillMaterial> skillMaterial1_, skillMaterial2_, skillMaterial3_, skillMaterial4_, skillMaterial5_,
        skillMaterial6_;
    Owned<engine::Node> synthetizeButton_;
    Owned<engine::TextLabel> successRateLabel_, currentCoinLabel_, coinRequirementLabel_;
};

class ResultUi : public UpgradeResultUi<ResultUi> {
public:
    static constexpr auto kClass = "panel::synthetize::ResultUi";
    static constexpr auto kLayout = "interface/%s/synthetize_scene/result_ui";
    static void bind(Binding<ResultUi>& binding) {
        binding.members({LAYOUT_MEMBER(level_), LAYOUT_MEMBER(label_)});
        binding.widgetClasses<control::LevelLabel, control::IncrementLabel, control::IncrementLevel,
                              control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded();
    void setResult(const pb::entity::game::user_data::SkillUpgradeOutputData& result);

private:
    const char* enterTimeline() const override { return succeeded_ ? "enter" : "enter_fail"; }
    const char* exitTimeline() const override { return succeeded_ ? "exit" : "exit_fail"; }
    bool hasSucceeded() const override { return succeeded_; }

    bool succeeded_ = false;
    Owned<control::IncrementLevel> level_;
    Owned<control::IncrementLabel> label_;  // attribute changed by the upgrade
};

/// Scene in which the player selects the skills to consume. The same object is reused for each selection. Skills that
/// are already selected come first.
class SelectSkillScene : public skill::SelectScene {
public:
    std::function<void(const Skills& skills)> confirmedCallback;

    using SelectScene::init;
    bool init(const SkillDataPtr& skill);
    void refresh(const Skills& selectedSkills) { list().listSkillForSynthetize(*skill_, selectedSkills); }
    void onEnterTransitionFinished() override;

private:
    void onButtonClicked(int button) override;
    // The confirm button stays enabled, because the player can also confirm an empty selection.
    void onSelectionChanged() override {}

    SkillDataPtr skill_;  // the skill to upgrade
};

class Scene : public StepwiseUpgradeScene<MainUi, ResultUi> {
public:
    Scene() : StepwiseUpgradeScene(Ident::kSynthetize) {}
    using StepwiseUpgradeScene::init;
    bool init(Ident returnTo, const SkillDataPtr& skill);

protected:
    virtual void onButtonClicked(int button);

private:
    /// Upgrades the skill. If no materials are selected, shows a message instead. If the player doesn't have enough
    /// coins, offers to buy some.
    void synthetize();
    void invokeSkillUpgrade();
    void selectMaterials();
    void setMaterials(const Skills& materials);
    void onMoneyExchangeClosed(int reason);
    bool maxLevelReached() const override { return !skill_->canUpgrade(); }
    void goBack() override;

    Ident returnIdent_ = Ident::kSkillManage;
    SkillDataPtr skill_;
    Skills materials_;
    Owned<SelectSkillScene> selectSkillScene_;
    Owned<panel::money_exchange::MoneyExchangePanel> moneyExchangePanel_;
};

/// Skill upgrade scene with a tutorial, which points at the slots for materials and at the upgrade button until the
/// player taps a button. The tutorial reappears when the player returns from selecting materials.
class SceneWithTutorial : public Scene {
public:
    void onEnter() override;

private:
    void onButtonClicked(int button) override;
    bool isTutorialFinished_ = false;
};

}  // namespace qorv::scene::synthetize
