#pragma once
#include "control/popup_panel/DefaultPanel.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::scene::activity {

/// Interface through which the activity hub updates its panels.
class Refreshable {
public:
    virtual ~Refreshable() = default;
    /// Updates the displayed data, for example the player's currencies. Called whenever the panel appears, and when the
    /// hub has received new data while the panel is open.
    virtual void refresh() = 0;
    /// Called before the hub reopens the panel after a battle that the player started from it. The panel can then
    /// appear as if it had stayed open.
    virtual void comeBack() {}
};

/// Base class of the panels that the activity hub opens. A panel is created when the player first taps its tile, and
/// keeps its state until the hub closes. After its server calls, it stores the new state of its activity in the
/// `ActivityDataManager`. When the panel closes, the hub updates the badges from that data.
template <class Ui>
class HubPanel : public control::popup_panel::DefaultPanel<Ui, kActivityPanels>,
                 public panel::message_box::MessageBoxContainer,
                 public Refreshable {
public:
    HubPanel() : MessageBoxContainer(this) {}
    void onEnter() override {
        control::popup_panel::DefaultPanel<Ui, kActivityPanels>::onEnter();
        refresh();
    }
};

}  // namespace qorv::scene::activity
