// Help popup with four pages of text, one for each tab.
#pragma once
#include <array>

#include "control/ScrollViewWithBar.h"
#include "control/Tabs.h"
#include "control/popup_panel/DefaultPanel.h"

namespace qorv::panel::help {

/// Help pages. The value of a page is also the tag of its tab in the layout.
enum HelpCatalog { kPlayer = 1, kProp, kHero, kFunction };

class CatalogFilterControl : public control::Tabs<CatalogFilterControl, HelpCatalog,
                                                  control::RadioMenuWithTouchPriority<TouchPriority::kPopupControls>> {
public:
    static constexpr auto kClass = "panel::help::CatalogFilterControl";
    static void bind(Binding<CatalogFilterControl>& binding) {
        bindTabs(binding, {{"onPlayerActivated", kPlayer},
                           {"onPropActivated", kProp},
                           {"onContentActivated", kHero},
                           {"onFunctionActivated", kFunction}});
    }
    CatalogFilterControl() : Tabs(kPlayer) {}
};

class HelpUi : public control::popup_panel::PopupView<HelpUi> {
public:
    static constexpr auto kClass = "panel::help::HelpUi";
    static constexpr auto kLayout = "interface/%s/help_panel/help_ui";
    static void bind(Binding<HelpUi>& binding) {
        binding.members(
            {LAYOUT_MEMBER(catalogFilterControl_), LAYOUT_MEMBER(contentScrollView_), LAYOUT_MEMBER(scrollBar_)});
        binding.buttonHandlers(&HelpUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.widgetClasses<CatalogFilterControl,
                              control::ScrollViewWithBarAndTouchPriority<TouchPriority::kPopupControls>,
                              control::ScrollBar, control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded();
    /// Shows the first page each time the popup opens.
    void onEnter() override;

private:
    void showPage(HelpCatalog page);

    std::array<engine::Ref<engine::Node>, 4> pages_;
    Owned<CatalogFilterControl> catalogFilterControl_;
    Owned<control::ScrollViewWithBar> contentScrollView_;
    Owned<control::ScrollBar> scrollBar_;
};

using HelpPanel = control::popup_panel::DefaultPanel<HelpUi, TouchPriority::kPopups>;

}  // namespace qorv::panel::help
