// The monthly card activity: the player buys the card with real money and then receives diamonds every day.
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
    static void bind(Binding<MonthlyBonusUi>& b) {
        b.members({BOUND(particleSystem_), BOUND(takeButton_), BOUND(rechargeButton_), BOUND(priceNode_),
                   BOUND(extraNode_), BOUND(bonusLabel_), BOUND(statusLabel_)});
        b.codes(&MonthlyBonusUi::closeWithReason, {{"onExitButtonClicked", 0}});
        b.embeds<ActionButton, control::Buttons<kActivityButtons>>();
    }
    std::function<void(unsigned button)> buttonCallback;

    void onLayoutLoaded();
    void onEnter() override;
    void refresh();

private:
    Owned<engine::Particles> particleSystem_;
    Owned<ActionButton> takeButton_, rechargeButton_;
    Owned<engine::Node> priceNode_, extraNode_;
    /// The card's price, and the total number of diamonds that the player receives for it.
    engine::Ref<control::LabelAtlasWithKerning> priceLabel_, extraLabel_;
    Owned<engine::TextLabel> bonusLabel_, statusLabel_;
};

class MonthlyBonusPanel : public HubPanel<MonthlyBonusUi> {
public:
    bool init() override;
    void refresh() override { view()->refresh(); }

private:
    using MonthlyCardUse = net::remote_api::contract::game::activity::MonthlyCardUse;

    void onButtonClicked(unsigned button);
    void handleMonthlyCardUse(const MonthlyCardUse& answer);
    void charge();
};

}  // namespace qorv::scene::activity::monthly_bonus
