// Popup for the monthly card: the player buys the card with real money and can then claim diamonds every day.
#pragma once
#include "control/NumberLabels.h"
#include "engine/Particles.h"
#include "scene/activity/ActionButton.h"
#include "scene/activity/HubPanel.h"

namespace qorv::net::remote_api::contract::game::activity {
struct MonthlyCardUse;
}

namespace qorv::scene::activity::monthly_bonus {

enum Button { kTake, kRecharge };

class MonthlyBonusUi : public control::popup_panel::PopupView<MonthlyBonusUi> {
public:
    static constexpr auto kClass = "scene::activity::monthly_bonus::MonthlyBonusUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/monthly_bonus/monthly_bonus_ui";
    static void bind(Binding<MonthlyBonusUi>& binding) {
        binding.members({LAYOUT_MEMBER(particleSystem_), LAYOUT_MEMBER(takeButton_), LAYOUT_MEMBER(rechargeButton_),
                         LAYOUT_MEMBER(priceNode_), LAYOUT_MEMBER(extraNode_), LAYOUT_MEMBER(bonusLabel_),
                         LAYOUT_MEMBER(statusLabel_)});
        binding.buttonHandlers(&MonthlyBonusUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<ActionButton, control::Buttons<TouchPriority::kActivityButtons>>();
    }
    std::function<void(unsigned button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refresh();

private:
    Owned<engine::Particles> particleSystem_;
    Owned<ActionButton> takeButton_, rechargeButton_;
    Owned<engine::Node> priceNode_, extraNode_;
    /// The card's price, and the total number of diamonds that it gives the player.
    engine::Ref<control::LabelAtlasWithKerning> priceLabel_, totalDiamondsLabel_;
    Owned<engine::TextLabel> bonusLabel_, statusLabel_;
};

class MonthlyBonusPanel : public HubPanel<MonthlyBonusUi> {
public:
    bool init() override;
    void refresh() override { view()->refresh(); }

private:
    using MonthlyCardUse = net::remote_api::contract::game::activity::MonthlyCardUse;

    void onButtonClicked(unsigned button);
    void handleMonthlyCardUse(const MonthlyCardUse& response);
    void charge();
};

}  // namespace qorv::scene::activity::monthly_bonus
