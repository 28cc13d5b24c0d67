// Functions to create engine objects, and smart pointers that own them.
#pragma once
#include <functional>
#include <memory>
#include <utility>

#include "engine/Object.h"

namespace qorv {

/// Creates a node and calls its `init` with the arguments. Returns null if `init` fails. The node is autoreleased: it's
/// destroyed after the current frame unless it is retained or has a parent.
template <class T, class... Args>
T* createNode(Args&&... args) {
    return engine::initAndAutorelease(new T(), std::forward<Args>(args)...);
}

struct ReleaseObject {
    void operator()(engine::Object* object) const { object->release(); }
};

/// Smart pointer that owns one reference to an engine object.
template <class T>
using Owned = std::unique_ptr<T, ReleaseObject>;

/// Retains the object and returns a smart pointer that releases it.
template <class T>
Owned<T> uniqued_from_object(T* object) {
    if (object) object->retain();
    return Owned<T>(object);
}

template <class T>
std::shared_ptr<T> shared_from_object(T* object) {
    if (!object) return nullptr;
    object->retain();
    return std::shared_ptr<T>(object, ReleaseObject());  // the deleter runs even if `shared_ptr`'s constructor throws
}

/// Calls a copy of the function, because the call may destroy the object that contains the original. Does nothing if
/// the function is empty.
template <class Function, class... Args>
void safeCallFunction(Function function, Args&&... args) {
    if (function) function(std::forward<Args>(args)...);
}

}  // namespace qorv
