#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "scene/MessageBoxScene.h"

namespace qorv::scene {

/// Optional settings of `enterGameServer`.
struct GameEntryOptions {
    /// Called when the attempt has ended: the player has entered the game, has cancelled after a failure, or was
    /// refused by the server.
    std::function<void()> answered = {};
    /// Called if the server has refused the request. Replaces the message box that offers a retry. `text` is the reason
    /// to show to the player.
    std::function<void(const std::string& text)> refused = {};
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
