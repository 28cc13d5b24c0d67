#pragma once
#include "scene/ViewScene.h"
#include "scene/formation_preview/MainUi.h"

namespace qorv::scene::formation_preview {

/// Scene that shows another player's formation. It is pushed on top of the current scene. The exit button returns to
/// that scene.
class Scene : public ViewScene<MainUi> {
public:
    Scene();
    using ViewScene::init;
    bool init(const pb::entity::game::user_data::Player& player);
    void onEnterTransitionFinished() override;
};

}  // namespace qorv::scene::formation_preview
