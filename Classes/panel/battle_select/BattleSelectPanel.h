// Popup in which the player chooses between two game modes: the campaign and the blood battle (a daily series of
// increasingly difficult fights).
#pragma once
#include "control/NavigateButton.h"
#include "control/popup_panel/DefaultPanel.h"
#include "engine/Text.h"

namespace qorv::panel::battle_select {

enum CloseReason { kExit, kCampaign, kBloodBattle };

/// Button for the blood battle. While the blood battle is locked, the button shows the player level that unlocks it.
class BattleButton : public LayoutWidget<BattleButton, control::NavigateButton> {
public:
    static constexpr auto kClass = "panel::battle_select::BattleButton";
    static void bind(Binding<BattleButton>& binding) {
        binding.members({LAYOUT_MEMBER(availableLevelLabel_)});
        binding.buttonHandlers(&BattleButton::clickCallback, {{"onClicked", kBloodBattle}});
        binding.widgetClasses<control::Buttons<TouchPriority::kPopupControls>>();
    }
    std::function<void(int)> clickCallback;
    void onLayoutLoaded();

private:
    Owned<engine::TextLabel> availableLevelLabel_;
};

class BattleSelectUi : public control::popup_panel::PopupView<BattleSelectUi> {
public:
    static constexpr auto kClass = "panel::battle_select::BattleSelectUi";
    static constexpr auto kLayout = "interface/%s/battle_select_panel/battle_select_ui";
    static void bind(Binding<BattleSelectUi>& binding) {
        binding.members(
            {LAYOUT_MEMBER(campaignButton_), LAYOUT_MEMBER(bloodBattleButton_), LAYOUT_MEMBER(exitButton_)});
        binding.buttonHandlers(&BattleSelectUi::closeWithReason,
                               {{"onExitButtonClicked", kExit}, {"onCampaignButtonClicked", kCampaign}});
        binding.widgetClasses<BattleButton, control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded();
    /// Plays the unlock animation of the blood battle's button, then calls `onUnlocked`.
    void unlockBloodBattle(std::function<void()> onUnlocked) { bloodBattleButton_->unlock(std::move(onUnlocked)); }
    /// Returns the button that closes the popup with `reason`.
    engine::Node* buttonForReason(int reason) const;

private:
    Owned<engine::Node> campaignButton_;
    Owned<BattleButton> bloodBattleButton_;
    Owned<engine::Node> exitButton_;
};

class BattleSelectPanel : public control::popup_panel::DefaultPanel<BattleSelectUi, TouchPriority::kPopups> {
public:
    void unlockBloodBattle(std::function<void()> onUnlocked) { view()->unlockBloodBattle(std::move(onUnlocked)); }
};

}  // namespace qorv::panel::battle_select
