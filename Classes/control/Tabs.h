// A bar of tabs: a menu whose items carry their tabs as tags. One of them is always chosen.
#pragma once
#include "control/RadioMenu.h"
#include "utility/Logger.h"
#include "utility/SoundManager.h"

namespace qorv::control {

/// `Self` names itself, begins with a tab, and lists the handlers of its items:
///
///     CatalogFilterControl() : Tabs(kFriends) {}
///     static void bind(Binding<CatalogFilterControl>& b) { bindTabs(b, {{"onFriendActivated", kFriends}, ...}); }
///
/// In popups `Menu` is a `RadioMenuWithTouchPriority`.
template <class Self, class Tab, class Menu = RadioMenu>
class Tabs : public LayoutWidget<Self, engine::Layer> {
public:
    /// The log calls the tabs of a switch types, those of all others filters.
    static constexpr bool kIsSwitch = false;
    /// Told when the player has chosen another one.
    std::function<void(Tab tab)> filterChangedCallback;

    void onLayoutLoaded() { choose(tab_); }
    Tab filter() const { return tab_; }
    /// Nobody is told.
    void setFilter(Tab tab) {
        if (tab != tab_) choose(tab);
    }

protected:
    /// Whether the player's touch counts also on the tab that he sees.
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
