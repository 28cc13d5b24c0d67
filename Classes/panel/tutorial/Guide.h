#pragma once
#include "engine/ScrollView.h"
#include "panel/tutorial/TutorialSteps.h"

namespace qorv::panel::tutorial {

/// Shows the steps of the tutorial in a scene, one at a time. A step points at a control that the player should tap,
/// such as a button. It first waits until the control is visible and has stopped moving. During this time, the player
/// can only touch message boxes. Then the step is shown, and only the control responds to touches. The scroll views
/// that contain the control are locked.
///
/// A step ends when one of these things happens:
/// - The control disappears after the player has tapped it, for example because another screen opens.
/// - The player has tapped the control, but the action is impossible or was cancelled.
/// - The control doesn't appear within a few seconds.
/// - `endStep` is called, or another step is shown.
class Guide : public engine::Node {
public:
    /// Function that returns the controls that a step points to, or an empty list if any of them doesn't exist yet.
    using Controls = std::function<std::vector<engine::Node*>()>;

    /// Returns the guide of the scene that contains `node`. Creates it if necessary.
    static Guide& of(engine::Node* node);
    /// Call this function when an action is impossible or the player cancels it. If the player started the action by
    /// tapping the control of the current step, the step ends.
    static void onActionFailed();

    ~Guide() override;

    /// Shows a step that points at one or more controls.
    template <class Ui>
    void show(Controls controls) {
        createStep<Ui>(std::move(controls), {});
    }
    template <class Ui>
    void show(engine::Node* control) {
        show<Ui>([weakControl = engine::Weak(control)]() -> std::vector<engine::Node*> {
            const auto node = weakControl.lock();
            return node ? std::vector{node.get()} : std::vector<engine::Node*>();
        });
    }
    /// Shows a step that only consists of messages. Calls `onClosed` when the player has read all of them.
    template <class Ui>
    void showMessages(std::function<void()> onClosed = {}) {
        const Controls noControls;
        createStep<Ui>(noControls, std::move(onClosed));
    }
    void endStep();

    /// Returns whether a step is shown or is waiting for its control.
    bool hasStep() const { return panel_ != nullptr; }

private:
    using Panel = control::LayerWithTouchPriority<TouchPriority::kTutorials>;

    template <class Ui>
    void createStep(Controls controls, std::function<void()> onClosed) {
        endStep();
        auto* const panel = createNode<TutorialPanel<Ui>>();
        if (!panel) return safeCallFunction(onClosed);  // the layout is missing: skip the step
        panel->closedCallback = [this, onClosed](int) {
            endStep();
            safeCallFunction(onClosed);
        };
        startStep(panel, panel->view(), std::move(controls));
    }
    void startStep(Panel* panel, TutorialUi* view, Controls controls);
    void checkControls(float seconds);
    void showPanel(const std::vector<engine::Node*>& controls);
    void hidePanel();
    void scrollToAndLock(engine::Node* control);
    void setTouchesBlocked(bool blocked);

    Owned<Panel> panel_;
    TutorialUi* view_ = nullptr;  // the view of `panel_`
    Controls controls_;
    std::vector<engine::Rect> controlAreas_;  // in screen coordinates
    std::vector<engine::Weak<engine::ScrollView>> lockedScrollViews_;
    Owned<Panel> blocker_;
    float waitingSeconds_ = 0;  // how long the step has waited for its controls
    bool isControlTouched_ = false;
};

}  // namespace qorv::panel::tutorial
