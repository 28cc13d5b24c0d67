// Shows a battle that the server has fought, and hands it over to its result.
#pragma once
#include <optional>

#include "scene/ViewScene.h"
#include "scene/battle/MainUi.h"
#include "scene/battle/ReplayManager.h"
#include "scene/battle/Way.h"

namespace qorv::user_data {
struct ReplayData;
}

namespace qorv::scene::battle {

class Scene : public ViewScene<MainUi> {
public:
    Scene();
    using ViewScene::init;
    bool init(Way way, const std::shared_ptr<user_data::ReplayData>& battle);

    void onEnter() override;
    void onEnterTransitionFinished() override;
    void onExit() override;

private:
    void update(float seconds);
    void onButtonClicked(int button);
    void accelerate();
    void applySpeed();
    /// Once, whoever asks first: the end of the battle, or the player.
    void gotoResultScene();

    std::optional<Way> way_;
    std::shared_ptr<user_data::ReplayData> battle_;
    std::optional<ReplayManager> replayManager_;
    unsigned level_ = 0;  // of the speed
};

}  // namespace qorv::scene::battle
