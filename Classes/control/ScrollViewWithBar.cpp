#include "control/ScrollViewWithBar.h"

namespace qorv::control {

LAYOUT_CLASS(ScrollViewWithBarAndTouchPriority<0>);

bool ScrollViewWithBar::init() {
    setDirection(engine::ScrollDirection::kVertical);
    return ScrollView::init();
}

void ScrollViewWithBar::setScrollBar(ScrollBar* bar) {
    scrollBar_ = bar;
    if (bar) bar->onLayoutLoaded();
    scrollToTop();
}

void ScrollViewWithBar::showPage(engine::Node* page) {
    setContainer(page);
    scrollToTop();
}

void ScrollViewWithBar::scrollToTop() {
    // Calculate the content's height from `minOffset()`, which is the view's height minus the content's height.
    const float contentHeight = viewSize().height - minOffset().y;
    const float visibleRatio = contentHeight > 0 ? viewSize().height / contentHeight : 1;
    if (scrollBar_) scrollBar_->setContentPercent(visibleRatio);
    setOffset({0, minOffset().y});
}

void ScrollViewWithBar::onEnter() {
    ScrollView::onEnter();
    scrollToTop();
}

void ScrollViewWithBar::moveContainer(engine::Point offset) {
    // Keep this view alive, because the base class calls a delegate that may remove the view.
    const engine::Ref<ScrollViewWithBar> keepAlive(this);
    ScrollView::moveContainer(offset);
    // Offsets range from `minOffset()` (negative, top of the content) to 0 (bottom).
    const float scrollPosition = 1 - offset.y / minOffset().y;
    if (scrollBar_) scrollBar_->setContentOffsetPercent(scrollPosition);
}

}  // namespace qorv::control
