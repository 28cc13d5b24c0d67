// Making engine objects and owning them.
#pragma once
#include <functional>
#include <memory>
#include <utility>

#include "engine/Object.h"

namespace qorv {

/// Makes a node and initialises it with the arguments. It belongs to the frame then: keep it by an owner or a parent.
/// Null when its `init` fails.
template <class T, class... Args>
T* createNode(Args&&... args) {
    return engine::initialized(new T(), std::forward<Args>(args)...);
}

struct ReleaseObject {
    void operator()(engine::Object* object) const { object->release(); }
};

/// The one owner of a reference to an engine object.
template <class T>
using Owned = std::unique_ptr<T, ReleaseObject>;

/// Takes a reference of its own.
template <class T>
Owned<T> uniqued_from_object(T* object) {
    if (object) object->retain();
    return Owned<T>(object);
}

template <class T>
std::shared_ptr<T> shared_from_object(T* object) {
    if (!object) return nullptr;
    object->retain();
    return std::shared_ptr<T>(object, ReleaseObject());  // releases it when the count itself cannot be allocated
}

/// Calls a copy: the function may destroy the object that holds it.
template <class Function, class... Args>
void safeCallFunction(Function function, Args&&... args) {
    if (function) function(std::forward<Args>(args)...);
}

}  // namespace qorv
