// Shows the tutorial steps of a scene. A step points at a control, and appears and disappears together with it.
#pragma once
#include "engine/ScrollView.h"
#include "panel/tutorial/TutorialSteps.h"

namespace qorv::panel::tutorial {

/// Shows one step at a time. At first, the step waits until its control has appeared and stopped moving; until then,
/// the player can only touch message boxes. Then only the control responds, and the scroll views that contain it are
/// locked. The step ends when its owner calls `end` or shows another step, when the control doesn't appear within a few
/// seconds, or when the player has tapped the control but the action was refused.
class Guide : public engine::Node {
public:
    /// Returns the controls that a step points at. Returns an empty list if one of them doesn't exist yet.
    using Controls = std::function<std::vector<engine::Node*>()>;

    /// Returns the guide of the node's scene. Creates it if necessary.
    static Guide& of(engine::Node* node);
    /// Ends the step if the player has tapped its control, but the action isn't possible or was cancelled.
    static void refuse();

    ~Guide() override;

    template <class Ui>
    void show(Controls controls) {
        begin<Ui>(std::move(controls), {});
    }
    template <class Ui>
    void show(engine::Node* control) {
        show<Ui>([held = engine::Weak(control)]() -> std::vector<engine::Node*> {
            const auto node = held.lock();
            return node ? std::vector{node.get()} : std::vector<engine::Node*>();
        });
    }
    /// Shows a step that only consists of messages. Calls `closed` when the player has tapped the last one.
    template <class Ui>
    void tell(std::function<void()> closed = {}) {
        begin<Ui>({}, std::move(closed));
    }
    void end();

    /// Whether a step is shown, or waits for its control.
    bool isBusy() const { return panel_ != nullptr; }

private:
    using Panel = control::LayerWithTouchPriority<kTutorials>;

    template <class Ui>
    void begin(Controls controls, std::function<void()> closed) {
        end();
        auto* const panel = createNode<TutorialPanel<Ui>>();
        if (!panel) return safeCallFunction(closed);  // if the layout is missing, skips the step
        panel->closedCallback = [this, closed](int) {
            end();
            safeCallFunction(closed);
        };
        take(panel, panel->view(), std::move(controls));
    }
    void take(Panel* panel, TutorialUi* view, Controls controls);
    void watch(float seconds);
    void present(const std::vector<engine::Node*>& controls);
    void withdraw();
    void hold(engine::Node* control);
    void block(bool blocked);

    Owned<Panel> panel_;
    TutorialUi* view_ = nullptr;  // the view of `panel_`
    Controls controls_;
    std::vector<engine::Rect> places_;  // areas of the controls in stage coordinates
    std::vector<engine::Weak<engine::ScrollView>> held_;
    Owned<Panel> blocker_;
    float waited_ = 0;
    bool touched_ = false;
};

}  // namespace qorv::panel::tutorial
