#pragma once
#include "control/popup_panel/DefaultPanel.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::scene::activity {

/// Interface through which the activity hub updates its panels. A panel is the popup of one activity (limited-time
/// event).
class Refreshable {
public:
    virtual ~Refreshable() = default;
    /// Updates the displayed data, for example the player's currencies. Called whenever the panel appears, and when the
    /// hub receives new data while the panel is open.
    virtual void refresh() = 0;
    /// Called before the hub reopens the panel after a battle, so that the panel can skip its opening animation.
    virtual void prepareForReturn() {}
};

/// Base class of the panels that the activity hub opens. The hub creates a panel when the player first taps its tile,
/// and the panel keeps its state until the hub closes. After a server call, the panel stores the activity's new state
/// in `ActivityDataManager`. When the panel closes, the hub uses this data to update the badges.
template <class Ui>
class HubPanel : public control::popup_panel::DefaultPanel<Ui, TouchPriority::kActivityPanels>,
                 public panel::message_box::MessageBoxContainer,
                 public Refreshable {
public:
    HubPanel() : MessageBoxContainer(this) {}
    void onEnter() override {
        control::popup_panel::DefaultPanel<Ui, TouchPriority::kActivityPanels>::onEnter();
        refresh();
    }
};

}  // namespace qorv::scene::activity
