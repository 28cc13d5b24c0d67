// Functions that call methods of the Java application. A method is identified by its class name, method name and JNI
// signature.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace engine {

/// Reference to a Java object. The object is released when the last copy of the reference is destroyed, which may
/// happen on any thread.
using JavaObject = std::shared_ptr<void>;
/// Argument or result of a Java call. `std::monostate` represents void and null, and `std::int32_t` both int and
/// boolean. Strings are UTF-8.
using JavaValue = std::variant<std::monostate, std::int32_t, std::int64_t, double, std::string, JavaObject>;

class JavaInvoker {
public:
    virtual ~JavaInvoker() = default;
    /// Calls an instance method of `object`, or a static method if `object` is null. Returns `nullopt` if the class or
    /// method doesn't exist or the call throws an exception. The exception is cleared.
    virtual std::optional<JavaValue> call(const JavaObject& object, const std::string& className,
                                          const std::string& method, const std::string& signature,
                                          const std::vector<JavaValue>& arguments) = 0;
};

std::optional<JavaValue> callJava(const std::string& className, const std::string& method, const std::string& signature,
                                  const std::vector<JavaValue>& arguments = {});
std::optional<JavaValue> callJavaObject(const JavaObject& object, const std::string& className,
                                        const std::string& method, const std::string& signature,
                                        const std::vector<JavaValue>& arguments = {});

/// Sets the implementation of all Java calls. Without one, every call fails as if the method didn't exist.
void setJavaInvoker(std::shared_ptr<JavaInvoker> invoker);

/// Fake Java application for tests. Calls to methods that have not been registered fail.
class FakeJava : public JavaInvoker {
public:
    using Method = std::function<std::optional<JavaValue>(const std::vector<JavaValue>& arguments)>;
    void set(const std::string& className, const std::string& method, const std::string& signature, Method function);
    void setResult(const std::string& className, const std::string& method, const std::string& signature,
                   JavaValue result);
    void remove(const std::string& className, const std::string& method);
    /// Returns the calls that were made, as "class.method". Calls to missing methods are not included.
    const std::vector<std::string>& calls() const { return calls_; }

    std::optional<JavaValue> call(const JavaObject& object, const std::string& className, const std::string& method,
                                  const std::string& signature, const std::vector<JavaValue>& arguments) override;

private:
    std::map<std::string, Method> methods_;  // the key contains class, method and signature
    std::vector<std::string> calls_;
};

}  // namespace engine
