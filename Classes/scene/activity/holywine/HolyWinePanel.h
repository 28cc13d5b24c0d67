// The holy wine activity: at certain hours of the day, the player can drink a cup of wine to restore energy.
#pragma once
#include "scene/activity/ActionButton.h"
#include "scene/activity/HubPanel.h"

namespace qorv::net::remote_api::contract::game::activity {
struct HolyWineDrink;
}

namespace qorv::scene::activity::holywine {

class HolyWineUi : public control::popup_panel::PopupView<HolyWineUi> {
public:
    static constexpr auto kClass = "scene::activity::holywine::HolyWineUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/holywine/holywine_ui";
    static void bind(Binding<HolyWineUi>& b) {
        b.members({BOUND(button1_), BOUND(button2_), BOUND(button3_), BOUND(hoursLabel1_), BOUND(hoursLabel2_),
                   BOUND(hoursLabel3_)});
        b.codes(&HolyWineUi::closeWithReason, {{"onExitButtonClicked", 0}});
        b.embeds<ActionButton, control::Buttons<kActivityButtons>>();
    }
    std::function<void(unsigned index)> buttonClickedCallback;

    void onLayoutLoaded();
    void refresh();
    /// Returns whether the player can drink the wine now. The device's current time must be within the time slot at
    /// `index`, and the player must not have drunk any wine in this time slot yet.
    static bool available(unsigned index);

private:
    Owned<ActionButton> button1_, button2_, button3_;
    Owned<engine::TextLabel> hoursLabel1_, hoursLabel2_, hoursLabel3_;
};

class HolyWinePanel : public HubPanel<HolyWineUi> {
public:
    bool init() override;
    void refresh() override { view()->refresh(); }

private:
    void onButtonClicked(unsigned index);
    void handleHolyWineDrink(const net::remote_api::contract::game::activity::HolyWineDrink& answer);
};

}  // namespace qorv::scene::activity::holywine
