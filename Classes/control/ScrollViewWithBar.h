// Vertical scroll view with a scroll bar, for long texts and pages.
#pragma once
#include "control/ScrollBar.h"
#include "control/TouchPriority.h"

namespace qorv::control {

/// Scrolls to the top whenever it enters the stage. The scroll bar can be anywhere in the layout.
class ScrollViewWithBar : public engine::ScrollView {
public:
    static ScrollViewWithBar* create() { return createNode<ScrollViewWithBar>(); }
    bool init() override;
    /// Also calls the bar's `onLayoutLoaded()`.
    void setBar(ScrollBar* bar);
    /// Replaces the current page. The owner must keep a reference to the previous page if it is needed again.
    void showPage(engine::Node* page);
    /// Scrolls to the top and updates the scroll bar. Call it after changing the content, whose size may differ.
    void showTop();
    void onEnter() override;

protected:
    void moveContainer(engine::Point offset) override;

private:
    engine::Ref<ScrollBar> bar_;
};

template <int TP>
class ScrollViewWithBarAndTouchPriority : public WithTouchPriority<ScrollViewWithBar, TP> {
public:
    static ScrollViewWithBarAndTouchPriority* create() { return createNode<ScrollViewWithBarAndTouchPriority>(); }
    static void registerToNodeLoader(engine::LoaderLibrary& library) {
        library.add("control::ScrollViewWithBar", &create);
    }
};

}  // namespace qorv::control
