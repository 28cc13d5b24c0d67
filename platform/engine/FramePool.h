#pragma once

namespace engine {

/// Releases all objects that were autoreleased during the current frame. The director calls this function at the end of
/// each frame. Tests that don't run frames may call it directly.
void drainFramePool();

}  // namespace engine
