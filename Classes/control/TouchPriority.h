// Who is asked first about a touch: message boxes, then the tutorial, then popups from the top one down, then the
// scene. Each modal layer stands one step below the controls that live on it.
#pragma once
#include <climits>

#include "engine/Button.h"
#include "engine/ScrollView.h"
#include "utility/Binding.h"

namespace qorv {

enum TouchPriority : int {
    kSwallowerPriority = INT_MIN,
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
    kPlainButtons = 1,  // as the engine makes them
    kSceneLists = 2,
};

namespace control {

/// A modal layer: it claims every touch that nothing on it wants, and what lies below it waits.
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

using TouchSwallower = LayerWithTouchPriority<kSwallowerPriority>;

/// An engine control at a fixed priority. All priorities share one layout name: the view that loads a layout registers
/// the one it wants.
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
        library.add("control::ControlButtonWithTouchPriority", &create);
    }
};

template <int TP>
class ScrollViewWithTouchPriority : public WithTouchPriority<engine::ScrollView, TP> {
public:
    static ScrollViewWithTouchPriority* create() { return createNode<ScrollViewWithTouchPriority>(); }
    static void registerToNodeLoader(engine::LoaderLibrary& library) {
        library.add("control::ScrollViewWithTouchPriority", &create);
    }
};

/// The container of a scroll view that takes taps itself.
class TouchableContainer : public engine::Node {
public:
    std::function<void(engine::Size)> sizeChangedCallback;

    virtual void beginTouch(const engine::Touch& touch) = 0;
    /// It has not scrolled yet.
    virtual void moveTouch(const engine::Touch& touch) { (void)touch; }
    /// The finger scrolls now, or is gone.
    virtual void cancelTouch() = 0;
    /// Wherever it was lifted, also after a cancellation.
    virtual void endTouch(const engine::Touch& touch) = 0;
    void setContentSize(engine::Size size) override;
};

/// Hands touches on to its container until the finger scrolls.
class ScrollViewOverTouchableContainer : public engine::ScrollView {
public:
    /// Null, with an assertion line, when the container takes no touches.
    TouchableContainer* touchableContainer() const;
    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchMoved(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;
    void onTouchCancelled(const engine::Touch& touch) override;
};

template <int TP>
using ScrollViewWithTouchableContainer = WithTouchPriority<ScrollViewOverTouchableContainer, TP>;

/// A table that remembers where it was touched, so that a row of several icons can tell which one was hit.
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
    /// Empty until its first reload: the source may still be in the making.
    static TableViewWithTouchPriority* create(engine::TableDataSource* source, engine::Size viewSize) {
        return createNode<TableViewWithTouchPriority>(source, viewSize);
    }
};

/// The buttons of a layout, for the list of what a class embeds.
template <int TP>
using Buttons = ControlButtonWithTouchPriority<TP>;

}  // namespace control
}  // namespace qorv
