// Hero queue for one side of a battle: a row of small icons that show each hero's health and whose turn it is.
#pragma once
#include <array>

#include "asset_mgr/Avatars.h"
#include "control/Decorations.h"
#include "scene/battle/BattleLabels.h"

namespace qorv::scene::battle {

class QueueIcon : public LayoutWidget<QueueIcon> {
public:
    enum State { kNormal, kActive, kEmpty, kAttackIn, kAttackOut, kDead };

    static constexpr auto kClass = "scene::battle::QueueIcon";
    static void bind(Binding<QueueIcon>& binding) {
        binding.members({LAYOUT_MEMBER(heroIcon_), LAYOUT_MEMBER(progressBar_), LAYOUT_MEMBER(deadIcon_),
                         LAYOUT_MEMBER(animationRootNode_), LAYOUT_MEMBER(numberIcon_), LAYOUT_MEMBER(popupNode_)});
        binding.widgetClasses<control::NodeWithScaleChangedCallback>();
    }
    std::function<void()> widthChangedCallback;

    /// `number` is the hero's position in the queue, starting at 1.
    void onLayoutLoaded(int number);
    void setHero(const asset_mgr::AvatarWithScaling& avatar);
    void setState(State state);
    /// Sets the health bar without playing the hit animation.
    void showHealth(float percent);
    /// Sets the health bar. If the health has decreased, plays the hit animation.
    void setHealth(float percent);
    float width() const { return animationRootNode_->boundingBox().size.width; }
    /// Returns the position for popup labels in world coordinates.
    engine::Point popupLocation() const { return popupNode_->toWorldSpace({}); }

private:
    /// Returns whether the icon is enlarged: while the hero is the team's active hero, and while the hero joins another
    /// hero's attack.
    bool isEnlarged() const { return state_ == kActive || state_ == kAttackIn; }

    Owned<engine::Sprite> heroIcon_;
    Owned<engine::Sprite> progressBar_;  // sprite of a full bar; replaced with `bar_` at run time
    Owned<engine::Sprite> deadIcon_;
    Owned<control::NodeWithScaleChangedCallback> animationRootNode_;
    Owned<engine::Node> numberIcon_;
    Owned<engine::Node> popupNode_;
    Owned<engine::ProgressBar> bar_;
    State state_ = kNormal;
    float healthPercent_ = 100;
};

/// Row of eight hero icons. The first hero's icon is closest to the middle of the screen. Heroes after the eighth have
/// no icon.
class QueueControl : public LayoutWidget<QueueControl, engine::Layer> {
public:
    static constexpr auto kClass = "scene::battle::QueueControl";
    static void bind(Binding<QueueControl>& binding) {
        binding.members({LAYOUT_MEMBER(icon1_), LAYOUT_MEMBER(icon2_), LAYOUT_MEMBER(icon3_), LAYOUT_MEMBER(icon4_),
                         LAYOUT_MEMBER(icon5_), LAYOUT_MEMBER(icon6_), LAYOUT_MEMBER(icon7_), LAYOUT_MEMBER(icon8_),
                         LAYOUT_MEMBER(effectNode_)});
        binding.widgetClasses<QueueIcon>();
    }
    void onLayoutLoaded();
    /// Returns null if there is no icon with this index.
    QueueIcon* icon(int index) const;
    void setState(int index, QueueIcon::State state);
    void onActivated(int index);
    /// Shows a label at a reduced size above the icon.
    void addPopupLabel(int index, PopupLabel* label);

protected:
    /// Arranges the icons. Called again when the width of an icon has changed.
    virtual void layout() {}
    /// Places the icons side by side, starting with the last icon at `firstX`. `direction` is 1 to continue to the
    /// right, or -1 to continue to the left.
    void arrangeIcons(float firstX, float direction);

private:
    std::array<QueueIcon*, 8> icons() const;
    Owned<QueueIcon> icon1_;
    Owned<QueueIcon> icon2_;
    Owned<QueueIcon> icon3_;
    Owned<QueueIcon> icon4_;
    Owned<QueueIcon> icon5_;
    Owned<QueueIcon> icon6_;
    Owned<QueueIcon> icon7_;
    Owned<QueueIcon> icon8_;
    Owned<engine::Node> effectNode_;
    int activeIndex_ = -1;  // -1 if no hero has been active yet
};

class LeftQueueControl : public LayoutWidget<LeftQueueControl, QueueControl> {
public:
    static constexpr auto kClass = "scene::battle::LeftQueueControl";

protected:
    void layout() override;
};
class RightQueueControl : public LayoutWidget<RightQueueControl, QueueControl> {
public:
    static constexpr auto kClass = "scene::battle::RightQueueControl";

protected:
    void layout() override;
};

}  // namespace qorv::scene::battle
