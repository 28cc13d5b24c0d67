// The small button by which an activity's reward is taken.
#pragma once
#include "control/TouchPriority.h"

namespace qorv::scene::activity {

/// A view has several of them, and tells them apart by their index.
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

    /// What is not available stands there as taken, and does not answer.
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
