// The last step into the game: the server hands over the player, and the town opens.
#pragma once
#include <cstdint>
#include <functional>

#include "panel/message_box/MessageBoxContainer.h"
#include "scene/GameScene.h"

namespace qorv::scene {

/// Base of the two scenes from which the game is entered.
class GameEntryScene : public GameScene, public panel::message_box::MessageBoxContainer {
public:
    explicit GameEntryScene(Ident ident) : GameScene(ident, false), MessageBoxContainer(this) {}
    void onExit() override;

protected:
    /// `answered` runs for every end of the attempt; after a failure the player may try again, or stay.
    void enterGameServer(std::uint32_t serverId, std::function<void()> answered = {});
};

}  // namespace qorv::scene
