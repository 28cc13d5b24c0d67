#pragma once
#include <functional>
#include <vector>

#include "engine/ScrollView.h"
#include "utility/Binding.h"

namespace qorv::control {

class IconStrip;

/// Base class for the icons in an `IconStrip`. A subclass needs a layout with the timelines (animations) "normal" and
/// "highlight", and also "disable" if its icons can be disabled. If a timeline changes the size of an icon, the strip
/// moves the other icons accordingly.
class StripIcon : public engine::Layer {
public:
    enum State { kNormal, kHighlight, kDisabled, kNoState };
    void setState(State state);
    State state() const { return state_.get(); }
    void setContentSize(engine::Size size) override;

protected:
    /// Returns the name of the timeline to play when the state changes from `oldState` to `newState`.
    virtual const char* timelineFor(State oldState, State newState) const;

private:
    IconStrip* strip() const;
    DisplayedValue<State> state_{kNoState};
};

/// Scrollable row or column of icons, one of which is selected. The selected icon is scrolled to the middle
/// immediately, and again when its timeline has ended, because the timeline may have changed the icon's size.
/// `iconSelectedCallback` is debounced: if the player taps several icons in quick succession, only the last one is
/// reported. If the strip is locked, it doesn't scroll, but its icons can still be selected.
class IconStrip : public engine::ScrollView {
public:
    static constexpr unsigned kNone = ~0u;
    static constexpr float kScrollSeconds = 0.25f;  // scroll duration, and default delay of `iconSelectedCallback`

    std::function<void(unsigned index)> iconSelectedCallback;
    /// Delay in seconds between a selection and the call to `iconSelectedCallback`. If it is 0, the callback is called
    /// immediately.
    float debounceSeconds = kScrollSeconds;

    /// Initializes the strip as a row. A layout can change it to a column with the property `direction=vertical`.
    bool init() override;
    /// Appends an icon. If the icon has no state yet, its state becomes `kNormal`.
    void addIcon(StripIcon* icon);
    void removeIcons();
    unsigned count() const { return unsigned(icons_.size()); }
    StripIcon* icon(unsigned index) const { return index < count() ? icons_[index].get() : nullptr; }
    /// Selects an icon. Does nothing if the icon is disabled or already selected. Logs an error if the index is
    /// invalid.
    void select(unsigned index);
    unsigned selectedIndex() const { return selectedIndex_; }
    void scrollToIcon(const StripIcon& icon, float seconds = kScrollSeconds);

    void onEnter() override;
    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;

protected:
    /// Called when the player taps an icon that is neither disabled nor selected.
    virtual void onIconTapped(unsigned index) { select(index); }

private:
    friend class StripIcon;
    bool isColumn() const { return direction() == engine::ScrollDirection::kVertical; }
    /// Returns the index of the touched icon, or `kNone`.
    unsigned findIconAt(const engine::Touch& touch) const;
    void arrangeIcons();
    void onIconTimelineEnded(const StripIcon& icon);
    void scheduleSelectionReport();
    void reportSelection(float);

    std::vector<engine::Ref<StripIcon>> icons_;
    unsigned selectedIndex_ = kNone;
    unsigned touchedIndex_ = kNone;
    engine::Weak<StripIcon> iconToCenter_;  // the last icon that was selected or tapped
    bool isSelectionReported_ = true;       // whether `iconSelectedCallback` was called for the current selection
};

}  // namespace qorv::control
