// Small widgets: nodes that play timelines (animations in the layout), an icon with a label, and nodes that report
// scale changes.
#pragma once
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "utility/Binding.h"

namespace qorv::control {

/// Node that makes `playTimeline` public, so that other code can start its timelines.
class AnimationNode : public LayoutWidget<AnimationNode> {
public:
    static constexpr auto kClass = "control::AnimationNode";
    using LayoutWidget::playTimeline;
};
/// Sprite that makes `playTimeline` public, so that other code can start its timelines.
class AnimationSprite : public LayoutWidget<AnimationSprite, engine::Sprite> {
public:
    static constexpr auto kClass = "control::AnimationSprite";
    using LayoutWidget::playTimeline;
};

/// Base class for widgets that play their "enter" timeline each time they appear on screen.
template <class Self>
class AutoAnimateImpl : public LayoutWidget<Self> {
public:
    void onEnter() override {
        LayoutWidget<Self>::onEnter();
        this->playTimeline("enter");
    }
    virtual void onLayoutLoaded(bool = false) {}
};
class AutoAnimateNode : public AutoAnimateImpl<AutoAnimateNode> {
public:
    static constexpr auto kClass = "control::AutoAnimateNode";
};
/// Animated icon for message boxes without buttons, such as the loading indicator during a server request.
class ConnectingLabel : public AutoAnimateImpl<ConnectingLabel> {
public:
    static constexpr auto kClass = "control::ConnectingLabel";
    static void bind(Binding<ConnectingLabel>& binding) { binding.widgetClasses<AutoAnimateNode>(); }
};

class IconLabel : public LayoutWidget<IconLabel, engine::Sprite> {
public:
    static constexpr auto kClass = "control::IconLabel";
    static void bind(Binding<IconLabel>& binding) { binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(label_)}); }
    void show(engine::SpriteFrame* icon, const std::string& text) {
        icon_->setFrame(icon);
        label_->setText(text);
    }

private:
    Owned<engine::Sprite> icon_;
    Owned<engine::TextLabel> label_;
};

/// Base class for nodes that report scale changes, for example while a timeline expands them.
template <class Self, class Base>
class UnknownWithScaleChangedCallback : public LayoutWidget<Self, Base> {
public:
    /// Called when the scale changes. `axis` is 0 for x and 1 for y.
    std::function<void(int axis)> scaleChangedCallback;

    void setScaleX(float scale) override {
        if (scale == this->scaleX()) return;
        Base::setScaleX(scale);
        safeCallFunction(scaleChangedCallback, 0);
    }
    void setScaleY(float scale) override {
        if (scale == this->scaleY()) return;
        Base::setScaleY(scale);
        safeCallFunction(scaleChangedCallback, 1);
    }
};
class NodeWithScaleChangedCallback
    : public UnknownWithScaleChangedCallback<NodeWithScaleChangedCallback, engine::Node> {
public:
    static constexpr auto kClass = "control::NodeWithScaleChangedCallback";
};
class SpriteWithScaleChangedCallback
    : public UnknownWithScaleChangedCallback<SpriteWithScaleChangedCallback, engine::Sprite> {
public:
    static constexpr auto kClass = "control::SpriteWithScaleChangedCallback";
};

}  // namespace qorv::control
