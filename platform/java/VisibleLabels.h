// Functions that find text on screen, for scripts and tests that play the game.
#pragma once
#include <string>

namespace engine {

class Node;
class TextLabel;

/// Returns the visible label in the running scene that contains the text, or null if there is none. Ignores labels that
/// are clipped by a list or covered by an image or a popup. Prefers an exact match, then the topmost label.
TextLabel* findVisibleLabel(const std::string& text);
/// Searches only `root` and its descendants. All other nodes are ignored, even if they cover the text.
TextLabel* findVisibleLabel(Node* root, const std::string& text);

}  // namespace engine
