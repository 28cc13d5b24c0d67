// Scene in which the player upgrades a skill. The upgrade consumes other skills as materials, and can fail.
#pragma once
#include "control/ItemCard.h"
#include "panel/money_exchange/MoneyExchangePanel.h"
#include "scene/RaisingScene.h"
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
    static void bind(Binding<SkillMaterial>& b) {
        b.members({BOUND(icon_), BOUND(nameLabel_)});
        b.handlers({{"onAddSkillButtonClicked", &SkillMaterial::onClicked},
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
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(itemCard_), BOUND(skillMaterial1_), BOUND(skillMaterial2_), BOUND(skillMaterial3_),
                   BOUND(skillMaterial4_), BOUND(skillMaterial5_), BOUND(skillMaterial6_), BOUND(successRateLabel_),
                   BOUND(currentCoinLabel_), BOUND(coinRequirementLabel_), BOUND(synthetizeButton_)});
        b.codes(&MainUi::buttonClickedCallback,
                {{"onExitButtonClicked", kExit}, {"onSynthetizeButtonClicked", kSynthetize}});
        b.embeds<control::ItemCard, SkillMaterial, control::Buttons<kSceneButtons>>();
    }
    std::function<void(int button)> buttonClickedCallback;
    std::function<void()> materialClickedCallback;

    void onLayoutLoaded();
    void onEnter() override;
    /// Shows the skill and its materials. The price and the probability of success are only visible if there are
    /// materials.
    void refresh(const SkillDataPtr& skill, const Skills& materials);
    void refreshCoinLabel();
    /// Returns the controls that the tutorial points at: the slots for materials, and the upgrade button.
    std::vector<engine::Node*> controls() const;

private:
    std::vector<SkillMaterial*> places() const;

    Owned<control::ItemCard> itemCard_;
    Owned<SkillMaterial> skillMaterial1_, skillMaterial2_, skillMaterial3_, skillMaterial4_, skillMaterial5_,
        skillMaterial6_;
    Owned<engine::Node> synthetizeButton_;
    Owned<engine::TextLabel> successRateLabel_, currentCoinLabel_, coinRequirementLabel_;
};

class ResultUi : public StepResultUi<ResultUi> {
public:
    static constexpr auto kClass = "panel::synthetize::ResultUi";
    static constexpr auto kLayout = "interface/%s/synthetize_scene/result_ui";
    static void bind(Binding<ResultUi>& b) {
        b.members({BOUND(level_), BOUND(label_)});
        b.embeds<control::LevelLabel, control::IncrementLabel, control::IncrementLevel,
                 control::Buttons<kPopupControls>>();
    }
    void onLayoutLoaded();
    void setResult(const pb::entity::game::user_data::SkillUpgradeOutputData& result);

private:
    const char* enterTimeline() const override { return succeeded_ ? "enter" : "enter_fail"; }
    const char* exitTimeline() const override { return succeeded_ ? "exit" : "exit_fail"; }
    bool hasRisen() const override { return succeeded_; }

    bool succeeded_ = false;
    Owned<control::IncrementLevel> level_;
    Owned<control::IncrementLabel> label_;
};

/// Scene in which the player selects the skills to consume. The same object is pushed for each selection. Skills that
/// were already selected come first and stay selected.
class SelectSkillScene : public skill::SelectScene {
public:
    std::function<void(const Skills& skills)> confirmedCallback;

    using SelectScene::init;
    bool init(const SkillDataPtr& skill);
    void refresh(const Skills& chosen) { list().listSkillForSynthetize(*skill_, chosen); }
    void onEnterTransitionFinished() override;

private:
    void onButtonClicked(int button) override;
    // The confirm button stays enabled, because the player can also confirm an empty selection.
    void onSelectionChanged() override {}

    SkillDataPtr skill_;
};

class Scene : public RaisingScene<MainUi, ResultUi> {
public:
    Scene() : RaisingScene(Ident::kSynthetize) {}
    using RaisingScene::init;
    bool init(Ident returnTo, const SkillDataPtr& skill);

protected:
    virtual void onButtonClicked(int button);

private:
    void synthetize();
    void invokeSkillUpgrade(const std::vector<std::uint32_t>& materialIds);
    void selectMaterials();
    void setMaterials(const Skills& materials);
    void onMoneyExchangeClosed(int reason);
    bool maxLevelReached() const override { return !skill_->canUpgrade(); }
    void goBack() override;

    Ident returnTo_ = Ident::kSkillManage;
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
    bool isLearnt_ = false;
};

}  // namespace qorv::scene::synthetize
