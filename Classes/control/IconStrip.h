// A row or a column of icons that scrolls, of which one is chosen.
#pragma once
#include <functional>
#include <vector>

#include "engine/ScrollView.h"
#include "utility/Binding.h"

namespace qorv::control {

class IconStrip;

/// Base of an icon's class, which says its layout. That has the timelines "normal" and "highlight", and "disable" where
/// there are icons that cannot be chosen. An icon may unfold meanwhile: the others make room for it.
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

/// The chosen icon moves to the middle, and again when it has unfolded. Who taps through several is asked for nothing
/// yet: the choice is told a moment after the last tap. A locked strip stands still, whatever is tapped.
class IconStrip : public engine::ScrollView {
public:
    static constexpr unsigned kNone = ~0u;
    static constexpr float kSeconds = 0.25f;  // of the way to the middle, and until the choice is told

    std::function<void(unsigned index)> choiceCallback;
    /// Until a choice is told; 0: at once.
    float patience = kSeconds;

    /// A row; a layout makes it a column by `direction=vertical`.
    bool init() override;
    /// Behind all others. One without a state shows the normal one.
    void addIcon(StripIcon* icon);
    void removeIcons();
    unsigned count() const { return unsigned(icons_.size()); }
    StripIcon* icon(unsigned index) const { return index < count() ? icons_[index].get() : nullptr; }
    /// Nothing happens for the chosen one, and for one that is disabled or not there.
    void choose(unsigned index);
    unsigned chosen() const { return chosen_; }
    void showInMiddle(const StripIcon& icon, float seconds = kSeconds);

    void onEnter() override;
    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;

protected:
    /// Not told of a disabled one, nor of the chosen one.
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
    engine::Weak<StripIcon> last_;  // that was chosen or tapped
    bool isTold_ = true;
};

}  // namespace qorv::control
