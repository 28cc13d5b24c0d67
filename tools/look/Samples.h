// Sample text, pictures and list rows for the nodes that a layout leaves empty and the client fills at run time.
#pragma once
#include <string>

namespace engine {
class Node;
}

namespace look {

/// Fills the empty labels, pictures and lists below `root` with sample text and pictures. `layout` is the layout's
/// name, which also determines the language of the text.
void showSamples(engine::Node* root, const std::string& layout);

}  // namespace look
