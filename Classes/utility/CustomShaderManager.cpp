/*
 * Builds the grey shader on demand, shares it between nodes and switches it on or off for each
 * node.
 */
#include "utility/CustomShaderManager.h"

#include "engine/Files.h"
#include "engine/Node.h"
#include "engine/Renderer.h"

namespace qorv::utility {

engine::Shader* CustomShaderManager::programForCustomShader(CustomShader) {  // `kGray` is the only one
    // The reference stays on the heap for the whole process, because the callback below keeps
    // using its address.
    static auto* const cachedShader = [] {
        auto* const shader = new engine::Ref<engine::Shader>;
        // A content update can replace the shader's files, so load them again afterwards.
        engine::Files::instance().onContentInvalidated([shader] { *shader = nullptr; });
        return shader;
    }();
    if (!*cachedShader) {
        // A file that can't be read counts as empty source text.
        const std::string vertexShader = engine::Files::instance().read("shader/gray.vsh").value_or("");
        const std::string fragmentShader = engine::Files::instance().read("shader/gray.fsh").value_or("");
        *cachedShader = engine::Shader::create(vertexShader, fragmentShader);
    }
    return cachedShader->get();
}

void setGray(engine::Node& node, bool isGray) {
    auto& shaders = CustomShaderManager::instance();
    // Null also removes any other shader that was set on the node.
    node.mutableRenderState().shader = isGray ? shaders.programForCustomShader(CustomShaderManager::kGray) : nullptr;
}

}  // namespace qorv::utility
