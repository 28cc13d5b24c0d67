#include "java/Jni.h"

#include <pthread.h>

#include <algorithm>

#include "engine/SystemLog.h"
#include "engine/Text.h"

namespace engine {
namespace {

constexpr std::string_view kTextType = "Ljava/lang/String;";
constexpr char32_t kNoCharacter = 0xFFFD;

/// Returns the types of a method's arguments, followed by the type of its result. Returns an empty list if the
/// signature is invalid.
std::vector<std::string_view> typesOf(std::string_view signature) {
    std::vector<std::string_view> types;
    const std::size_t close = signature.find(')');
    if (!signature.starts_with('(') || close == std::string_view::npos || close + 1 == signature.size()) return {};
    for (std::size_t start = 1, end; start < close; start = end) {
        end = signature.find_first_not_of('[', start);
        end = signature[end] == 'L' ? signature.find(';', end) + 1 : end + 1;
        if (end == 0 || end > close) return {};
        types.push_back(signature.substr(start, end - start));
    }
    types.push_back(signature.substr(close + 1));
    return types;
}

/// Clears the pending exception and writes it to the system log.
void reportException(JNIEnv* env, const std::string& call) {
    const jthrowable thrown = env->ExceptionOccurred();
    env->ExceptionClear();
    const jclass type = env->FindClass("java/lang/Object");
    const jmethodID toText = type ? env->GetMethodID(type, "toString", "()Ljava/lang/String;") : nullptr;
    const jobject text = toText ? env->CallObjectMethod(thrown, toText) : nullptr;
    const bool failed = env->ExceptionCheck();
    env->ExceptionClear();
    writeSystemLog(LogLevel::kWarning, "java",
                   call + ": " + (failed ? "an exception" : fromJavaText(env, static_cast<jstring>(text))));
}

}  // namespace

JNIEnv* jniEnvironment(JavaVM* machine) {
    void* env = nullptr;
    if (machine->GetEnv(&env, JNI_VERSION_1_4) == JNI_OK) return static_cast<JNIEnv*>(env);
    // Detach the thread in the destructor of a pthread key. It runs after the destructors of thread-local variables,
    // which may still release Java objects.
    static const pthread_key_t attached = [] {
        pthread_key_t key;
        pthread_key_create(&key, [](void* vm) { static_cast<JavaVM*>(vm)->DetachCurrentThread(); });
        return key;
    }();
    if (machine->AttachCurrentThreadAsDaemon(&env, nullptr) != JNI_OK) return nullptr;
    pthread_setspecific(attached, machine);
    return static_cast<JNIEnv*>(env);
}

jstring toJavaText(JNIEnv* env, std::string_view text) {
    std::u16string units;
    for (const char32_t character : decodeUtf8(text)) {
        if (character >= 0x10000) units += char16_t(0xD800 + ((character - 0x10000) >> 10));
        units += character >= 0x10000 ? char16_t(0xDC00 + (character & 0x3FF)) : char16_t(character);
    }
    return env->NewString(reinterpret_cast<const jchar*>(units.data()), jsize(units.size()));
}

std::string fromJavaText(JNIEnv* env, jstring text) {
    if (!text) return {};
    std::vector<jchar> units(std::size_t(env->GetStringLength(text)));
    env->GetStringRegion(text, 0, jsize(units.size()), units.data());
    std::u32string characters;
    for (std::size_t i = 0; i < units.size(); ++i) {
        const char32_t unit = units[i];
        const bool first = unit >= 0xD800 && unit < 0xDC00;
        if (first && i + 1 < units.size() && units[i + 1] >= 0xDC00 && units[i + 1] < 0xE000)
            characters += 0x10000 + ((unit - 0xD800) << 10) + (units[++i] - char32_t(0xDC00));
        else
            characters += unit >= 0xD800 && unit < 0xE000 ? kNoCharacter : unit;
    }
    return encodeUtf8(characters);
}

JniInvoker::JniInvoker(JavaVM* machine, jclass application) : machine_(machine) {
    JNIEnv* const env = jniEnvironment(machine);
    const jclass classType = env->FindClass("java/lang/Class");
    const jmethodID getLoader = env->GetMethodID(classType, "getClassLoader", "()Ljava/lang/ClassLoader;");
    const jobject loader = env->CallObjectMethod(application, getLoader);
    if (env->ExceptionCheck()) env->ExceptionClear();  // without a class loader, later calls fail
    const jclass loaderType = env->FindClass("java/lang/ClassLoader");
    loadClass_ = env->GetMethodID(loaderType, "loadClass", "(Ljava/lang/String;)Ljava/lang/Class;");
    loader_ = hold(env, loader);
    for (const jobject local : {jobject(classType), loader, jobject(loaderType)}) env->DeleteLocalRef(local);
}

std::optional<JavaValue> JniInvoker::call(const JavaObject& object, const std::string& className,
                                          const std::string& method, const std::string& signature,
                                          const std::vector<JavaValue>& arguments) {
    JNIEnv* const env = jniEnvironment(machine_);
    if (!env) return std::nullopt;
    std::optional<JavaValue> result;
    const bool framed = env->PushLocalFrame(jint(arguments.size()) + 16) == 0;
    if (framed) result = callInFrame(env, static_cast<jobject>(object.get()), className, method, signature, arguments);
    if (env->ExceptionCheck()) {
        reportException(env, className + '.' + method);
        result.reset();
    }
    if (framed) env->PopLocalFrame(nullptr);
    return result;
}

std::optional<JavaValue> JniInvoker::callInFrame(JNIEnv* env, jobject object, const std::string& className,
                                                 const std::string& method, const std::string& signature,
                                                 const std::vector<JavaValue>& arguments) {
    const std::vector<std::string_view> types = typesOf(signature);
    const std::optional<Method> found = findMethod(env, !object, className, method, signature);
    if (!found) return std::nullopt;
    bool fits = types.size() == arguments.size() + 1 &&
                (!object || env->IsInstanceOf(object, static_cast<jclass>(found->owner.get())));
    std::vector<jvalue> values;
    for (std::size_t i = 0; fits && i < arguments.size(); ++i) {
        const std::optional<jvalue> value = toJava(env, types[i], arguments[i]);
        fits = value.has_value();
        if (fits) values.push_back(*value);
    }
    if (fits) return invoke(env, object, *found, types.back(), values.data());
    writeSystemLog(LogLevel::kError, "java", className + '.' + method + ": called with other than " + signature);
    return std::nullopt;
}

// --- Classes and methods

JavaObject JniInvoker::hold(JNIEnv* env, jobject object) const {
    return {env->NewGlobalRef(object), [machine = machine_](void* held) {
                if (JNIEnv* const current = jniEnvironment(machine))
                    current->DeleteGlobalRef(static_cast<jobject>(held));
            }};
}

JavaObject JniInvoker::findClass(JNIEnv* env, std::string name) {
    {
        const std::lock_guard lock(mutex_);
        if (const auto known = classes_.find(name); known != classes_.end()) return known->second;
    }
    if (!loader_) return nullptr;
    std::string dotted = name;
    std::replace(dotted.begin(), dotted.end(), '/', '.');
    const jstring text = toJavaText(env, dotted);
    const jobject found = text ? env->CallObjectMethod(static_cast<jobject>(loader_.get()), loadClass_, text) : nullptr;
    if (env->ExceptionCheck() || !found) return nullptr;
    const std::lock_guard lock(mutex_);
    return classes_[std::move(name)] = hold(env, found);
}

std::optional<JniInvoker::Method> JniInvoker::findMethod(JNIEnv* env, bool isStatic, const std::string& className,
                                                         const std::string& method, const std::string& signature) {
    const std::string key = (isStatic ? "static " : "") + className + '.' + method + signature;
    {
        const std::lock_guard lock(mutex_);
        if (const auto known = methods_.find(key); known != methods_.end()) return known->second;
    }
    const JavaObject owner = findClass(env, className);
    if (!owner) return std::nullopt;
    const auto type = static_cast<jclass>(owner.get());
    const jmethodID id = isStatic ? env->GetStaticMethodID(type, method.c_str(), signature.c_str())
                                  : env->GetMethodID(type, method.c_str(), signature.c_str());
    if (!id) return std::nullopt;
    const std::lock_guard lock(mutex_);
    return methods_.insert_or_assign(key, Method{owner, id}).first->second;
}

// --- Arguments and results

std::optional<jvalue> JniInvoker::toJava(JNIEnv* env, std::string_view type, const JavaValue& value) {
    jvalue result{};
    const auto* const number = std::get_if<std::int32_t>(&value);
    const auto* const large = std::get_if<std::int64_t>(&value);
    const auto* const real = std::get_if<double>(&value);
    switch (type[0]) {
        case 'Z':
            if (number) result.z = *number != 0;
            return number ? std::optional(result) : std::nullopt;
        case 'I':
            if (number) result.i = *number;
            return number ? std::optional(result) : std::nullopt;
        case 'J':
            if (number || large) result.j = large ? *large : *number;
            return number || large ? std::optional(result) : std::nullopt;
        case 'F':
            if (real) result.f = float(*real);
            return real ? std::optional(result) : std::nullopt;
        case 'D':
            if (real) result.d = *real;
            return real ? std::optional(result) : std::nullopt;
        case 'L':
            break;
        default:
            return std::nullopt;
    }
    if (std::holds_alternative<std::monostate>(value)) return result;
    if (const auto* const text = std::get_if<std::string>(&value)) {
        result.l = toJavaText(env, *text);
        return type == kTextType && result.l ? std::optional(result) : std::nullopt;
    }
    const auto* const object = std::get_if<JavaObject>(&value);
    const JavaObject wanted = object ? findClass(env, std::string(type.substr(1, type.size() - 2))) : nullptr;
    if (!wanted) return std::nullopt;
    result.l = static_cast<jobject>(object->get());
    return env->IsInstanceOf(result.l, static_cast<jclass>(wanted.get())) ? std::optional(result) : std::nullopt;
}

std::optional<JavaValue> JniInvoker::invoke(JNIEnv* env, jobject object, const Method& method,
                                            std::string_view resultType, const jvalue* arguments) const {
    const auto type = static_cast<jclass>(method.owner.get());
#define CALL(Kind)                                                   \
    (object ? env->Call##Kind##MethodA(object, method.id, arguments) \
            : env->CallStatic##Kind##MethodA(type, method.id, arguments))
    switch (resultType[0]) {
        case 'V':
            CALL(Void);
            return std::monostate();
        case 'Z':
            return std::int32_t(CALL(Boolean));
        case 'I':
            return CALL(Int);
        case 'J':
            return std::int64_t(CALL(Long));
        case 'F':
            return double(CALL(Float));
        case 'D':
            return CALL(Double);
        case 'L':
            break;
        default:
            return std::nullopt;
    }
    const jobject result = CALL(Object);
#undef CALL
    if (env->ExceptionCheck()) return std::nullopt;
    if (!result) return std::monostate();
    if (resultType == kTextType) return fromJavaText(env, static_cast<jstring>(result));
    return hold(env, result);
}

}  // namespace engine
