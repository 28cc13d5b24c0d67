// The one seam to the Java application: class, method, signature.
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

/// A Java object that the native side holds; dropped with its last copy, on any thread.
using JavaObject = std::shared_ptr<void>;
/// Nothing for void and for null. Texts are UTF-8 here; boolean and int both arrive as int.
using JavaValue = std::variant<std::monostate, std::int32_t, std::int64_t, double, std::string, JavaObject>;

class JavaSeam {
public:
    virtual ~JavaSeam() = default;
    /// Calls a static method, or with an `object` one of its own. Empty when class or method is missing, or when the
    /// call left an exception, which is cleared.
    virtual std::optional<JavaValue> call(const JavaObject& object, const std::string& className,
                                          const std::string& method, const std::string& signature,
                                          const std::vector<JavaValue>& arguments) = 0;
};

std::optional<JavaValue> callJava(const std::string& className, const std::string& method, const std::string& signature,
                                  const std::vector<JavaValue>& arguments = {});
std::optional<JavaValue> callJavaObject(const JavaObject& object, const std::string& className,
                                        const std::string& method, const std::string& signature,
                                        const std::vector<JavaValue>& arguments = {});

/// Without a seam every method is missing.
void setJavaSeam(std::shared_ptr<JavaSeam> seam);

/// Stands in for the Java application in tests. What is not in the table is missing.
class JavaTable : public JavaSeam {
public:
    using Method = std::function<std::optional<JavaValue>(const std::vector<JavaValue>& arguments)>;
    void set(const std::string& className, const std::string& method, const std::string& signature, Method function);
    void setResult(const std::string& className, const std::string& method, const std::string& signature,
                   JavaValue result);
    void remove(const std::string& className, const std::string& method);
    /// "class.method" of every call that found its method.
    const std::vector<std::string>& calls() const { return calls_; }

    std::optional<JavaValue> call(const JavaObject& object, const std::string& className, const std::string& method,
                                  const std::string& signature, const std::vector<JavaValue>& arguments) override;

private:
    std::map<std::string, Method> methods_;  // by class, method and signature
    std::vector<std::string> calls_;
};

}  // namespace engine
