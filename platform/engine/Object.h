// Reference-counted base class for engine and client objects, with its smart pointers and lifetime tokens.
#pragma once
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

namespace engine {

/// Reference-counted object. The count is 1 after construction, and the last `release` destroys the object. Main thread
/// only. Lifetime tokens can be copied and destroyed on any thread, but must only be checked on the main thread.
class Object {
public:
    Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    void retain() noexcept { ++referenceCount_; }
    void release() noexcept;
    /// Releases one reference at the end of the current frame.
    void autorelease();
    int referenceCount() const noexcept { return referenceCount_; }

    /// Returns a lifetime token: a weak pointer that expires when the object is about to be destroyed, before any
    /// destructor runs.
    std::weak_ptr<Object* const> lifeToken() const;

protected:
    virtual ~Object() = default;

private:
    int referenceCount_ = 1;
    mutable std::shared_ptr<Object* const> lifeToken_;
};

/// Smart pointer that owns a reference. The constructor adds a reference; `adopt` takes over one that the caller owns.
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

/// Weak reference to an object: it doesn't keep the object alive.
template <class T>
class Weak {
public:
    Weak() = default;
    Weak(T* object) : object_(object) {
        if (object) token_ = object->lifeToken();
    }
    /// Returns an owning reference, or an empty one if the object has been destroyed.
    Ref<T> lock() const { return token_.expired() ? Ref<T>() : Ref<T>(object_); }
    explicit operator bool() const { return !token_.expired(); }

private:
    T* object_ = nullptr;
    std::weak_ptr<Object* const> token_;
};

/// Calls `init` on a new object and autoreleases it. If `init` fails, destroys the object and returns null.
template <class T, class... Args>
T* initAndAutorelease(T* object, Args&&... args) {
    if (!object->init(std::forward<Args>(args)...)) {
        object->release();
        return nullptr;
    }
    object->autorelease();
    return object;
}

/// Returns a callback that calls a method of `object`. Once the object has been destroyed, the callback does nothing
/// and returns a default value. The object is kept alive until the method returns.
template <class T, class Base, class Result, class... Args>
requires std::is_base_of_v<Base, T>
auto bindWeak(T* object, Result (Base::*method)(Args...)) {
    return [weak = Weak<T>(object), method](Args... args) -> Result {
        if (Ref<T> target = weak.lock()) return (target.get()->*method)(std::forward<Args>(args)...);
        return Result();
    };
}

/// Returns a callback that calls `function`, usually a lambda that captures `this`. Once `object` has been destroyed,
/// the callback does nothing and returns a default value.
template <class T, class Function>
requires(!std::is_member_function_pointer_v<Function>) auto bindWeak(T* object, Function function) {
    return [weak = Weak<T>(object), function = std::move(function)]<class... Args>(Args&&... args) {
        using Result = std::invoke_result_t<const Function&, Args...>;
        if (Ref<T> target = weak.lock()) return Result(function(std::forward<Args>(args)...));
        return Result();
    };
}

}  // namespace engine
