// For players who are no people: the host's scripts, and tests.
#pragma once
#include <string>

namespace engine {

class Node;
class TextLabel;

/// The label of the running scene that shows the text where a player can see it: neither clipped away by a list nor
/// covered by a picture or a popup. One that says only this comes before one that contains it, then the topmost. Null
/// when there is none.
TextLabel* findShownText(const std::string& text);
/// The same within one node, whatever covers that.
TextLabel* findShownText(Node* root, const std::string& text);

}  // namespace engine
