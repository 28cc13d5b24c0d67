#include "engine/Object.h"

#include <vector>

#include "engine/FramePool.h"

namespace engine {
namespace {

std::vector<Object*>& autoreleased() {
    // Never destroyed, because the client's static objects may still use it at exit.
    static auto* const objects = new std::vector<Object*>;
    return *objects;
}

}  // namespace

void Object::release() noexcept {
    if (--references_ > 0) return;
    life_.reset();          // first, so that the lifetime token expires before any destructor runs
    references_ = 1 << 30;  // prevents a second deletion if a destructor calls `retain` and `release`
    delete this;
}

void Object::autorelease() { autoreleased().push_back(this); }

std::weak_ptr<Object* const> Object::lifeToken() const {
    if (!life_) life_ = std::make_shared<Object* const>(const_cast<Object*>(this));
    return life_;
}

void drainFramePool() {
    // Destructors may autorelease further objects. Those are released at the end of the next frame.
    std::vector<Object*> ended;
    ended.swap(autoreleased());
    for (Object* object : ended) object->release();
}

}  // namespace engine
