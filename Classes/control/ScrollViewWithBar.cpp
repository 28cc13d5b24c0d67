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
    const float contentHeight = viewSize().height - minOffset().y;  // height of the content
    if (scrollBar_) scrollBar_->setContentPercent(contentHeight > 0 ? viewSize().height / contentHeight : 1);
    setOffset({0, minOffset().y});
}

void ScrollViewWithBar::onEnter() {
    ScrollView::onEnter();
    scrollToTop();
}

void ScrollViewWithBar::moveContainer(engine::Point offset) {
    const engine::Ref<ScrollViewWithBar> keepAlive(this);
    ScrollView::moveContainer(offset);
    if (scrollBar_) scrollBar_->setContentOffsetPercent(1 - offset.y / minOffset().y);
}

}  // namespace qorv::control
