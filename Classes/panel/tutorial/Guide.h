// Holds the tutorial step of a scene: it comes with its control, points at it, and goes with it.
#pragma once
#include "engine/ScrollView.h"
#include "panel/tutorial/TutorialSteps.h"

namespace qorv::panel::tutorial {

/// One step at a time. Until its control is there and stands still, nothing below the message boxes can be touched;
/// then only the control answers, and the lists that hold it stand still. The step goes when its owner ends it or shows
/// the next one, when the control does not come, and when it was tapped and that was refused.
class Guide : public engine::Node {
public:
    /// The controls that a step points at, as they are now; empty while one of them is not there yet.
    using Controls = std::function<std::vector<engine::Node*>()>;

    /// That of the node's scene.
    static Guide& of(engine::Node* node);
    /// What the player has tapped does not happen: his call was given up, or something is missing.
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
    /// A step that only tells something. `closed` is told after the last tap.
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
        if (!panel) return safeCallFunction(closed);  // without its layout the game goes on without the step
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
    TutorialUi* view_ = nullptr;  // the panel's
    Controls controls_;
    std::vector<engine::Rect> places_;  // of the controls, on the stage
    std::vector<engine::Weak<engine::ScrollView>> held_;
    Owned<Panel> blocker_;
    float waited_ = 0;
    bool touched_ = false;
};

}  // namespace qorv::panel::tutorial
