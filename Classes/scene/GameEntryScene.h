// The last step into the game: the server hands over the player, and the town opens.
#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "scene/MessageBoxScene.h"

namespace qorv::scene {

/// What a scene may want otherwise.
struct GameEntryOptions {
    /// For every end of the attempt; after a failure the player may try again, or stay.
    std::function<void()> answered = {};
    /// The server has answered, and lets nobody in: comes in place of the box that offers the same call again. The text
    /// is for the player.
    std::function<void(const std::string& text)> refused = {};
};

/// Base of the two scenes from which the game is entered.
class GameEntryScene : public MessageBoxScene {
public:
    explicit GameEntryScene(Ident ident) : MessageBoxScene(ident, false) {}

protected:
    void enterGameServer(std::uint32_t serverId, const GameEntryOptions& options = {});
};

}  // namespace qorv::scene
