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
    static void bind(Binding<HolyWineUi>& binding) {
        binding.members({LAYOUT_MEMBER(button1_), LAYOUT_MEMBER(button2_), LAYOUT_MEMBER(button3_),
                         LAYOUT_MEMBER(hoursLabel1_), LAYOUT_MEMBER(hoursLabel2_), LAYOUT_MEMBER(hoursLabel3_)});
        binding.buttonHandlers(&HolyWineUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<ActionButton, control::Buttons<TouchPriority::kActivityButtons>>();
    }
    std::function<void(unsigned timeSlotIndex)> buttonClickedCallback;

    void onLayoutLoaded();
    void refresh();
    /// Returns whether the player can drink the wine now. The device's current time must be within the time slot, and
    /// the player must not have drunk any wine in this time slot yet.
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
