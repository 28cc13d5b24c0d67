// The heroes of one side in their order: small icons that tell how each is, and whose turn it is.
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
    /// It is wider or narrower than before.
    std::function<void()> widthChangedCallback;

    void onLayoutLoaded(int number);
    void setHero(const asset_mgr::AvatarWithScaling& picture);
    void setState(State state);
    /// Without the look of a hit.
    void showHealth(float percent);
    void setHealth(float percent);
    float width() const { return animationRootNode_->boundingBox().size.width; }
    /// Where labels pop up, in the world.
    engine::Point popupLocation() const { return popupNode_->toWorldSpace({}); }

private:
    /// It stands out from the others.
    bool isRaised() const { return state_ == kActivated || state_ == kAttackIn; }

    Owned<engine::Sprite> heroIcon_;
    Owned<engine::Sprite> progressBar_;  // the picture of a full one
    Owned<engine::Sprite> deadIcon_;
    Owned<control::NodeWithScaleChangedCallback> animationRootNode_;
    Owned<engine::Node> numberIcon_;
    Owned<engine::Node> popupNode_;
    Owned<engine::ProgressBar> bar_;
    State state_ = kNormal;
    float health_ = 100;
};

/// Keeps its icons side by side, the first one nearest to the middle of the screen. There are eight; what belongs to
/// others is not shown.
class QueueControl : public LayoutWidget<QueueControl, engine::Layer> {
public:
    static constexpr auto kClass = "scene::battle::QueueControl";
    static void bind(Binding<QueueControl>& b) {
        b.members({BOUND(icon1_), BOUND(icon2_), BOUND(icon3_), BOUND(icon4_), BOUND(icon5_), BOUND(icon6_),
                   BOUND(icon7_), BOUND(icon8_), BOUND(effectNode_)});
        b.embeds<QueueIcon>();
    }
    void onLayoutLoaded();
    /// Null for a place that has none.
    QueueIcon* icon(int index) const;
    void setState(int index, QueueIcon::State state);
    void onActivated(int index);
    /// Small, above the icon.
    void addPopupLabel(int index, PopupLabel* label);

protected:
    virtual void layout() {}
    /// From there on, the last icon first: to the right with 1, to the left with -1.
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
