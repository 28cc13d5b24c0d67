#pragma once
#include "panel/message_box/MessageBoxContainer.h"
#include "scene/GameScene.h"

namespace qorv::scene {

/// Base class for scenes that can show message boxes.
class MessageBoxScene : public GameScene, public panel::message_box::MessageBoxContainer {
public:
    explicit MessageBoxScene(Ident ident, bool announcementBarShown = true)
        : GameScene(ident, announcementBarShown), MessageBoxContainer(this) {}
};

}  // namespace qorv::scene
