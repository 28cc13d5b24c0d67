#include "engine/Object.h"

#include <vector>

#include "engine/FramePool.h"

namespace engine {
namespace {

std::vector<Object*>& autoreleasedObjects() {
    // Never destroyed, because the client's static objects may still use it at exit.
    static auto* const objects = new std::vector<Object*>;
    return *objects;
}

}  // namespace

void Object::release() noexcept {
    if (--referenceCount_ > 0) return;
    lifeToken_.reset();         // first, so that the lifetime token expires before any destructor runs
    referenceCount_ = 1 << 30;  // prevents a second deletion if a destructor calls `retain` and `release`
    delete this;
}

void Object::autorelease() { autoreleasedObjects().push_back(this); }  // released by `drainFramePool`

std::weak_ptr<Object* const> Object::lifeToken() const {
    if (!lifeToken_) lifeToken_ = std::make_shared<Object* const>(const_cast<Object*>(this));
    return lifeToken_;
}

void drainFramePool() {
    // Move the objects to a local list, because destructors may autorelease other objects. Those are released at the
    // end of the next frame.
    std::vector<Object*> objectsToRelease;
    objectsToRelease.swap(autoreleasedObjects());
    for (Object* object : objectsToRelease) object->release();
}

}  // namespace engine
