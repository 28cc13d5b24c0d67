#include "panel/help/HelpPanel.h"

#include "utility/IoKit.h"

namespace qorv::panel::help {

LAYOUT_CLASS(HelpUi);
LAYOUT_CLASS(CatalogFilterControl);

void HelpUi::onLayoutLoaded() {
    constexpr const char* kPages[] = {
        "interface/%s/help_panel/fragment/page_player", "interface/%s/help_panel/fragment/page_prop",
        "interface/%s/help_panel/fragment/page_hero", "interface/%s/help_panel/fragment/page_function"};
    constexpr auto kNoCallback = nullptr;
    for (std::size_t i = 0; i < pages_.size(); ++i) {
        pages_[i] = utility::IoKit::loadLocalizedNode(kPages[i], kNoCallback, kNoCallback);
        if (!pages_[i]) pages_[i] = engine::Node::create();  // empty page if the layout file is missing
    }
    initWidget(catalogFilterControl_);
    catalogFilterControl_->filterChangedCallback = [this](HelpCatalog page) { showPage(page); };
    contentScrollView_->setScrollBar(scrollBar_.get());
}

void HelpUi::onEnter() {
    PopupView::onEnter();
    catalogFilterControl_->setFilter(kPlayer);
    showPage(kPlayer);
}

void HelpUi::showPage(HelpCatalog page) {
    const std::size_t pageIndex = page - kPlayer;  // `kPlayer` is the first page
    contentScrollView_->showPage(pages_[pageIndex].get());
}

}  // namespace qorv::panel::help
