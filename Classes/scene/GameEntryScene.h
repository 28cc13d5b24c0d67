// The last step into the game: the server hands over the player, and the town opens.
#pragma once
#include <cstdint>
#include <functional>

#include "scene/MessageBoxScene.h"

namespace qorv::scene {

/// Base of the two scenes from which the game is entered.
class GameEntryScene : public MessageBoxScene {
public:
    explicit GameEntryScene(Ident ident) : MessageBoxScene(ident, false) {}

protected:
    /// `answered` runs for every end of the attempt; after a failure the player may try again, or stay.
    void enterGameServer(std::uint32_t serverId, std::function<void()> answered = {});
};

}  // namespace qorv::scene
