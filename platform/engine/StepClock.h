// The clock that moves with the frames, where no real one is set.
#pragma once

namespace engine {

/// Called by the director alone.
void advanceStepClock(double seconds);

}  // namespace engine
