#include "scene/shop/MainUi.h"

#include "user_data/PlayerData.h"

namespace qorv::scene::shop {

LAYOUT_CLASS(CatalogFilterControl);
LAYOUT_CLASS(MainUi, "enter", "slide_to_list", "slide_to_panel", "begin_slide_list", "end_slide_list");

void MainUi::onLayoutLoaded() {
    initWidget(listView_);
    initWidget(drawCardPanel_);
    initWidget(catalogFilterControl_);
    initWidget(level_);
    catalogFilterControl_->filterChangedCallback = [this](ShopItemCategory tab) { showTab(tab); };
}

void MainUi::onEnter() {
    LayoutWidget::onEnter();
    refresh();
    schedule(&MainUi::refresh, 1);  // a credited payment can raise the VIP level
    // Complete the switch to the selected tab if another scene has interrupted it. Don't refill the list if it already
    // contains this tab's items, so that it keeps its scroll position.
    displayedTab_ = catalogFilterControl_->filter();
    if (displayedTab_ != kHeroCards && displayedTab_ != listedTab_) fillList();
    if (auto* const timelines = timelinePlayerOf(this))
        timelines->jumpToEnd(displayedTab_ == kHeroCards ? "slide_to_panel" : "slide_to_list");
    playTimeline("enter");
}

void MainUi::refresh(float) {
    const auto& status = user_data::PlayerData::instance().status();
    level_->setLevel(status.level());
    vipLabel_->setLevel(status.vip_level());
    refreshCurrencies();
}

void MainUi::showTab(ShopItemCategory tab) {
    const bool wasListVisible = displayedTab_ != kHeroCards;
    displayedTab_ = tab;
    if (tab == kHeroCards) return playTimeline("slide_to_panel");
    if (wasListVisible) {
        // Replace the items between the two timelines, while the list isn't visible.
        return playTimeline("begin_slide_list", [this] {
            fillList();
            playTimeline("end_slide_list");
        });
    }
    fillList();
    playTimeline("slide_to_list");
}

void MainUi::fillList() {
    listedTab_ = catalogFilterControl_->filter();
    listView_->setListOption(listedTab_ == kItems ? ListView::kProps : ListView::kPacks);
}

}  // namespace qorv::scene::shop
