// What a screen will show once it exists: texts, pictures and rows of lists, in the places that the layout leaves
// empty.
#pragma once
#include <string>

namespace engine {
class Node;
}

namespace look {

/// Fills what the client's classes would fill. `layout` tells the language, and where the rows of lists are.
void showSamples(engine::Node* root, const std::string& layout);

}  // namespace look
