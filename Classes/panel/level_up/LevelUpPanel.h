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
    enum CloseReason { kSeen = 10 };

    static constexpr auto kClass = "panel::level_up::LevelUpUi";
    static constexpr auto kLayout = "interface/%s/level_up_panel/level_up_ui";
    static void bind(Binding<LevelUpUi>& b) {
        b.members({BOUND(titleLabel_), BOUND(formationCapacityLabel_), BOUND(maxEnergyLabel_), BOUND(rewardCoinLabel_),
                   BOUND(rewardDiamondLabel_), BOUND(particleSystem_)});
        b.embeds<control::Buttons<kPopupControls>>();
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
class LevelUpPanel : public control::popup_panel::DefaultPanel<LevelUpUi, kPopups> {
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
