// The one place where the running scene changes.
#pragma once

namespace qorv::scene {
class GameScene;
}

namespace qorv::utility {

struct SceneSwitcher {
    /// With a short fade. Null changes nothing.
    static void replace(scene::GameScene* scene);
    static void push(scene::GameScene* scene, bool animated);
    static void pop();
};

}  // namespace qorv::utility
