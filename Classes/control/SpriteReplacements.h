// Functions that replace the placeholder sprites of a layout with progress bars and edit boxes.
#pragma once
#include "engine/EditBox.h"
#include "engine/Sprite.h"

namespace qorv::control {

// These functions replace `sprite` in its parent with a new node, which takes over the sprite's appearance and
// timelines. If the sprite has no parent, they log an error and return the new node without a parent.

/// Replaces a sprite with a progress bar that fills from left to right. The sprite's picture becomes the full bar.
engine::ProgressBar* replaceByProgressBar(engine::Sprite* sprite);
/// Replaces a sprite with an edit box for up to 255 characters. The sprite's picture becomes the background.
engine::EditBox* replaceByEditBox(engine::Sprite* sprite, int touchPriority);

}  // namespace qorv::control
