// The one place where the running scene changes.
#pragma once

namespace qorv::scene {
class GameScene;
}

namespace qorv::utility {

/// Null stands for a scene that could not be made: the player is told, and goes to the title, where he can repair the
/// game.
struct SceneSwitcher {
    /// With a short fade.
    static void replace(scene::GameScene* scene);
    static void push(scene::GameScene* scene, bool animated);
    static void pop();
};

}  // namespace qorv::utility
