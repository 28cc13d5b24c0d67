#pragma once

namespace engine {

/// Starts the sound thread. It plays the music and effects of `Audio` on the machine's sound card, so that no frame has
/// to wait for a file or for the sound card. Without a sound card, the thread reads no files and logs nothing, but
/// regularly checks whether one has been connected.
void startSound();
/// Stops all sound and ends the thread.
void stopSound();

}  // namespace engine
