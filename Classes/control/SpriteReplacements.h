// Replaces the placeholder sprites of layouts by progress bars and edit boxes.
#pragma once
#include "engine/EditBox.h"
#include "engine/Sprite.h"

namespace qorv::control {

// Both functions return a node that replaces the sprite in its parent, with the same look and timelines. If the sprite
// has no parent, this is logged, and the returned node has no parent either.

/// Replaces the sprite of a full bar by a progress bar that fills from left to right.
engine::ProgressBar* replaceByProgressBar(engine::Sprite* sprite);
/// Replaces a sprite by an edit box for up to 255 characters. The sprite's picture becomes the background.
engine::EditBox* replaceByEditBox(engine::Sprite* sprite, int touchPriority);

}  // namespace qorv::control
