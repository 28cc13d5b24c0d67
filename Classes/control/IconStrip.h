// A row of icons that scrolls sideways, of which one is chosen.
#pragma once
#include <functional>
#include <vector>

#include "engine/ScrollView.h"
#include "utility/Binding.h"

namespace qorv::control {

/// Base of an icon's class, which says its layout. That has the timelines "normal" and "highlight", and "disable" where
/// there are icons that cannot be chosen.
class StripIcon : public engine::Layer {
public:
    enum State { kNormal, kHighlight, kDisabled };
    void setState(State state);
    State state() const { return state_.get(); }

private:
    ShownValue<State> state_{State(3)};
};

/// The chosen icon moves to the middle. Who taps through several is asked for nothing yet: the choice is told a moment
/// after the last tap.
class IconStrip : public engine::ScrollView {
public:
    static constexpr unsigned kNone = ~0u;

    std::function<void(unsigned index)> choiceCallback;

    bool init() override;
    /// To the right of all others.
    void addIcon(StripIcon* icon);
    unsigned count() const { return unsigned(icons_.size()); }
    StripIcon* icon(unsigned index) const { return index < count() ? icons_[index].get() : nullptr; }
    /// Nothing happens for the chosen one, and for one that is disabled or not there.
    void choose(unsigned index);
    unsigned chosen() const { return chosen_; }

    void onEnter() override;
    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;

private:
    unsigned indexAt(const engine::Touch& touch) const;
    void showInMiddle(const engine::Node& icon);
    void tellSoon();
    void tell(float);

    std::vector<engine::Ref<StripIcon>> icons_;
    unsigned chosen_ = kNone;
    unsigned touched_ = kNone;
    bool isTold_ = true;
};

}  // namespace qorv::control
