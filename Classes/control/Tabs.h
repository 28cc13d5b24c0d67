// Tab bars: menus in which one item is always selected.
#pragma once
#include "control/RadioMenu.h"
#include "utility/Logger.h"
#include "utility/SoundManager.h"

namespace qorv::control {

/// Base class for tab bars. `Tab` is the type of the tab identifiers. In the layout, each menu item's tag is the
/// identifier of its tab. `Self` defines `kClass`, passes the initial tab to the constructor, and binds a handler name
/// to each tab:
///
///     CatalogFilterControl() : Tabs(kFriends) {}
///     static void bind(Binding<CatalogFilterControl>& b) { bindTabs(b, {{"onFriendActivated", kFriends}, ...}); }
///
/// In popups, `Menu` must be a `RadioMenuWithTouchPriority`, because the popup itself would otherwise receive the
/// touches first.
template <class Self, class Tab, class Menu = RadioMenu>
class Tabs : public LayoutWidget<Self, engine::Layer> {
public:
    /// Only affects log messages, which call a tab a "type" if this is true, and a "filter" if it is false.
    static constexpr bool kIsSwitch = false;
    /// Called when the player selects a tab.
    std::function<void(Tab tab)> filterChangedCallback;

    void onLayoutLoaded() { choose(tab_); }
    Tab filter() const { return tab_; }
    /// Selects a tab without calling `filterChangedCallback`.
    void setFilter(Tab tab) {
        if (tab != tab_) choose(tab);
    }

protected:
    /// Determines whether a tap on the tab that is already selected calls `filterChangedCallback`: never, only if it is
    /// the first tap on the tab bar, or always.
    enum class SameTab { kIgnored, kCountsOnce, kCounts };
    explicit Tabs(Tab first, SameTab sameTab = SameTab::kIgnored) : tab_(first), sameTab_(sameTab) {}
    engine::Node* menu() const { return menu_.get(); }
    static void bindTabs(Binding<Self>& b, std::initializer_list<std::pair<const char*, int>> tabs) {
        b.members({{"menu_", &Self::menu_}});
        b.codes(&Self::onMenuItemClicked, tabs, false);
        b.template embeds<Menu>();
    }

private:
    void choose(Tab tab) {
        tab_ = tab;
        if (menu_) menu_->setSelectedItem(dynamic_cast<engine::MenuItem*>(menu_->childWithTag(tab)));
    }
    void onMenuItemClicked(int tab) {
        if constexpr (Self::kIsSwitch)
            LOG_INFO("type %d selected", tab);
        else
            LOG_INFO("Filter %d selected", tab);
        if (sameTab_ == SameTab::kIgnored && Tab(tab) == tab_) return;
        if (sameTab_ == SameTab::kCountsOnce) sameTab_ = SameTab::kIgnored;
        utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
        tab_ = Tab(tab);
        safeCallFunction(filterChangedCallback, tab_);
    }

    Owned<RadioMenu> menu_;
    Tab tab_;
    SameTab sameTab_;
};

}  // namespace qorv::control
