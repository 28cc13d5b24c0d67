// Scene that shows the publisher's logo for two seconds.
#pragma once
#include "scene/GameScene.h"

namespace qorv::scene::logo {

class Scene : public GameScene {
public:
    Scene() : GameScene(Ident::kLogo, false) {}
    bool init() override;
    void onEnterTransitionFinished() override;

private:
    void gotoNextScene(float);
};

}  // namespace qorv::scene::logo
