// The counted base of everything that the engine and the client share, its owners, and its life tokens.
#pragma once
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

namespace engine {

/// An object with a count of references: 1 at construction, destroyed by the last `release`.
/// Main thread only. A life token may be copied and dropped on any thread, but asked only on the main one.
class Object {
public:
    Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    void retain() noexcept { ++references_; }
    void release() noexcept;
    /// Hands one reference to the frame, which drops it when it ends.
    void autorelease();
    int referenceCount() const noexcept { return references_; }

    /// Expires when the object begins to die, before any destructor runs.
    std::weak_ptr<Object* const> lifeToken() const;

protected:
    virtual ~Object() = default;

private:
    int references_ = 1;
    mutable std::shared_ptr<Object* const> life_;
};

/// A counted owner. It takes a reference of its own; `adopt` takes over the caller's.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : object_(object) {
        if (object_) object_->retain();
    }
    Ref(const Ref& other) : Ref(other.object_) {}
    Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : Ref(other.get()) {}
    ~Ref() {
        if (object_) object_->release();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }
    static Ref adopt(T* object) {
        Ref result;
        result.object_ = object;
        return result;
    }

    T* get() const noexcept { return object_; }
    T* operator->() const noexcept { return object_; }
    T& operator*() const noexcept { return *object_; }
    explicit operator bool() const noexcept { return object_ != nullptr; }
    friend bool operator==(const Ref& a, const Ref& b) { return a.object_ == b.object_; }
    friend bool operator==(const Ref& a, const T* b) { return a.object_ == b; }

private:
    T* object_ = nullptr;
};

/// Knows an object without keeping it alive.
template <class T>
class Weak {
public:
    Weak() = default;
    Weak(T* object) : object_(object) {
        if (object) token_ = object->lifeToken();
    }
    /// The object with a reference of its own, or empty once it is gone.
    Ref<T> lock() const { return token_.expired() ? Ref<T>() : Ref<T>(object_); }
    explicit operator bool() const { return !token_.expired(); }

private:
    T* object_ = nullptr;
    std::weak_ptr<Object* const> token_;
};

/// Initialises a new object with the arguments. It belongs to the frame then. Null when its `init` fails.
template <class T, class... Args>
T* initialized(T* object, Args&&... args) {
    if (!object->init(std::forward<Args>(args)...)) {
        object->release();
        return nullptr;
    }
    object->autorelease();
    return object;
}

/// Binds a method to an object that may be gone when the call comes: then nothing happens, and the result is the
/// default one. The object is kept alive until its method has returned.
template <class T, class Base, class Result, class... Args>
requires std::is_base_of_v<Base, T>
auto bindAlive(T* object, Result (Base::*method)(Args...)) {
    return [weak = Weak<T>(object), method](Args... args) -> Result {
        if (Ref<T> alive = weak.lock()) return (alive.get()->*method)(std::forward<Args>(args)...);
        return Result();
    };
}

/// The same for a function object, mostly a lambda that holds `this`.
template <class T, class Function>
requires(!std::is_member_function_pointer_v<Function>) auto bindAlive(T* object, Function function) {
    return [weak = Weak<T>(object), function = std::move(function)]<class... Args>(Args&&... args) {
        using Result = std::invoke_result_t<const Function&, Args...>;
        if (Ref<T> alive = weak.lock()) return Result(function(std::forward<Args>(args)...));
        return Result();
    };
}

}  // namespace engine
