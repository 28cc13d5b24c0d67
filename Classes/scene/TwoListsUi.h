// Views of two lists behind tabs: the player sees one, and finds his place again when he comes back.
#pragma once
#include <optional>

#include "control/Purse.h"
#include "control/tableview/TableList.h"
#include "utility/Session.h"

namespace qorv::scene {

/// How the lists come and go: timelines. Without a way out, the next list takes the place at once.
struct ListWays {
    const char *firstIn, *secondIn;
    const char *firstOut = nullptr, *secondOut = nullptr;
};

/// `Self` says its ways in `kWays`, which tabs show the second list in `static bool showsSecond(Tab)`, and fills a tab
/// that is not filled all the time in `void fill(Tab)`. The view enters with "enter", which shows the first list.
template <class SelfClass, class TabBar, class FirstList, class SecondList>
class TwoListsUi : public LayoutWidget<SelfClass, engine::Layer>, public control::Purse {
public:
    using Tab = decltype(std::declval<TabBar>().filter());

    std::function<void(int button)> buttonCallback;
    /// When the player has chosen another tab, or comes back to it, and its list is filled.
    std::function<void(Tab tab)> tabShownCallback;

    void onLayoutLoaded() {
        finishLayout(first_);
        finishLayout(second_);
        finishLayout(tabs_);
        tabs_->filterChangedCallback = [this](Tab) { leaveTab(); };
        setTab(tab());
    }
    void onEnter() override {
        LayoutWidget<SelfClass, engine::Layer>::onEnter();
        showPurse();
        if (isChanging_) return showTab();  // the scene was covered meanwhile
        returning_ = keptState().get();
        if (returning_ && returning_->tab != tab()) return changeTab(returning_->tab);
        this->run(SelfClass::showsSecond(tab()) ? SelfClass::kWays.secondIn : "enter");
        returnToPlace();
    }

    using Purse::showPurse;
    Tab tab() const { return tabs_->filter(); }
    /// Before the view is shown.
    void setTab(Tab tab) {
        tabs_->setFilter(tab);
        shown_ = tab;
        fillTab();
    }
    /// Not while the lists change.
    bool isEmptyList() const { return !isChanging_ && list(tab()).count() == 0; }

    // Tab and places, for when the player comes back from what he does with one of his things. They count until he
    // leaves.
    void saveState() { keptState() = State{tab(), first_->tableView()->offset().y, second_->tableView()->offset().y}; }
    static void clearState() { keptState() = std::optional<State>(); }

protected:
    /// The names of the lists and the tabs in the layout.
    static void bindLists(Binding<SelfClass>& b, const char* first, const char* second, const char* tabs) {
        b.members({{first, &TwoListsUi::first_}, {second, &TwoListsUi::second_}, {tabs, &TwoListsUi::tabs_}});
        b.template embeds<FirstList, SecondList, TabBar, control::Buttons<kSceneButtons>>();
        Purse::bindPurse(b);
    }
    FirstList& first() const { return *first_; }
    SecondList& second() const { return *second_; }

private:
    struct State {
        Tab tab;
        float firstOffset, secondOffset;
    };
    static utility::KeptForSession<std::optional<State>>& keptState() {
        static utility::KeptForSession<std::optional<State>> state;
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
    /// The last tab that was chosen meanwhile counts.
    void leaveTab() {
        const auto& ways = SelfClass::kWays;
        const char* const out = SelfClass::showsSecond(shown_) ? ways.secondOut : ways.firstOut;
        isChanging_ = true;
        if (!out) return showTab();
        this->run(out, [this] { showTab(); });
    }
    void showTab() {
        isChanging_ = false;
        shown_ = tab();
        fillTab();
        this->run(SelfClass::showsSecond(shown_) ? SelfClass::kWays.secondIn : SelfClass::kWays.firstIn);
        returnToPlace();
        safeCallFunction(tabShownCallback, shown_);
    }
    void returnToPlace() {
        const auto state = std::exchange(returning_, std::nullopt);
        if (!state || state->tab != tab()) return;
        first_->verticalScroll(state->firstOffset, false);
        second_->verticalScroll(state->secondOffset, false);
    }

    Tab shown_{};  // which slides out
    bool isChanging_ = false;
    std::optional<State> returning_;
    Owned<FirstList> first_;
    Owned<SecondList> second_;
    Owned<TabBar> tabs_;
};

}  // namespace qorv::scene
