// Touch priorities, and engine controls with a fixed touch priority.
#pragma once
#include <climits>

#include "engine/Button.h"
#include "engine/ScrollView.h"
#include "utility/Binding.h"

namespace qorv {

/// Order in which nodes receive a touch, lowest value first: the layer that blocks all touches, message boxes, the
/// tutorial, popups from top to bottom, and the scene. Each modal layer comes directly after the controls that it
/// contains. These values only order nodes that are covered by the same number of modal layers: nodes above a modal
/// layer always receive touches before the nodes below it.
struct TouchPriority {
    enum : int {
        kSwallower = INT_MIN,
        kMessageBoxButtons = INT_MIN + 3,
        kMessageBoxes = INT_MIN + 4,
        kTutorialButtons = INT_MIN + 7,
        kTutorials = INT_MIN + 8,
        kSecondPopupControls = INT_MIN + 11,
        kSecondPopups = INT_MIN + 12,
        kPopupControls = INT_MIN + 15,
        kPopups = INT_MIN + 16,
        kActivityPopupControls = INT_MIN + 19,
        kActivityPopups = INT_MIN + 20,
        kActivityMainButtons = INT_MIN + 21,
        kActivityButtons = INT_MIN + 22,
        kActivityLists = INT_MIN + 23,
        kActivityPanels = INT_MIN + 24,
        kSceneButtons = -1,
        kSceneScrollViews = 0,
        kDefaultButtons = 1,  // the engine's default
        kSceneLists = 2,
    };
};

namespace control {

/// Modal layer. It claims all touches that its controls don't handle, so that the player can't touch anything below it.
template <int TP>
class LayerWithTouchPriority : public engine::Layer {
public:
    bool init() override {
        if (!Layer::init()) return false;
        setTouchPriority(TP);
        setTouchEnabled(true);
        setModal(true);
        return true;
    }
    bool onTouchBegan(const engine::Touch&) override { return true; }
};

using TouchSwallower = LayerWithTouchPriority<TouchPriority::kSwallower>;

/// Engine control with a fixed touch priority. Layout files use the same class name for every priority: the view that
/// loads a layout registers this name with the priority that it needs.
template <class Control, int TP>
class WithTouchPriority : public Control {
public:
    bool init() override {
        if (!Control::init()) return false;
        this->setTouchPriority(TP);
        return true;
    }
};

template <int TP>
class ControlButtonWithTouchPriority : public WithTouchPriority<engine::Button, TP> {
public:
    static ControlButtonWithTouchPriority* create() { return createNode<ControlButtonWithTouchPriority>(); }
    static void registerToNodeLoader(engine::LoaderLibrary& library) {
        library.registerClass("control::ControlButtonWithTouchPriority", &create);
    }
};

template <int TP>
class ScrollViewWithTouchPriority : public WithTouchPriority<engine::ScrollView, TP> {
public:
    static ScrollViewWithTouchPriority* create() { return createNode<ScrollViewWithTouchPriority>(); }
    static void registerToNodeLoader(engine::LoaderLibrary& library) {
        library.registerClass("control::ScrollViewWithTouchPriority", &create);
    }
};

/// Base class for scroll view content that handles taps itself. The scroll view forwards touches to it.
class TouchableContainer : public engine::Node {
public:
    std::function<void(engine::Size)> sizeChangedCallback;

    virtual void beginTouch(const engine::Touch& touch) = 0;
    /// Called when the finger moves, unless the movement scrolls the view.
    virtual void moveTouch(const engine::Touch& touch) { (void)touch; }
    /// Called when the player starts to scroll, or when the touch is cancelled. May be called several times for one
    /// touch.
    virtual void cancelTouch() = 0;
    /// Called when the finger is lifted, even if it has left the content or `cancelTouch` has already been called.
    virtual void endTouch(const engine::Touch& touch) = 0;
    void setContentSize(engine::Size size) override;
};

/// Scroll view that forwards touches to its container, which must be a `TouchableContainer`.
class ScrollViewOverTouchableContainer : public engine::ScrollView {
public:
    /// Returns null and logs a failed assertion if the container isn't a `TouchableContainer`.
    TouchableContainer* touchableContainer() const;
    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchMoved(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;
    void onTouchCancelled(const engine::Touch& touch) override;
};

template <int TP>
using ScrollViewWithTouchableContainer = WithTouchPriority<ScrollViewOverTouchableContainer, TP>;

/// Table view that stores the position of the last touch. If a row contains several icons, the position shows which one
/// the player tapped.
class TouchedTableView : public engine::TableView {
public:
    engine::Point lastTouchLocation_;

    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;
};

template <int TP>
class TableViewWithTouchPriority : public TouchedTableView {
public:
    using Node::init;
    bool init(engine::TableDataSource* source, engine::Size viewSize) {
        if (!initWithViewSize(viewSize)) return false;
        setTouchPriority(TP);
        setDataSource(source);
        return true;
    }
    /// Creates an empty table. Call `reload()` to fill it; `create` doesn't, because `source` may not be fully
    /// constructed yet.
    static TableViewWithTouchPriority* create(engine::TableDataSource* source, engine::Size viewSize) {
        return createNode<TableViewWithTouchPriority>(source, viewSize);
    }
};

/// Short name for the button class, for use in `Binding::widgetClasses`.
template <int TP>
using Buttons = ControlButtonWithTouchPriority<TP>;

}  // namespace control
}  // namespace qorv
