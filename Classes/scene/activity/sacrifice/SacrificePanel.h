// The soul sacrifice activity (limited-time event): the player can make a few free sacrifices per day, and receives a
// reward for each one.
#pragma once
#include "scene/activity/ActionButton.h"
#include "scene/activity/HubPanel.h"

namespace qorv::net::remote_api::contract::game::activity {
struct SoulSacrifice;
}

namespace qorv::scene::activity::sacrifice {

class SacrificeUi : public control::popup_panel::PopupView<SacrificeUi> {
public:
    static constexpr auto kClass = "scene::activity::sacrifice::SacrificeUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/sacrifice/sacrifice_ui";
    static void bind(Binding<SacrificeUi>& binding) {
        binding.members({LAYOUT_MEMBER(timesLabel_), LAYOUT_MEMBER(button_)});
        binding.buttonHandlers(&SacrificeUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<ActionButton, control::Buttons<TouchPriority::kActivityButtons>>();
    }
    std::function<void()> buttonClickedCallback;

    void onLayoutLoaded();
    void refresh();

private:
    Owned<engine::TextLabel> timesLabel_;
    Owned<ActionButton> button_;
};

class SacrificePanel : public HubPanel<SacrificeUi> {
public:
    bool init() override;
    void refresh() override { view()->refresh(); }

private:
    void handleSoulSacrifice(const net::remote_api::contract::game::activity::SoulSacrifice& response);
};

}  // namespace qorv::scene::activity::sacrifice
