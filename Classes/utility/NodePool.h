// Keeps up to eight objects that come and go often, with all that they have loaded.
#pragma once
#include <vector>

#include "utility/Logger.h"
#include "utility/Nodes.h"
#include "utility/Singleton.h"

namespace qorv::utility {

template <class T>
class NodePool : public Singleton<NodePool<T>> {
public:
    NodePool() { TRACE_CONSTRUCTION(); }
    ~NodePool() { TRACE_DESTRUCTION(); }

    /// The one that came back last, or a new one. Null when its `init` fails.
    engine::Ref<T> alloc() {
        if (!idle_.empty()) {
            engine::Ref<T> object = std::move(idle_.back());
            idle_.pop_back();
            object->removeFromParent();
            LOG_INFO("(A)从缓冲池中分配");
            return object;
        }
        engine::Ref<T> object = createNode<T>();
        LOG_INFO("(B)从内存中分配");
        if (!object) ASSERTION_LINE();
        return object;
    }

    /// A ninth one is let go.
    void free(T* object) {
        if (idle_.size() >= kCapacity) return;
        object->reset();
        idle_.push_back(object);
        LOG_INFO("回收到缓冲池中");
    }

private:
    static constexpr std::size_t kCapacity = 8;
    std::vector<engine::Ref<T>> idle_;
};

}  // namespace qorv::utility
