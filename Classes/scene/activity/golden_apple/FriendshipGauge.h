// How fond a goddess is of the player: a bar that fills, with a heart.
#pragma once
#include "Entity/Game/Activity/ActivityRefreshData.pb.h"
#include "control/AtlasNumber.h"
#include "engine/Particles.h"
#include "engine/Sprite.h"
#include "scene/activity/ActivityDataManager.h"

namespace qorv::scene::activity::golden_apple {

using Progress = pb::entity::game::activity::GoldenAppleProgress;

/// What the server calls her.
int optionOf(Godness godness);

class HeartIcon : public LayoutWidget<HeartIcon> {
public:
    static constexpr auto kClass = "scene::activity::golden_apple::HeartIcon";
    static void bind(Binding<HeartIcon>& b) { b.members({BOUND(lightEffect_)}); }
    void setPercent(float percent);
    /// Where a shown one stopped in the middle, it stands as it should.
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
    /// Full at 255.
    static std::uint8_t lightOpacityFromPercent(float percent);

private:
    ShownValue<float> percent_{-1};
    Owned<engine::Sprite> lightEffect_, progressBar_;
    Owned<engine::ProgressBar> bar_;
    Owned<engine::Node> currentLabelNode_, totalLabelNode_;
    Owned<control::LabelAtlasWithKerning> currentLabel_, totalLabel_;
    Owned<HeartIcon> heartIcon_;
};

/// Two swarms of sparks, the livelier the fonder she is. A further base of what shows her.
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
