// Lets the game be heard.
#pragma once

namespace engine {

/// What `Audio` is asked for is played on the machine's sound card from now on, by a thread of its own, so that no
/// frame waits for a file or for the card. Where there is no card, nothing is read and nothing is said, until there
/// is one.
void startSound();
/// All is silent at once.
void endSound();

}  // namespace engine
