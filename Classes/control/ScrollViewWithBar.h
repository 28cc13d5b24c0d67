// A scroll view over a text or a page, with a scroll bar beside it.
#pragma once
#include "control/ScrollBar.h"
#include "control/TouchPriority.h"

namespace qorv::control {

/// Begins at the top whenever it is shown. The bar stands anywhere in the layout.
class ScrollViewWithBar : public engine::ScrollView {
public:
    static ScrollViewWithBar* create() { return createNode<ScrollViewWithBar>(); }
    bool init() override;
    /// Finishes the bar, too.
    void setBar(ScrollBar* bar);
    /// In place of the page before it, which its owner keeps.
    void showPage(engine::Node* page);
    /// Measures the content again, which may have grown, and shows its top.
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
