#pragma once
#include "control/TouchPriority.h"

namespace qorv::scene::activity {

/// Small button in an activity panel, for example to collect a reward. A view can contain several of these buttons;
/// each one passes its index to its click callback.
class ActionButton : public LayoutWidget<ActionButton> {
public:
    using ClickedCallback = std::function<void(unsigned index)>;

    static constexpr auto kClass = "scene::activity::ActionButton";
    static void bind(Binding<ActionButton>& binding) {
        binding.members({LAYOUT_MEMBER(button_)}).handlers({{"onButtonClicked", &ActionButton::reportClick}});
        binding.widgetClasses<control::Buttons<TouchPriority::kActivityButtons>>();
    }
    void onLayoutLoaded(unsigned index, ClickedCallback clickedCallback);
    void onEnter() override;

    /// Enables or disables the button and updates its text.
    void setAvailable(bool available);
    bool isAvailable() const { return isAvailable_; }

private:
    void reportClick() { safeCallFunction(clickedCallback_, index_); }
    void updateAppearance();

    unsigned index_ = -1;
    bool isAvailable_ = false;
    ClickedCallback clickedCallback_;
    Owned<engine::Button> button_;
};

}  // namespace qorv::scene::activity
