// Sample text, pictures and list rows for the nodes that a layout leaves empty and the client fills at run time.
#pragma once
#include <string>

namespace engine {
class Node;
}

namespace look {

/// Fills the empty nodes below `root` with samples. `layout` is the name of the loaded layout, which determines the
/// language of the samples.
void showSamples(engine::Node* root, const std::string& layout);

}  // namespace look
