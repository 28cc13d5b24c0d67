// A layout's picture of a full bar, made into one that fills from left to right.
#pragma once
#include "engine/Sprite.h"

namespace qorv::control {

/// Takes the sprite's place in its parent. Null, with a line in the log, when it has none.
engine::ProgressBar* replaceByProgressBar(engine::Sprite* sprite);

}  // namespace qorv::control
