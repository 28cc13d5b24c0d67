#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "scene/MessageBoxScene.h"

namespace qorv::scene {

/// Optional settings of `enterGameServer`.
struct GameEntryOptions {
    /// Called when the attempt to enter the game ends: the player enters the game, cancels after a failure, or is
    /// refused by the server.
    std::function<void()> onFinished = {};
    /// Called if the server refuses to let the player enter. `text` is the reason to show to the player. If this
    /// function is empty, a message box offers a retry instead.
    std::function<void(const std::string& text)> onError = {};
};

/// Base class of the title scene and the scene that creates a player. Both can enter the game: `enterGameServer` loads
/// the player's data from the server and opens the town.
class GameEntryScene : public MessageBoxScene {
public:
    explicit GameEntryScene(Ident ident) : MessageBoxScene(ident, false) {}

protected:
    void enterGameServer(std::uint32_t serverId, const GameEntryOptions& options = {});
};

}  // namespace qorv::scene
