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
///     static void bind(Binding<CatalogFilterControl>& binding) {
///         bindTabs(binding, {{"onFriendActivated", kFriends}, ...});
///     }
///
/// In popups, `Menu` must be a `RadioMenuWithTouchPriority`, so that the tabs receive touches before the popup itself.
template <class Self, class Tab, class Menu = RadioMenu>
class Tabs : public LayoutWidget<Self, engine::Layer> {
public:
    /// Only affects log messages, which call a tab a "type" if this is true, and a "filter" if it is false.
    static constexpr bool kIsSwitch = false;
    /// Called when the player selects a tab.
    std::function<void(Tab tab)> filterChangedCallback;

    void onLayoutLoaded() { selectTab(selectedTab_); }
    Tab filter() const { return selectedTab_; }
    /// Selects a tab without calling `filterChangedCallback`.
    void setFilter(Tab tab) {
        if (tab != selectedTab_) selectTab(tab);
    }

protected:
    /// Whether `filterChangedCallback` is called when the player taps the tab that is already selected: never, only for
    /// the player's first tap on the tab bar, or always.
    enum class RepeatedTap { kNotReported, kReportedOnce, kReported };
    explicit Tabs(Tab initialTab, RepeatedTap repeatedTap = RepeatedTap::kNotReported)
        : selectedTab_(initialTab), repeatedTap_(repeatedTap) {}
    engine::Node* menu() const { return menu_.get(); }
    static void bindTabs(Binding<Self>& binding, std::initializer_list<std::pair<const char*, int>> tabs) {
        binding.members({LAYOUT_MEMBER(menu_)});
        binding.buttonHandlersWithoutSound(&Self::onMenuItemClicked, tabs);
        binding.template widgetClasses<Menu>();
    }

private:
    void selectTab(Tab tab) {
        selectedTab_ = tab;
        if (menu_) menu_->setSelectedItem(dynamic_cast<engine::MenuItem*>(menu_->childWithTag(tab)));
    }
    void onMenuItemClicked(int tab) {
        if constexpr (Self::kIsSwitch)
            LOG_INFO("type %d selected", tab);
        else
            LOG_INFO("Filter %d selected", tab);
        const bool isAlreadySelected = Tab(tab) == selectedTab_;
        if (isAlreadySelected && repeatedTap_ == RepeatedTap::kNotReported) return;
        // `kReportedOnce` only applies to the first tap on the tab bar.
        if (repeatedTap_ == RepeatedTap::kReportedOnce) repeatedTap_ = RepeatedTap::kNotReported;
        utility::SoundManager::instance().playUiEffect(utility::SoundManager::kButton);
        selectedTab_ = Tab(tab);
        safeCallFunction(filterChangedCallback, selectedTab_);
    }

    Owned<RadioMenu> menu_;
    Tab selectedTab_;
    RepeatedTap repeatedTap_;
};

}  // namespace qorv::control
