#pragma once
#include <algorithm>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/SystemLog.h"

namespace qorv::net {

/// Pool of up to 16 unused objects. The most recently returned object is reused first. Thread-safe.
template <class T>
class ObjectPool {
public:
    static constexpr std::size_t kCapacity = 16;

    virtual ~ObjectPool() = default;

    /// Returns an unused object, or a new one if there is none.
    std::shared_ptr<T> take() {
        const std::lock_guard lock(mutex_);
        while (!idleObjects_.empty()) {
            std::shared_ptr<T> object = std::move(idleObjects_.back());
            idleObjects_.pop_back();
            // Skip an object if its previous user still holds a reference to it: that user would see the next user's
            // data.
            if (object.use_count() == 1) return object;
        }
        return std::make_shared<T>();
    }

    void free(std::shared_ptr<T> object) {
        if (!object) return;
        if (isIdle(object)) {
            LOG_FAILED_ASSERTION();
            return;
        }
        // Don't hold the lock during `reset()`: it destroys callbacks, whose destructors may use this pool.
        object->reset();
        const std::lock_guard lock(mutex_);
        if (idleObjects_.size() < kCapacity) idleObjects_.push_back(std::move(object));
    }

    std::size_t idleCount() const {
        const std::lock_guard lock(mutex_);
        return idleObjects_.size();
    }

private:
    bool isIdle(const std::shared_ptr<T>& object) const {
        const std::lock_guard lock(mutex_);
        return std::find(idleObjects_.begin(), idleObjects_.end(), object) != idleObjects_.end();
    }

    mutable std::mutex mutex_;
    std::vector<std::shared_ptr<T>> idleObjects_;
};

}  // namespace qorv::net
