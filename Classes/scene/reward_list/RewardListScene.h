// Scene that lists the rewards that the player has received. Its button returns to the previous scene.
#pragma once
#include "scene/ViewScene.h"
#include "scene/reward_list/RewardListViews.h"

namespace qorv::scene::reward_list {

class Scene : public ViewScene<MainUi, GameScene> {
public:
    Scene() : ViewScene(Ident::kRewardList) {}
    using ViewScene::init;
    bool init(Ident returnTo, std::shared_ptr<const Loots> rewards);

private:
    void goBack();
    Ident returnTo_ = Ident::kTown;
};

}  // namespace qorv::scene::reward_list
