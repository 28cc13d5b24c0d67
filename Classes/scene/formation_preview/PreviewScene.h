// The team of another player, to look at. Nothing of it touches the viewer's own.
#pragma once
#include "scene/ViewScene.h"
#include "scene/formation_preview/MainUi.h"

namespace qorv::scene::formation_preview {

/// Pushed over the scene that the player comes from, and back there when he leaves.
class Scene : public ViewScene<MainUi> {
public:
    Scene();
    using ViewScene::init;
    bool init(const pb::entity::game::user_data::Player& player);
    void onEnterTransitionFinished() override;
};

}  // namespace qorv::scene::formation_preview
