// Finds text on screen, for scripts and tests that play the game.
#pragma once
#include <string>

namespace engine {

class Node;
class TextLabel;

/// Returns the label that shows the text in the running scene, or null if there is none. Ignores labels that the player
/// can't see because they are clipped by a list or covered by an image or a popup. If several labels contain the text,
/// a label that shows exactly this text is preferred, and then the topmost one.
TextLabel* findVisibleLabel(const std::string& text);
/// Searches only in `root` and its children. Nodes outside of `root` are ignored, even if they cover the text.
TextLabel* findVisibleLabel(Node* root, const std::string& text);

}  // namespace engine
