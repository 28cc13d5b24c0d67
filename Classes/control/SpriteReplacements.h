// Layouts hold plain pictures where the client puts what they stand for.
#pragma once
#include "engine/EditBox.h"
#include "engine/Sprite.h"

namespace qorv::control {

// Both take the sprite's place in its parent, its look, and the timelines that move it. When it has no parent, that is
// logged, and they stand nowhere either.

/// The picture of a full bar becomes one that fills from left to right.
engine::ProgressBar* replaceByProgressBar(engine::Sprite* sprite);
/// The picture of a field becomes the ground of one to type into, for up to 255 characters.
engine::EditBox* replaceByEditBox(engine::Sprite* sprite, int touchPriority);

}  // namespace qorv::control
