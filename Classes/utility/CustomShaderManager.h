// Ways of drawing of our own: grey, for the dead and the locked.
#pragma once
#include "utility/Singleton.h"

namespace engine {
class Node;
class Shader;
}  // namespace engine

namespace qorv::utility {

class CustomShaderManager : public Singleton<CustomShaderManager> {
public:
    enum CustomShader { kGray };
    /// Made from the files "shader/gray.vsh" and "shader/gray.fsh" at first use.
    engine::Shader* programForCustomShader(CustomShader shader);
};

/// Draws the node with its children in grey, or in colour again.
void setGray(engine::Node& node, bool gray);

}  // namespace qorv::utility
