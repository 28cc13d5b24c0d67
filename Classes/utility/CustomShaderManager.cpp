#include "utility/CustomShaderManager.h"

#include "engine/Files.h"
#include "engine/Node.h"
#include "engine/Renderer.h"

namespace qorv::utility {

engine::Shader* CustomShaderManager::programForCustomShader(CustomShader) {
    static auto* const cachedShader = [] {
        auto* const emptyCache = new engine::Ref<engine::Shader>;
        engine::Files::instance().onContentInvalidated([emptyCache] { *emptyCache = nullptr; });
        return emptyCache;
    }();
    if (!*cachedShader) {
        const std::string vertexShader = engine::Files::instance().read("shader/gray.vsh").value_or("");
        const std::string fragmentShader = engine::Files::instance().read("shader/gray.fsh").value_or("");
        *cachedShader = engine::Shader::create(vertexShader, fragmentShader);
    }
    return cachedShader->get();
}

void setGray(engine::Node& node, bool isGray) {
    auto& shaders = CustomShaderManager::instance();
    node.mutableRenderState().shader = isGray ? shaders.programForCustomShader(CustomShaderManager::kGray) : nullptr;
}

}  // namespace qorv::utility
