// Clock that advances with each frame. The engine uses it unless a real monotonic clock is set (Clock.h).
#pragma once

namespace engine {

/// Advances the frame clock. Only the director calls this function.
void advanceFrameClock(double seconds);

}  // namespace engine
