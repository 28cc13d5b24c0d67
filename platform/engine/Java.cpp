#include "engine/Java.h"

#include "engine/SystemLog.h"

namespace engine {
namespace {

std::shared_ptr<JavaInvoker>& currentInvoker() {
    static auto* const instance = new std::shared_ptr<JavaInvoker>;
    return *instance;
}

std::string keyOf(const std::string& className, const std::string& method, const std::string& signature) {
    return className + '.' + method + signature;
}

}  // namespace

std::optional<JavaValue> callJava(const std::string& className, const std::string& method, const std::string& signature,
                                  const std::vector<JavaValue>& arguments) {
    return callJavaObject(nullptr, className, method, signature, arguments);
}

std::optional<JavaValue> callJavaObject(const JavaObject& object, const std::string& className,
                                        const std::string& method, const std::string& signature,
                                        const std::vector<JavaValue>& arguments) {
    const std::shared_ptr<JavaInvoker> invoker = currentInvoker();  // a copy keeps the object alive during the call
    return invoker ? invoker->call(object, className, method, signature, arguments) : std::nullopt;
}

void setJavaInvoker(std::shared_ptr<JavaInvoker> invoker) { currentInvoker() = std::move(invoker); }

void FakeJava::set(const std::string& className, const std::string& method, const std::string& signature,
                   Method function) {
    methods_[keyOf(className, method, signature)] = std::move(function);
}

void FakeJava::setResult(const std::string& className, const std::string& method, const std::string& signature,
                         JavaValue result) {
    set(className, method, signature, [result](const auto&) { return result; });
}

void FakeJava::remove(const std::string& className, const std::string& method) {
    // Removes all overloads of the method, because every signature begins with "(".
    const std::string keyPrefix = keyOf(className, method, /*signature=*/"(");
    std::erase_if(methods_, [&](const auto& entry) { return entry.first.starts_with(keyPrefix); });
}

std::optional<JavaValue> FakeJava::call(const JavaObject&, const std::string& className, const std::string& method,
                                        const std::string& signature, const std::vector<JavaValue>& arguments) {
    const auto it = methods_.find(keyOf(className, method, signature));
    if (it == methods_.end()) return std::nullopt;
    calls_.push_back(className + '.' + method);
    const Method function = it->second;  // a copy: the function may replace or remove itself
    return function(arguments);
}

}  // namespace engine
