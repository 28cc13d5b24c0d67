// Popup that announces the player's new level and its rewards.
#pragma once
#include "control/popup_panel/DefaultPanel.h"
#include "engine/Particles.h"
#include "engine/Text.h"

namespace qorv::pb::entity::game::user_data {
class PlayerUpgradeEventData;
}

namespace qorv::panel::level_up {

class LevelUpUi : public control::popup_panel::PopupView<LevelUpUi> {
public:
    enum CloseReason { kClosedByPlayer = 10 };

    static constexpr auto kClass = "panel::level_up::LevelUpUi";
    static constexpr auto kLayout = "interface/%s/level_up_panel/level_up_ui";
    static void bind(Binding<LevelUpUi>& binding) {
        binding.members({LAYOUT_MEMBER(titleLabel_), LAYOUT_MEMBER(formationCapacityLabel_),
                         LAYOUT_MEMBER(maxEnergyLabel_), LAYOUT_MEMBER(rewardCoinLabel_),
                         LAYOUT_MEMBER(rewardDiamondLabel_), LAYOUT_MEMBER(particleSystem_)});
        binding.widgetClasses<control::Buttons<TouchPriority::kPopupControls>>();
    }
    void setUpgradeData(const pb::entity::game::user_data::PlayerUpgradeEventData& data);
    void onEnter() override;
    void onEnterTransitionFinished() override;
    void close();

private:
    Owned<engine::TextLabel> titleLabel_;
    Owned<engine::TextLabel> formationCapacityLabel_;
    Owned<engine::TextLabel> maxEnergyLabel_;
    Owned<engine::TextLabel> rewardCoinLabel_;
    Owned<engine::TextLabel> rewardDiamondLabel_;
    Owned<engine::Particles> particleSystem_;
};

/// Panel that closes when the player taps anywhere.
class LevelUpPanel : public control::popup_panel::DefaultPanel<LevelUpUi, TouchPriority::kPopups> {
public:
    void setUpgradeData(const pb::entity::game::user_data::PlayerUpgradeEventData& data) {
        view()->setUpgradeData(data);
    }
    bool onTouchBegan(const engine::Touch&) override {
        view()->close();
        return true;
    }
};

}  // namespace qorv::panel::level_up
