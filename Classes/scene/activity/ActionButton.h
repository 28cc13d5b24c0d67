#pragma once
#include "control/TouchPriority.h"

namespace qorv::scene::activity {

/// Small button in an activity panel, for example to collect a reward. A view can contain several of these buttons;
/// each one passes its index to its click callback.
class ActionButton : public LayoutWidget<ActionButton> {
public:
    using ClickedCallback = std::function<void(unsigned index)>;

    static constexpr auto kClass = "scene::activity::ActionButton";
    static void bind(Binding<ActionButton>& b) {
        b.members({BOUND(button_)}).handlers({{"onButtonClicked", &ActionButton::click}});
        b.embeds<control::Buttons<kActivityButtons>>();
    }
    void onLayoutLoaded(unsigned index, ClickedCallback clicked);
    void onEnter() override;

    /// Enables or disables the button and updates its text.
    void setAvailable(bool available);
    bool isAvailable() const { return isAvailable_; }

private:
    void click() { safeCallFunction(clicked_, index_); }
    void show();

    unsigned index_ = -1;
    bool isAvailable_ = false;
    ClickedCallback clicked_;
    Owned<engine::Button> button_;
};

}  // namespace qorv::scene::activity
