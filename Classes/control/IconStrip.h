// A scrolling row or column of icons, one of which is selected.
#pragma once
#include <functional>
#include <vector>

#include "engine/ScrollView.h"
#include "utility/Binding.h"

namespace qorv::control {

class IconStrip;

/// Base class of the icons. A subclass needs a layout with the timelines "normal" and "highlight", and also "disable"
/// if its icons can be disabled. If a timeline changes the size of an icon, the other icons move to make room for it.
class StripIcon : public engine::Layer {
public:
    enum State { kNormal, kHighlight, kDisabled, kNoState };
    void setState(State state);
    State state() const { return state_.get(); }
    void setContentSize(engine::Size size) override;

protected:
    virtual const char* timelineFor(State before, State now) const;

private:
    IconStrip* strip() const;
    ShownValue<State> state_{kNoState};
};

/// Scrolls the selected icon to the middle, and again when its timeline has ended, because its size may have changed.
/// `choiceCallback` is delayed: if the player taps several icons in quick succession, only the last one is reported. A
/// locked strip doesn't scroll, but its icons can still be selected.
class IconStrip : public engine::ScrollView {
public:
    static constexpr unsigned kNone = ~0u;
    static constexpr float kSeconds = 0.25f;  // duration of the scrolling, and default delay of `choiceCallback`

    std::function<void(unsigned index)> choiceCallback;
    /// Delay of `choiceCallback` in seconds. If it is 0, the callback is called immediately.
    float patience = kSeconds;

    /// Creates a row. A layout can change it to a column with `direction=vertical`.
    bool init() override;
    /// Appends an icon. If it has no state yet, it gets `kNormal`.
    void addIcon(StripIcon* icon);
    void removeIcons();
    unsigned count() const { return unsigned(icons_.size()); }
    StripIcon* icon(unsigned index) const { return index < count() ? icons_[index].get() : nullptr; }
    /// Selects an icon. Does nothing if the icon is already selected or disabled. An invalid index is logged.
    void choose(unsigned index);
    unsigned chosen() const { return chosen_; }
    void showInMiddle(const StripIcon& icon, float seconds = kSeconds);

    void onEnter() override;
    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;

protected:
    /// Called when the player taps an icon that is neither disabled nor selected.
    virtual void onIconTapped(unsigned index) { choose(index); }

private:
    friend class StripIcon;
    bool isColumn() const { return direction() == engine::ScrollDirection::kVertical; }
    unsigned indexAt(const engine::Touch& touch) const;
    void pack();
    void onIconSettled(const StripIcon& icon);
    void tellSoon();
    void tell(float);

    std::vector<engine::Ref<StripIcon>> icons_;
    unsigned chosen_ = kNone;
    unsigned touched_ = kNone;
    engine::Weak<StripIcon> last_;  // selected or tapped most recently
    bool isTold_ = true;
};

}  // namespace qorv::control
