#include "utility/CustomShaderManager.h"

#include "engine/Files.h"
#include "engine/Node.h"
#include "engine/Renderer.h"

namespace qorv::utility {

engine::Shader* CustomShaderManager::programForCustomShader(CustomShader) {
    static auto* const gray = [] {
        auto* const made = new engine::Ref<engine::Shader>;
        engine::Files::instance().onContentInvalidated([made] { *made = nullptr; });
        return made;
    }();
    if (!*gray)
        *gray = engine::Shader::create(engine::Files::instance().read("shader/gray.vsh").value_or(""),
                                       engine::Files::instance().read("shader/gray.fsh").value_or(""));
    return gray->get();
}

void setGray(engine::Node& node, bool gray) {
    node.effects().shader =
        gray ? CustomShaderManager::instance().programForCustomShader(CustomShaderManager::kGray) : nullptr;
}

}  // namespace qorv::utility
