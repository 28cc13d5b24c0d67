// The references that objects have handed to the frame.
#pragma once

namespace engine {

/// Drops them. The director does so at the end of each step; tests without frames may too.
void drainFramePool();

}  // namespace engine
