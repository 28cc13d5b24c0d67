// Widgets that show the player's friendship with a goddess: a gauge, a heart and particles. Used by the golden apple
// activity (limited-time event).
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
    /// Restarts the icon's animation, which may have been interrupted when the icon left the screen.
    void onEnter() override;

private:
    /// Sets the light effect's opacity for the current percentage.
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

/// Mixin with two particle systems, for widgets that show a goddess. The particle rate rises with the player's
/// friendship points.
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
