// Widgets of the golden apple activity that show how much a goddess likes the player: a gauge, a heart and particles.
#pragma once
#include "Entity/Game/Activity/ActivityRefreshData.pb.h"
#include "control/AtlasNumber.h"
#include "engine/Particles.h"
#include "engine/Sprite.h"
#include "scene/activity/ActivityDataManager.h"

namespace qorv::scene::activity::golden_apple {

using Progress = pb::entity::game::activity::GoldenAppleProgress;

class HeartIcon : public LayoutWidget<HeartIcon> {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::HeartIcon";
    static void bind(Binding<HeartIcon>& binding) { binding.members({LAYOUT_MEMBER(lightEffect_)}); }
    void setPercent(float percent);
    /// Shows the current percentage again, because leaving the screen may have interrupted the icon's timeline.
    void onEnter() override;

private:
    /// Sets the light effect's opacity according to the current percentage.
    void updateLight();
    float percent_ = 0;
    Owned<engine::Sprite> lightEffect_;
};

class FriendshipGaugeControl : public LayoutWidget<FriendshipGaugeControl> {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::FriendshipGaugeControl";
    static void bind(Binding<FriendshipGaugeControl>& binding) {
        binding.members({LAYOUT_MEMBER(lightEffect_), LAYOUT_MEMBER(progressBar_), LAYOUT_MEMBER(currentLabelNode_),
                         LAYOUT_MEMBER(totalLabelNode_), LAYOUT_MEMBER(heartIcon_)});
        binding.widgetClasses<HeartIcon>();
    }
    void onLayoutLoaded();
    void setValue(std::uint32_t points, std::uint32_t maxPoints);
    /// Returns the light effect's opacity (0 to 255) for a gauge that is filled to `percent`. The light reaches full
    /// opacity at about 90 percent.
    static std::uint8_t lightOpacityFromPercent(float percent);

private:
    DisplayedValue<float> percent_{-1};
    Owned<engine::Sprite> lightEffect_, progressBar_;
    Owned<engine::ProgressBar> bar_;
    Owned<engine::Node> currentLabelNode_, totalLabelNode_;
    Owned<control::LabelAtlasWithKerning> currentLabel_, totalLabel_;
    Owned<HeartIcon> heartIcon_;
};

/// Mixin for widgets that show a goddess. The more she likes the player, the more particles its two systems emit.
class GoddessParticles {
protected:
    template <class Self>
    static void bindParticles(Binding<Self>& binding) {
        binding.members({LAYOUT_MEMBER(particleSystem1_), LAYOUT_MEMBER(particleSystem2_)});
    }
    void restartParticles();
    void updateParticleRate(const Progress& progress);

private:
    Owned<engine::Particles> particleSystem1_, particleSystem2_;
};

}  // namespace qorv::scene::activity::golden_apple
