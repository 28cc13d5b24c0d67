#pragma once
#include "control/ScrollBar.h"
#include "control/TouchPriority.h"

namespace qorv::control {

/// Vertical scroll view with a scroll bar, for long text and pages. Scrolls to the top each time it appears on screen.
/// The scroll bar is a separate widget in the layout, which is passed to `setScrollBar`.
class ScrollViewWithBar : public engine::ScrollView {
public:
    static ScrollViewWithBar* create() { return createNode<ScrollViewWithBar>(); }
    bool init() override;
    /// Sets the scroll bar and calls its `onLayoutLoaded()`.
    void setScrollBar(ScrollBar* bar);
    /// Replaces the content with `page`. The view releases the old content, so the caller must keep a reference if the
    /// old content is needed again.
    void showPage(engine::Node* page);
    /// Scrolls to the top and updates the scroll bar. Call this after changing the content, because its height may have
    /// changed.
    void scrollToTop();
    void onEnter() override;

protected:
    void moveContainer(engine::Point offset) override;

private:
    engine::Ref<ScrollBar> scrollBar_;
};

template <int TP>
class ScrollViewWithBarAndTouchPriority : public WithTouchPriority<ScrollViewWithBar, TP> {
public:
    static ScrollViewWithBarAndTouchPriority* create() { return createNode<ScrollViewWithBarAndTouchPriority>(); }
    static void registerToNodeLoader(engine::LoaderLibrary& library) {
        library.registerClass("control::ScrollViewWithBar", &create);
    }
};

}  // namespace qorv::control
