// Sample text, pictures and list rows for the nodes that a layout leaves empty and the client fills at run time.
#pragma once
#include <string>

namespace engine {
class Node;
}

namespace look {

/// Fills the empty labels, pictures and lists below `root` with sample text and pictures. The text is in the language
/// of the layout, which is part of its name `layout`.
void showSamples(engine::Node* root, const std::string& layout);

}  // namespace look
