// Widgets of the golden apple activity that show how much a goddess likes the player: a gauge, a heart and sparks.
#pragma once
#include "Entity/Game/Activity/ActivityRefreshData.pb.h"
#include "control/AtlasNumber.h"
#include "engine/Particles.h"
#include "engine/Sprite.h"
#include "scene/activity/ActivityDataManager.h"

namespace qorv::scene::activity::golden_apple {

using Progress = pb::entity::game::activity::GoldenAppleProgress;

/// Returns the `GoldenAppleOption` value that identifies the goddess in server calls.
int optionOf(Godness godness);

class HeartIcon : public LayoutWidget<HeartIcon> {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::HeartIcon";
    static void bind(Binding<HeartIcon>& b) { b.members({BOUND(lightEffect_)}); }
    void setPercent(float percent);
    /// Shows the current percentage again, because leaving the screen may have interrupted the icon's timeline.
    void onEnter() override;

private:
    void lightUp();
    float percent_ = 0;
    Owned<engine::Sprite> lightEffect_;
};

class FriendshipGaugeControl : public LayoutWidget<FriendshipGaugeControl> {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::FriendshipGaugeControl";
    static void bind(Binding<FriendshipGaugeControl>& b) {
        b.members({BOUND(lightEffect_), BOUND(progressBar_), BOUND(currentLabelNode_), BOUND(totalLabelNode_),
                   BOUND(heartIcon_)});
        b.embeds<HeartIcon>();
    }
    void onLayoutLoaded();
    void setValue(std::uint32_t current, std::uint32_t total);
    /// Returns the light effect's opacity (0 to 255) for a gauge that is filled to `percent`. The light reaches full
    /// opacity at about 90 percent.
    static std::uint8_t lightOpacityFromPercent(float percent);

private:
    ShownValue<float> percent_{-1};
    Owned<engine::Sprite> lightEffect_, progressBar_;
    Owned<engine::ProgressBar> bar_;
    Owned<engine::Node> currentLabelNode_, totalLabelNode_;
    Owned<control::LabelAtlasWithKerning> currentLabel_, totalLabel_;
    Owned<HeartIcon> heartIcon_;
};

/// Mixin for widgets that show a goddess. The more she likes the player, the more sparks its two particle systems emit.
class Sparks {
protected:
    template <class Self>
    static void bindSparks(Binding<Self>& b) {
        b.members({{"particleSystem1_", &Sparks::particleSystem1_}, {"particleSystem2_", &Sparks::particleSystem2_}});
    }
    void restartSparks();
    void showSparks(const Progress& progress);

private:
    Owned<engine::Particles> particleSystem1_, particleSystem2_;
};

}  // namespace qorv::scene::activity::golden_apple
