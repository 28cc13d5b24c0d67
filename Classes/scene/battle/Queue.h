// Hero queue for one side of a battle: a row of small icons that show each hero's health and whose turn it is.
#pragma once
#include <array>

#include "asset_mgr/Avatars.h"
#include "control/Decorations.h"
#include "scene/battle/BattleLabels.h"

namespace qorv::scene::battle {

class QueueIcon : public LayoutWidget<QueueIcon> {
public:
    enum State { kNormal, kActivated, kEmpty, kAttackIn, kAttackOut, kDead };

    static constexpr auto kClass = "scene::battle::QueueIcon";
    static void bind(Binding<QueueIcon>& b) {
        b.members({BOUND(heroIcon_), BOUND(progressBar_), BOUND(deadIcon_), BOUND(animationRootNode_),
                   BOUND(numberIcon_), BOUND(popupNode_)});
        b.embeds<control::NodeWithScaleChangedCallback>();
    }
    std::function<void()> widthChangedCallback;

    void onLayoutLoaded(int number);
    void setHero(const asset_mgr::AvatarWithScaling& picture);
    void setState(State state);
    /// Sets the health bar without playing the hit animation.
    void showHealth(float percent);
    void setHealth(float percent);
    float width() const { return animationRootNode_->boundingBox().size.width; }
    /// Returns the position for popup labels in world coordinates.
    engine::Point popupLocation() const { return popupNode_->toWorldSpace({}); }

private:
    /// Whether the icon is enlarged, because it is the hero's turn or the hero has joined an attack.
    bool isRaised() const { return state_ == kActivated || state_ == kAttackIn; }

    Owned<engine::Sprite> heroIcon_;
    Owned<engine::Sprite> progressBar_;  // sprite of a full bar; replaced by `bar_`
    Owned<engine::Sprite> deadIcon_;
    Owned<control::NodeWithScaleChangedCallback> animationRootNode_;
    Owned<engine::Node> numberIcon_;
    Owned<engine::Node> popupNode_;
    Owned<engine::ProgressBar> bar_;
    State state_ = kNormal;
    float health_ = 100;
};

/// Row of eight hero icons. The first hero's icon is the one closest to the middle of the screen. If the team has more
/// than eight heroes, the others aren't shown.
class QueueControl : public LayoutWidget<QueueControl, engine::Layer> {
public:
    static constexpr auto kClass = "scene::battle::QueueControl";
    static void bind(Binding<QueueControl>& b) {
        b.members({BOUND(icon1_), BOUND(icon2_), BOUND(icon3_), BOUND(icon4_), BOUND(icon5_), BOUND(icon6_),
                   BOUND(icon7_), BOUND(icon8_), BOUND(effectNode_)});
        b.embeds<QueueIcon>();
    }
    void onLayoutLoaded();
    /// Returns null if there is no icon with this index.
    QueueIcon* icon(int index) const;
    void setState(int index, QueueIcon::State state);
    void onActivated(int index);
    /// Shows a label at a reduced size above the icon.
    void addPopupLabel(int index, PopupLabel* label);

protected:
    virtual void layout() {}
    /// Places the icons side by side, starting with the last icon at `x`. `direction` is 1 to continue to the right, or
    /// -1 to continue to the left.
    void layOut(float x, float direction);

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
    int activated_ = -1;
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
