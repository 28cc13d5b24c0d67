#include "control/ScrollViewWithBar.h"

namespace qorv::control {

LAYOUT_CLASS(ScrollViewWithBarAndTouchPriority<0>);

bool ScrollViewWithBar::init() {
    setDirection(engine::ScrollDirection::kVertical);
    return ScrollView::init();
}

void ScrollViewWithBar::setBar(ScrollBar* bar) {
    bar_ = bar;
    if (bar) bar->onLayoutLoaded();
    showTop();
}

void ScrollViewWithBar::showPage(engine::Node* page) {
    setContainer(page);
    showTop();
}

void ScrollViewWithBar::showTop() {
    const float below = viewSize().height - minOffset().y;  // height of the content
    if (bar_) bar_->setContentPercent(below > 0 ? viewSize().height / below : 1);
    setOffset({0, minOffset().y});
}

void ScrollViewWithBar::onEnter() {
    ScrollView::onEnter();
    showTop();
}

void ScrollViewWithBar::moveContainer(engine::Point offset) {
    const engine::Ref<ScrollViewWithBar> alive(this);
    ScrollView::moveContainer(offset);
    if (bar_) bar_->setContentOffsetPercent(1 - offset.y / minOffset().y);
}

}  // namespace qorv::control
