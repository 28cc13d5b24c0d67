#include "utility/LayoutClass.h"

#ifndef NDEBUG
namespace qorv {

std::vector<LayoutClass>& layoutClasses() {
    static std::vector<LayoutClass> classes;
    return classes;
}

void (*layoutHandlerListener)(const engine::Node* owner, const std::string& name) = nullptr;

}  // namespace qorv
#endif
