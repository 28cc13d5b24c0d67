#pragma once

namespace qorv::scene {
class GameScene;
}

namespace qorv::utility {

/// Functions that change the running scene. All scene changes use them. If the new scene is null because it couldn't be
/// created, the player sees a message and returns to the title screen, where the game's files can be repaired.
struct SceneSwitcher {
    /// Replaces the current scene, with a short fade.
    static void replace(scene::GameScene* scene);
    static void push(scene::GameScene* scene, bool animated);
    static void pop();
};

}  // namespace qorv::utility
