// Popup with the player's detailed status: experience, team, and the time until energy and morale have recovered.
#pragma once
#include "control/ExperienceBar.h"
#include "control/popup_panel/DefaultPanel.h"
#include "net/BackgroundSyncClient.h"

namespace qorv::panel::player_status {

enum PlayerStatusCloseReason { kExit, kCharge };

/// View of the player status popup. Updates energy, morale and their recovery times automatically.
class PlayerStatusUi : public control::popup_panel::PopupView<PlayerStatusUi> {
public:
    static constexpr auto kClass = "panel::player_status::PlayerStatusUi";
    static constexpr auto kLayout = "interface/%s/player_status_panel/player_status_ui";
    static void bind(Binding<PlayerStatusUi>& binding) {
        binding.members({LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(formationCapacityLabel_),
                         LAYOUT_MEMBER(furyLevelLabel_), LAYOUT_MEMBER(energyLabel_),
                         LAYOUT_MEMBER(recoverEnergyLabel_), LAYOUT_MEMBER(fullRecoverEnergyLabel_),
                         LAYOUT_MEMBER(moraleLabel_), LAYOUT_MEMBER(recoverMoraleLabel_),
                         LAYOUT_MEMBER(fullRecoverMoraleLabel_), LAYOUT_MEMBER(coinLabel_),
                         LAYOUT_MEMBER(diamondLabel_), LAYOUT_MEMBER(experienceBar_), LAYOUT_MEMBER(currentExperience_),
                         LAYOUT_MEMBER(nextLevelExperience_), LAYOUT_MEMBER(level_), LAYOUT_MEMBER(vipLabel_)});
        binding.buttonHandlers(&PlayerStatusUi::closeWithReason,
                               {{"onExitButtonClicked", kExit}, {"onChargeButtonClicked", kCharge}});
        binding.widgetClasses<control::PlayerLevel, control::VipLabel,
                              control::Buttons<TouchPriority::kActivityButtons>>();
    }
    void onLayoutLoaded();
    void onEnter() override;
    void refresh();

private:
    /// Updates energy, morale and their recovery times.
    void updateData(float);

    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> formationCapacityLabel_;
    Owned<engine::TextLabel> furyLevelLabel_;
    Owned<engine::TextLabel> energyLabel_;
    Owned<engine::TextLabel> recoverEnergyLabel_;
    Owned<engine::TextLabel> fullRecoverEnergyLabel_;
    Owned<engine::TextLabel> moraleLabel_;
    Owned<engine::TextLabel> recoverMoraleLabel_;
    Owned<engine::TextLabel> fullRecoverMoraleLabel_;
    Owned<engine::TextLabel> coinLabel_;
    Owned<engine::TextLabel> diamondLabel_;
    Owned<engine::Sprite> experienceBar_;
    Owned<engine::Node> currentExperience_;
    Owned<engine::Node> nextLevelExperience_;
    Owned<control::PlayerLevel> level_;
    Owned<control::VipLabel> vipLabel_;
    control::ExperienceBar experienceDisplay_;
};

class PlayerStatusPanel : public control::popup_panel::DefaultPanel<PlayerStatusUi, TouchPriority::kActivityPanels>,
                          private net::BackgroundSyncClient::Delegate {
public:
    void onEnter() override;
    void onExit() override;

private:
    void onDataSynchronized(const net::BackgroundSyncClient::SyncData&) override { view()->refresh(); }
};

}  // namespace qorv::panel::player_status
