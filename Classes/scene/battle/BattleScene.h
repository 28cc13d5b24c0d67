// Scene that replays a battle whose result the server has already determined, then opens the result scene.
#pragma once
#include <optional>

#include "scene/ViewScene.h"
#include "scene/battle/BattleContext.h"
#include "scene/battle/MainUi.h"
#include "scene/battle/ReplayManager.h"

namespace qorv::user_data {
struct ReplayData;
}

namespace qorv::scene::battle {

class Scene : public ViewScene<MainUi> {
public:
    Scene();
    using ViewScene::init;
    bool init(BattleContext context, const std::shared_ptr<user_data::ReplayData>& battle);

    void onEnter() override;
    void onEnterTransitionFinished() override;
    void onExit() override;

private:
    void update(float seconds);
    void onButtonClicked(int button);
    void switchToNextSpeed();
    void applyPlaybackSpeed();
    /// Opens the result scene when the battle ends or the player skips the rest of it. Further calls have no effect.
    void gotoResultScene();

    std::optional<BattleContext> context_;
    std::shared_ptr<user_data::ReplayData> battle_;  // null once the result scene has been opened
    std::optional<ReplayManager> replayManager_;
    unsigned speedIndex_ = 0;
};

}  // namespace qorv::scene::battle
