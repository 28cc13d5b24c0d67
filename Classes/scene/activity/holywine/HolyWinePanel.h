// The holy wine activity (limited-time event): the player can drink wine to restore energy, once in each of the day's
// time slots.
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
    static void bind(Binding<HolyWineUi>& binding) {
        binding.members({LAYOUT_MEMBER(button1_), LAYOUT_MEMBER(button2_), LAYOUT_MEMBER(button3_),
                         LAYOUT_MEMBER(hoursLabel1_), LAYOUT_MEMBER(hoursLabel2_), LAYOUT_MEMBER(hoursLabel3_)});
        binding.buttonHandlers(&HolyWineUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<ActionButton, control::Buttons<TouchPriority::kActivityButtons>>();
    }
    std::function<void(unsigned timeSlotIndex)> buttonClickedCallback;

    void onLayoutLoaded();
    void refresh();
    /// Returns whether the player can drink the wine now: the device's time is within the time slot, and the player
    /// hasn't drunk in this time slot yet.
    static bool available(unsigned timeSlotIndex);

private:
    Owned<ActionButton> button1_, button2_, button3_;
    Owned<engine::TextLabel> hoursLabel1_, hoursLabel2_, hoursLabel3_;
};

class HolyWinePanel : public HubPanel<HolyWineUi> {
public:
    bool init() override;
    void refresh() override { view()->refresh(); }

private:
    void onButtonClicked(unsigned timeSlotIndex);
    void handleHolyWineDrink(const net::remote_api::contract::game::activity::HolyWineDrink& response);
};

}  // namespace qorv::scene::activity::holywine
