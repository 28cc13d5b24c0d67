#pragma once
#include <functional>
#include <vector>

#include "engine/Object.h"

namespace qorv::utility {

/// Pool that keeps up to eight unused engine objects. Reusing an object avoids loading its layout and pictures again.
/// If the pool is empty, `createObject` creates a new object. Objects that are created with different arguments need
/// separate pools.
template <class T>
class NodePool {
public:
    /// `createObject` must return an autoreleased object, as `createNode` does, or null.
    explicit NodePool(std::function<T*()> createObject) : createObject_(std::move(createObject)) {}

    /// Takes the most recently added object out of the pool. If the pool is empty, returns a new object, or null if it
    /// can't be created.
    engine::Ref<T> alloc() {
        if (unusedObjects_.empty()) return createObject_();
        engine::Ref<T> object = std::move(unusedObjects_.back());
        unusedObjects_.pop_back();
        // An object that was returned to the pool in its own `onExit` may still have a parent.
        object->removeFromParent();
        return object;
    }
    /// Puts an object into the pool. Does nothing if the pool is full.
    void free(T* object) {
        if (!isFull()) unusedObjects_.push_back(object);
    }
    std::size_t unusedCount() const { return unusedObjects_.size(); }
    bool isFull() const { return unusedObjects_.size() >= kCapacity; }

private:
    static constexpr std::size_t kCapacity = 8;
    std::function<T*()> createObject_;
    std::vector<engine::Ref<T>> unusedObjects_;
};

}  // namespace qorv::utility
