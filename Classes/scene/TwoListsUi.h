#pragma once
#include <optional>

#include "control/CurrencyLabels.h"
#include "control/tableview/TableList.h"
#include "utility/Session.h"

namespace qorv::scene {

/// Names of the timelines that show and hide the two lists. If a list has no timeline to hide it, the other list
/// appears immediately.
struct ListTimelines {
    const char *firstIn, *secondIn;
    const char *firstOut = nullptr, *secondOut = nullptr;
};

/// Base class of views with a tab bar and two lists. Only one of the lists is visible at a time. `Self` defines:
/// - `kListTimelines`, the timelines of the lists. The layout also needs the timeline "enter", which shows the first
/// list.
/// - `static bool showsSecond(Tab)`, which returns whether a tab shows the second list.
/// - `void fill(Tab)` (optional), which fills the list for a tab. It is called whenever a tab is shown.
template <class SelfClass, class TabBar, class FirstList, class SecondList>
class TwoListsUi : public LayoutWidget<SelfClass, engine::Layer>, public control::CurrencyLabels {
public:
    using Tab = decltype(std::declval<TabBar>().filter());

    std::function<void(int button)> buttonCallback;
    /// Called after the view switches to another tab and fills its list.
    std::function<void(Tab tab)> tabShownCallback;

    void onLayoutLoaded() {
        initWidget(first_);
        initWidget(second_);
        initWidget(tabs_);
        tabs_->filterChangedCallback = [this](Tab) { leaveTab(); };
        setTab(tab());
    }
    void onEnter() override {
        LayoutWidget<SelfClass, engine::Layer>::onEnter();
        refreshCurrencies();
        if (isChanging_) return showTab();  // another scene interrupted the tab switch
        returning_ = keptState().get();
        if (returning_ && returning_->tab != tab()) return changeTab(returning_->tab);
        this->playTimeline(SelfClass::showsSecond(tab()) ? SelfClass::kListTimelines.secondIn : "enter");
        returnToPlace();
    }

    using CurrencyLabels::refreshCurrencies;
    Tab tab() const { return tabs_->filter(); }
    /// Selects a tab without an animation. Only call it before the view is shown.
    void setTab(Tab tab) {
        tabs_->setFilter(tab);
        shown_ = tab;
        fillTab();
    }
    /// Returns whether the selected tab's list is empty. Always returns false while the view switches to another tab.
    bool isEmptyList() const { return !isChanging_ && list(tab()).count() == 0; }

    // Saves the selected tab and the scroll positions, to restore them when the player returns from another scene. They
    // are kept until `clearState` is called.
    void saveState() { keptState() = State{tab(), first_->tableView()->offset().y, second_->tableView()->offset().y}; }
    static void clearState() { keptState() = std::optional<State>(); }

protected:
    /// Binds the lists and the tab bar. `first`, `second` and `tabs` are their names in the layout.
    static void bindLists(Binding<SelfClass>& b, const char* first, const char* second, const char* tabs) {
        b.members({{first, &TwoListsUi::first_}, {second, &TwoListsUi::second_}, {tabs, &TwoListsUi::tabs_}});
        b.template embeds<FirstList, SecondList, TabBar, control::Buttons<kSceneButtons>>();
        CurrencyLabels::bindCurrencyLabels(b);
    }
    FirstList& first() const { return *first_; }
    SecondList& second() const { return *second_; }

private:
    struct State {
        Tab tab;
        float firstOffset, secondOffset;
    };
    static utility::SessionScoped<std::optional<State>>& keptState() {
        static utility::SessionScoped<std::optional<State>> state;
        return state;
    }

    control::tableview::ListLayer& list(Tab tab) const {
        if (SelfClass::showsSecond(tab)) return *second_;
        return *first_;
    }
    void fillTab() {
        if constexpr (requires(SelfClass & self) { self.fill(shown_); }) static_cast<SelfClass*>(this)->fill(tab());
    }
    void changeTab(Tab tab) {
        tabs_->setFilter(tab);
        leaveTab();
    }
    /// Hides the current list, then shows the selected tab. If the player selects another tab during the animation,
    /// that tab is shown instead.
    void leaveTab() {
        const auto& timelines = SelfClass::kListTimelines;
        const char* const out = SelfClass::showsSecond(shown_) ? timelines.secondOut : timelines.firstOut;
        isChanging_ = true;
        if (!out) return showTab();
        this->playTimeline(out, [this] { showTab(); });
    }
    void showTab() {
        isChanging_ = false;
        shown_ = tab();
        fillTab();
        this->playTimeline(SelfClass::showsSecond(shown_) ? SelfClass::kListTimelines.secondIn
                                                          : SelfClass::kListTimelines.firstIn);
        returnToPlace();
        safeCallFunction(tabShownCallback, shown_);
    }
    void returnToPlace() {
        const auto state = std::exchange(returning_, std::nullopt);
        if (!state || state->tab != tab()) return;
        first_->verticalScroll(state->firstOffset, false);
        second_->verticalScroll(state->secondOffset, false);
    }

    Tab shown_{};  // the visible tab; differs from the selected tab while the old list is being hidden
    bool isChanging_ = false;
    std::optional<State> returning_;
    Owned<FirstList> first_;
    Owned<SecondList> second_;
    Owned<TabBar> tabs_;
};

}  // namespace qorv::scene
