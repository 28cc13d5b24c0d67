// The client's custom shaders. Currently there is only one, which draws dead heroes and locked features in grey.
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
    /// Returns the shader. It's created from "shader/gray.vsh" and "shader/gray.fsh" on first use.
    engine::Shader* programForCustomShader(CustomShader shader);
};

/// Draws the node and its children in grey. If `isGray` is false, draws them in colour again.
void setGray(engine::Node& node, bool isGray);

}  // namespace qorv::utility
