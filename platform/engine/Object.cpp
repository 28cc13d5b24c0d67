#include "engine/Object.h"

#include <vector>

#include "engine/FramePool.h"

namespace engine {
namespace {

std::vector<Object*>& autoreleased() {
    static auto* const objects = new std::vector<Object*>;  // outlives the client's static owners
    return *objects;
}

}  // namespace

void Object::release() noexcept {
    if (--references_ > 0) return;
    life_.reset();          // first, so that no destructor below finds the dying object by its token
    references_ = 1 << 30;  // a destructor may still retain and release
    delete this;
}

void Object::autorelease() { autoreleased().push_back(this); }

std::weak_ptr<Object* const> Object::lifeToken() const {
    if (!life_) life_ = std::make_shared<Object* const>(const_cast<Object*>(this));
    return life_;
}

void drainFramePool() {
    // What dies here may hand over further objects: those wait for the next frame's end.
    std::vector<Object*> ended;
    ended.swap(autoreleased());
    for (Object* object : ended) object->release();
}

}  // namespace engine
