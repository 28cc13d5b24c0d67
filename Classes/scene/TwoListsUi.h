#pragma once
#include <optional>

#include "control/CurrencyLabels.h"
#include "control/tableview/TableList.h"
#include "utility/Session.h"

namespace qorv::scene {

/// Names of the timelines (animations in the layout) that show and hide the two lists. If a list has no timeline to
/// hide it, the other list appears immediately.
struct ListTimelines {
    const char *showFirst, *showSecond;
    const char *hideFirst = nullptr, *hideSecond = nullptr;
};

/// Base class for views with a tab bar and two lists. Only one of the lists is visible at a time. `Self` defines:
/// - `kListTimelines`, the names of the timelines that show and hide the lists. The layout also needs the timeline
///   "enter", which shows the first list.
/// - `static bool showsSecondList(Tab)`, which returns whether a tab shows the second list.
/// - `void fillList(Tab)` (optional), which fills the list for a tab. It is called whenever a tab is shown.
template <class SelfClass, class TabBar, class FirstList, class SecondList>
class TwoListsUi : public LayoutWidget<SelfClass, engine::Layer>, public control::CurrencyLabels {
public:
    using Tab = decltype(std::declval<TabBar>().filter());

    std::function<void(int button)> buttonCallback;
    /// Called after the view has switched to another tab and filled its list.
    std::function<void(Tab tab)> tabShownCallback;

    void onLayoutLoaded() {
        initWidget(firstList_);
        initWidget(secondList_);
        initWidget(tabBar_);
        tabBar_->filterChangedCallback = [this](Tab) { animateTabSwitch(); };
        setTab(tab());
    }
    void onEnter() override {
        LayoutWidget<SelfClass, engine::Layer>::onEnter();
        refreshCurrencies();
        if (isSwitchingTab_) return showSelectedTab();  // completes a tab switch that another scene interrupted
        stateToRestore_ = savedState().get();
        if (stateToRestore_ && stateToRestore_->tab != tab()) return switchToTab(stateToRestore_->tab);
        this->playTimeline(SelfClass::showsSecondList(tab()) ? SelfClass::kListTimelines.showSecond : "enter");
        restoreScrollPositions();
    }

    using CurrencyLabels::refreshCurrencies;
    Tab tab() const { return tabBar_->filter(); }
    /// Selects a tab without an animation. Only call it before the view is shown.
    void setTab(Tab tab) {
        tabBar_->setFilter(tab);
        displayedTab_ = tab;
        fillSelectedList();
    }
    /// Returns whether the selected tab's list is empty. Always returns false while the view is switching to another
    /// tab, because that tab's list may not be filled yet.
    bool isEmptyList() const { return !isSwitchingTab_ && list(tab()).count() == 0; }

    // Saves the selected tab and the scroll positions, so that they can be restored when the player returns from
    // another scene. They are kept until `clearState` is called.
    void saveState() {
        savedState() = State{tab(), firstList_->tableView()->offset().y, secondList_->tableView()->offset().y};
    }
    static void clearState() { savedState() = std::optional<State>(); }

protected:
    /// Binds the lists and the tab bar. The parameters are their names in the layout.
    static void bindLists(Binding<SelfClass>& binding, const char* firstList, const char* secondList,
                          const char* tabBar) {
        binding.members({{firstList, &TwoListsUi::firstList_},
                         {secondList, &TwoListsUi::secondList_},
                         {tabBar, &TwoListsUi::tabBar_}});
        binding.template widgetClasses<FirstList, SecondList, TabBar, control::Buttons<TouchPriority::kSceneButtons>>();
        CurrencyLabels::bindCurrencyLabels(binding);
    }
    FirstList& firstList() const { return *firstList_; }
    SecondList& secondList() const { return *secondList_; }

private:
    struct State {
        Tab tab;
        float firstOffset, secondOffset;
    };
    static utility::SessionScoped<std::optional<State>>& savedState() {
        static utility::SessionScoped<std::optional<State>> state;
        return state;
    }

    control::tableview::ListLayer& list(Tab tab) const {
        if (SelfClass::showsSecondList(tab)) return *secondList_;
        return *firstList_;
    }
    void fillSelectedList() {
        if constexpr (requires(SelfClass & self) { self.fillList(displayedTab_); })
            static_cast<SelfClass*>(this)->fillList(tab());
    }
    void switchToTab(Tab tab) {
        tabBar_->setFilter(tab);
        animateTabSwitch();
    }
    /// Hides the current list, then shows the selected tab. If the player selects another tab during the animation,
    /// that tab is shown instead.
    void animateTabSwitch() {
        const auto& timelines = SelfClass::kListTimelines;
        const bool isSecondListDisplayed = SelfClass::showsSecondList(displayedTab_);
        const char* const hidingTimeline = isSecondListDisplayed ? timelines.hideSecond : timelines.hideFirst;
        isSwitchingTab_ = true;
        if (!hidingTimeline) return showSelectedTab();
        this->playTimeline(hidingTimeline, [this] { showSelectedTab(); });
    }
    void showSelectedTab() {
        isSwitchingTab_ = false;
        displayedTab_ = tab();
        fillSelectedList();
        const auto& timelines = SelfClass::kListTimelines;
        this->playTimeline(SelfClass::showsSecondList(displayedTab_) ? timelines.showSecond : timelines.showFirst);
        restoreScrollPositions();
        safeCallFunction(tabShownCallback, displayedTab_);
    }
    void restoreScrollPositions() {
        const auto state = std::exchange(stateToRestore_, std::nullopt);
        if (!state || state->tab != tab()) return;
        firstList_->verticalScroll(state->firstOffset, false);
        secondList_->verticalScroll(state->secondOffset, false);
    }

    Tab displayedTab_{};  // the visible tab; differs from the selected tab while the old list is being hidden
    bool isSwitchingTab_ = false;
    std::optional<State> stateToRestore_;  // saved state that hasn't been applied yet
    Owned<FirstList> firstList_;
    Owned<SecondList> secondList_;
    Owned<TabBar> tabBar_;
};

}  // namespace qorv::scene
