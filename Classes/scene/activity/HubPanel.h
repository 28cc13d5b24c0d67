// The base of the activity hub's panels.
#pragma once
#include "control/popup_panel/DefaultPanel.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::scene::activity {

/// What the hub asks of each panel.
class Refreshed {
public:
    virtual ~Refreshed() = default;
    /// Reads purse and caches anew. Asked whenever the panel is shown, also when it comes back from under another
    /// scene, and when the hub has heard news while it stands open, as after a top-up.
    virtual void refresh() = 0;
    /// Before it is shown to a player whose battle has led away from it: for him it was open all the time.
    virtual void comeBack() {}
};

/// Made at the first tap of its tile and kept as long as the hub, with its state. What its calls have changed it writes
/// into the `ActivityDataManager`, from which the hub reads the badges once the panel has closed.
template <class Ui>
class HubPanel : public control::popup_panel::DefaultPanel<Ui, kActivityPanels>,
                 public panel::message_box::MessageBoxContainer,
                 public Refreshed {
public:
    HubPanel() : MessageBoxContainer(this) {}
    void onEnter() override {
        control::popup_panel::DefaultPanel<Ui, kActivityPanels>::onEnter();
        refresh();
    }
};

}  // namespace qorv::scene::activity
