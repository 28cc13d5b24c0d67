// Views of the result scene: the rating of the battle, the player's level, the heroes and the rewards.
#pragma once
#include "control/NumberLabels.h"
#include "control/TouchPriority.h"
#include "control/popup_panel/DefaultPanel.h"
#include "engine/Particles.h"
#include "scene/battle_result/HeroGrowthList.h"
#include "scene/battle_result/RewardList.h"

namespace qorv::scene::battle_result {

/// Returns the title's timeline for a rating. Ratings from 1 to 3 are defeats, ratings from 4 to 6 are victories.
const char* timelineForRating(int rating);

/// Button that is shown after a defeat. It opens a popup with ways to become stronger.
class UpgradeButton : public LayoutWidget<UpgradeButton> {
public:
    static constexpr auto kClass = "scene::battle_result::UpgradeButton";
    static void bind(Binding<UpgradeButton>& binding) {
        binding.buttonHandlers(&UpgradeButton::clickCallback, {{"onClicked", 0}})
            .widgetClasses<control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int)> clickCallback;
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kReplay, kFormationCompare, kDamageCompare, kUpgrade, kExit };

    static constexpr auto kClass = "scene::battle_result::MainUi";
    static constexpr auto kLayout = "interface/%s/battle_result_scene/main_ui";
    static void bind(Binding<MainUi>& binding) {
        binding.members({LAYOUT_MEMBER(title_), LAYOUT_MEMBER(heroListPanel_), LAYOUT_MEMBER(rewardListPanel_),
                         LAYOUT_MEMBER(replayButton_), LAYOUT_MEMBER(formationCompareButton_),
                         LAYOUT_MEMBER(damageCompareButton_), LAYOUT_MEMBER(exitButton_), LAYOUT_MEMBER(skipButton_),
                         LAYOUT_MEMBER(playerExperienceBar_), LAYOUT_MEMBER(playerExperienceLabel_),
                         LAYOUT_MEMBER(playerNextExperienceLabel_), LAYOUT_MEMBER(playerLevel_),
                         LAYOUT_MEMBER(upgradeButton_), LAYOUT_MEMBER(playerDataNode_)});
        binding.buttonHandlers(&MainUi::buttonCallback, {{"onReplayButtonClicked", kReplay},
                                                         {"onFormationCompareButtonClicked", kFormationCompare},
                                                         {"onDamageCompareButtonClicked", kDamageCompare},
                                                         {"onExitButtonClicked", kExit}});
        binding.handlers({{"onSkipButtonClicked", &MainUi::skip}});
        binding.widgetClasses<HeroGrowthListPanel, RewardListPanel, UpgradeButton, control::PlayerLevel,
                              control::Buttons<TouchPriority::kSceneButtons>>();
    }
    std::function<void(int)> buttonCallback;
    /// Called when the animations of all heroes have ended.
    std::function<void()> finishedCallback;

    void onLayoutLoaded();
    void setViewMode(ResultViewMode mode);
    void setBattleResult(const user_data::ReplayData& battle);
    void enableButtons(bool enabled);
    void displayNextItem() { rewardListPanel_->displayNextItem(); }
    void setDisplayItemCallback(std::function<void()> callback) {
        rewardListPanel_->displayItemCallback = std::move(callback);
    }
    engine::Node* exitButton() const { return exitButton_.get(); }

private:
    void skip() { heroListPanel_->skip(); }
    /// Shows the player's level and experience.
    void showPlayerLevel();
    /// Shows either the exit button or, while the animations are playing, the skip button.
    void setExitVisible(bool visible);

    ResultViewMode mode_ = kHeroGrowth;
    Owned<engine::Node> title_;
    Owned<HeroGrowthListPanel> heroListPanel_;
    Owned<RewardListPanel> rewardListPanel_;
    Owned<engine::Button> replayButton_;
    Owned<engine::Button> formationCompareButton_;
    Owned<engine::Button> damageCompareButton_;
    Owned<engine::Button> exitButton_;
    Owned<engine::Button> skipButton_;
    Owned<engine::Sprite> playerExperienceBar_;
    engine::Ref<engine::ProgressBar> experienceBar_;  // replaces `playerExperienceBar_` at run time
    Owned<engine::TextLabel> playerExperienceLabel_;
    Owned<engine::TextLabel> playerNextExperienceLabel_;
    Owned<control::PlayerLevel> playerLevel_;
    Owned<UpgradeButton> upgradeButton_;
    Owned<engine::Node> playerDataNode_;
};

/// Popup that suggests four ways to become stronger after a defeat. Each button opens another scene.
class UpgradeGuideUi : public control::popup_panel::PopupView<UpgradeGuideUi> {
public:
    enum CloseReason { kFormation, kEquipment, kHeroes, kShop, kClosed };

    static constexpr auto kClass = "panel::battle_result::UpgradeGuideUi";
    static constexpr auto kLayout = "interface/%s/battle_result_scene/upgrade_select_panel";
    static void bind(Binding<UpgradeGuideUi>& binding) {
        binding.members({LAYOUT_MEMBER(particleSystem_)});
        binding.buttonHandlers(&UpgradeGuideUi::closeWithReason, {{"onGotoFormationButtonClicked", kFormation},
                                                                  {"onGotoEquipmentButtonClicked", kEquipment},
                                                                  {"onGotoHeroButtonClicked", kHeroes},
                                                                  {"onGotoShopButtonClicked", kShop},
                                                                  {"onExitButtonClicked", kClosed}});
        binding.widgetClasses<control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onEnter() override;

private:
    Owned<engine::Particles> particleSystem_;
};

using UpgradeGuidePanel = control::popup_panel::DefaultPanel<UpgradeGuideUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::battle_result
