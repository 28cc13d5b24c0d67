// Keeps objects that come and go often, with all that they have loaded.
#pragma once
#include <functional>
#include <vector>

#include "engine/Object.h"

namespace qorv::utility {

/// Up to eight idle objects of one kind, for whoever owns the pool. It makes new ones as its owner says: of one class
/// with other arguments, there are several pools.
template <class T>
class NodePool {
public:
    /// `make` gives an object as `createNode` does, or null.
    explicit NodePool(std::function<T*()> make) : make_(std::move(make)) {}

    /// The one that came back last, or a new one. Null when none can be made.
    engine::Ref<T> alloc() {
        if (idle_.empty()) return make_();
        engine::Ref<T> object = std::move(idle_.back());
        idle_.pop_back();
        object->removeFromParent();  // it may have come back from its own leaving
        return object;
    }
    /// A ninth one is let go.
    void free(T* object) {
        if (!isFull()) idle_.push_back(object);
    }
    std::size_t idle() const { return idle_.size(); }
    bool isFull() const { return idle_.size() >= kCapacity; }

private:
    static constexpr std::size_t kCapacity = 8;
    std::function<T*()> make_;
    std::vector<engine::Ref<T>> idle_;
};

}  // namespace qorv::utility
