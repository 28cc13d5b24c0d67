#pragma once
#include <algorithm>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/SystemLog.h"

namespace qorv::net {

/// Keeps up to 16 unused objects for reuse. The object that was returned last is reused first. Thread-safe.
template <class T>
class ObjectPool {
public:
    static constexpr std::size_t kCapacity = 16;

    virtual ~ObjectPool() = default;

    /// Returns an unused object, or a new one if there is none.
    std::shared_ptr<T> take() {
        const std::lock_guard lock(mutex_);
        while (!idle_.empty()) {
            std::shared_ptr<T> object = std::move(idle_.back());
            idle_.pop_back();
            // Skip an object if its previous user still holds a reference to it: that user would see the next user's
            // data.
            if (object.use_count() == 1) return object;
        }
        return std::make_shared<T>();
    }

    void free(std::shared_ptr<T> object) {
        if (!object) return;
        {
            const std::lock_guard lock(mutex_);
            if (std::find(idle_.begin(), idle_.end(), object) != idle_.end()) return ASSERTION_LINE();
        }
        object->reset();
        const std::lock_guard lock(mutex_);
        if (idle_.size() < kCapacity) idle_.push_back(std::move(object));
    }

    std::size_t size() const {
        const std::lock_guard lock(mutex_);
        return idle_.size();
    }

private:
    mutable std::mutex mutex_;
    std::vector<std::shared_ptr<T>> idle_;
};

}  // namespace qorv::net
