#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "scene/MessageBoxScene.h"

namespace qorv::scene {

/// Options for `enterGameServer`.
struct GameEntryOptions {
    /// Called when the attempt to enter the game is over: the player has entered it, the server has refused, or the
    /// player has cancelled after a failure.
    std::function<void()> onFinished = {};
    /// Called if the server refuses to let the player enter. `text` is the reason to show to the player. If this
    /// function is empty, a message box offers a retry instead.
    std::function<void(const std::string& text)> onError = {};
};

/// Base class for the title scene and the player creation scene. `enterGameServer` loads the player's data from the
/// server and opens the town.
class GameEntryScene : public MessageBoxScene {
public:
    explicit GameEntryScene(Ident ident) : MessageBoxScene(ident, false) {}

protected:
    void enterGameServer(std::uint32_t serverId, const GameEntryOptions& options = {});
};

}  // namespace qorv::scene
