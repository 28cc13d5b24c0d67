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
    static void bind(Binding<UpgradeButton>& b) {
        b.codes(&UpgradeButton::clickCallback, {{"onClicked", 0}}).embeds<control::Buttons<kSceneButtons>>();
    }
    std::function<void(int)> clickCallback;
};

class MainUi : public LayoutWidget<MainUi, engine::Layer> {
public:
    enum Button { kReplay, kFormationCompare, kDamageCompare, kUpgrade, kExit };

    static constexpr auto kClass = "scene::battle_result::MainUi";
    static constexpr auto kLayout = "interface/%s/battle_result_scene/main_ui";
    static void bind(Binding<MainUi>& b) {
        b.members({BOUND(title_), BOUND(heroListPanel_), BOUND(rewardListPanel_), BOUND(replayButton_),
                   BOUND(formationCompareButton_), BOUND(damageCompareButton_), BOUND(exitButton_), BOUND(skipButton_),
                   BOUND(playerExperienceBar_), BOUND(playerExperienceLabel_), BOUND(playerNextExperienceLabel_),
                   BOUND(playerLevel_), BOUND(upgradeButton_), BOUND(playerDataNode_)});
        b.codes(&MainUi::buttonCallback, {{"onReplayButtonClicked", kReplay},
                                          {"onFormationCompareButtonClicked", kFormationCompare},
                                          {"onDamageCompareButtonClicked", kDamageCompare},
                                          {"onExitButtonClicked", kExit}});
        b.handlers({{"onSkipButtonClicked", &MainUi::skip}});
        b.embeds<HeroGrowthListPanel, RewardListPanel, UpgradeButton, control::PlayerLevel,
                 control::Buttons<kSceneButtons>>();
    }
    std::function<void(int)> buttonCallback;
    /// Called when the animations of all heroes have ended.
    std::function<void()> finishedCallback;

    void onLayoutLoaded();
    void setViewMode(ResultViewMode mode);
    void setBattleResult(const user_data::ReplayData& battle);
    void enableButtons(bool enabled);
    void displayNextItem() { rewardListPanel_->displayNextItem(); }
    void setDisplayItemCallback(std::function<void()> told) { rewardListPanel_->displayItemCallback = std::move(told); }
    engine::Node* exitButton() const { return exitButton_.get(); }

private:
    void skip() { heroListPanel_->skip(); }
    void showPlayer();
    void showWayOut(bool shown);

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
    engine::Ref<engine::ProgressBar> experienceBar_;  // replaces `playerExperienceBar_`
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
    static void bind(Binding<UpgradeGuideUi>& b) {
        b.members({BOUND(particleSystem_)});
        b.codes(&UpgradeGuideUi::closeWithReason, {{"onGotoFormationButtonClicked", kFormation},
                                                   {"onGotoEquipmentButtonClicked", kEquipment},
                                                   {"onGotoHeroButtonClicked", kHeroes},
                                                   {"onGotoShopButtonClicked", kShop},
                                                   {"onExitButtonClicked", kClosed}});
        b.embeds<control::Buttons<kPopupControls>>();
    }
    void onEnter() override;

private:
    Owned<engine::Particles> particleSystem_;
};

using UpgradeGuidePanel = control::popup_panel::DefaultPanel<UpgradeGuideUi, kPopups>;

}  // namespace qorv::scene::battle_result
