#pragma once
#include "control/Decorations.h"
#include "control/ExperienceBar.h"
#include "control/NumberLabels.h"
#include "control/TouchPriority.h"

namespace qorv::control {

/// Status bar at the top of the town and campaign screens: name, level, experience, energy, morale and currencies.
/// Updates all values every second.
class PlayerInformationBar : public LayoutWidget<PlayerInformationBar> {
public:
    enum Button { kInformation, kEnergy, kMorale, kDiamond, kVip, kCoin };

    static constexpr auto kClass = "control::PlayerInformationBar";
    static void bind(Binding<PlayerInformationBar>& binding) {
        binding.members({LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(currentEnergyLabel_), LAYOUT_MEMBER(maxEnergyLabel_),
                         LAYOUT_MEMBER(currentMoraleLabel_), LAYOUT_MEMBER(maxMoraleLabel_), LAYOUT_MEMBER(coinLabel_),
                         LAYOUT_MEMBER(diamondLabel_), LAYOUT_MEMBER(experienceBarNode_), LAYOUT_MEMBER(experienceBar_),
                         LAYOUT_MEMBER(currentExperience_), LAYOUT_MEMBER(nextLevelExperience_), LAYOUT_MEMBER(level_),
                         LAYOUT_MEMBER(vipLabel_)});
        binding.buttonHandlers(&PlayerInformationBar::buttonCallback, {{"onButtonClicked", kInformation},
                                                                       {"onEnergyButtonClicked", kEnergy},
                                                                       {"onMoraleButtonClicked", kMorale},
                                                                       {"onDiamondButtonClicked", kDiamond},
                                                                       {"onVipButtonClicked", kVip},
                                                                       {"onCoinButtonClicked", kCoin}});
        binding.widgetClasses<PlayerLevel, VipLabel, AutoAnimateNode, Buttons<TouchPriority::kSceneButtons>>();
    }

    /// Called when the player taps a button. `button` is a value of `Button`.
    std::function<void(int button)> buttonCallback;

    void onLayoutLoaded();
    void refresh();
    void onEnter() override;

private:
    /// Called every second: energy and morale recover over time, and payments can be credited at any time.
    void updateData(float) { refresh(); }

    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> currentEnergyLabel_;
    Owned<engine::TextLabel> maxEnergyLabel_;
    Owned<engine::TextLabel> currentMoraleLabel_;
    Owned<engine::TextLabel> maxMoraleLabel_;
    Owned<engine::TextLabel> coinLabel_;
    Owned<engine::TextLabel> diamondLabel_;
    Owned<engine::Node> experienceBarNode_;
    Owned<engine::Sprite> experienceBar_;
    Owned<engine::Node> currentExperience_;
    Owned<engine::Node> nextLevelExperience_;
    Owned<PlayerLevel> level_;
    Owned<VipLabel> vipLabel_;

    ExperienceBar experienceDisplay_;
};

}  // namespace qorv::control
