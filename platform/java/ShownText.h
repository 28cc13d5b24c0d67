// For players who are no people: the host's scripts, and tests.
#pragma once
#include <string>

namespace engine {

class Node;
class TextLabel;

/// The topmost label of the running scene that holds the text and can be seen. Null when there is none.
TextLabel* findShownText(const std::string& text);
/// The same within one node.
TextLabel* findShownText(Node* root, const std::string& text);

}  // namespace engine
