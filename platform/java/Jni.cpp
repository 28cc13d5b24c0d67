#include "java/Jni.h"

#include <pthread.h>

#include <algorithm>

#include "engine/SystemLog.h"
#include "engine/Text.h"

namespace engine {
namespace {

constexpr std::string_view kTextType = "Ljava/lang/String;";
constexpr char32_t kReplacementCharacter = 0xFFFD;

/// Returns a method's parameter types, followed by its return type. Returns an empty list if the signature is invalid.
std::vector<std::string_view> parseSignature(std::string_view signature) {
    const std::size_t closingBracket = signature.find(')');
    if (!signature.starts_with('(') || closingBracket == std::string_view::npos) return {};
    const std::string_view resultType = signature.substr(closingBracket + 1);
    if (resultType.empty()) return {};
    std::vector<std::string_view> types;
    for (std::size_t begin = 1; begin < closingBracket;) {
        const std::size_t elementType = signature.find_first_not_of('[', begin);  // skips the "[" of array types
        const bool isClass = signature[elementType] == 'L';
        const std::size_t lastCharacter = isClass ? signature.find(';', elementType) : elementType;
        if (lastCharacter >= closingBracket) return {};  // also true if the semicolon is missing (`npos`)
        types.push_back(signature.substr(begin, lastCharacter + 1 - begin));
        begin = lastCharacter + 1;
    }
    types.push_back(resultType);
    return types;
}

/// Clears the pending exception and writes it to the system log.
void logException(JNIEnv* env, const std::string& call) {
    const jthrowable exception = env->ExceptionOccurred();
    env->ExceptionClear();
    const jclass objectClass = env->FindClass("java/lang/Object");
    const jmethodID toString =
        objectClass ? env->GetMethodID(objectClass, "toString", "()Ljava/lang/String;") : nullptr;
    const jobject text = toString ? env->CallObjectMethod(exception, toString) : nullptr;
    const bool hasToStringFailed = env->ExceptionCheck();
    env->ExceptionClear();
    const std::string description = hasToStringFailed ? "an exception" : fromJavaText(env, static_cast<jstring>(text));
    writeSystemLog(LogLevel::kWarning, "java", call + ": " + description);
}

}  // namespace

JNIEnv* jniEnvironment(JavaVM* javaVm) {
    void* env = nullptr;
    if (javaVm->GetEnv(&env, JNI_VERSION_1_4) == JNI_OK) return static_cast<JNIEnv*>(env);
    // Detach the thread in the destructor of a pthread key. That destructor runs after those of C++ thread-local
    // variables, which may still release Java objects.
    static const pthread_key_t detachingKey = [] {
        pthread_key_t key;
        pthread_key_create(&key, [](void* value) { static_cast<JavaVM*>(value)->DetachCurrentThread(); });
        return key;
    }();
    const bool isAttached = javaVm->AttachCurrentThreadAsDaemon(&env, /*args=*/nullptr) == JNI_OK;
    if (!isAttached) return nullptr;
    pthread_setspecific(detachingKey, javaVm);
    return static_cast<JNIEnv*>(env);
}

jstring toJavaText(JNIEnv* env, std::string_view text) {
    std::u16string utf16;
    for (const char32_t character : decodeUtf8(text)) {
        const bool needsTwoUnits = character >= 0x10000;
        if (needsTwoUnits) {
            utf16 += char16_t(0xD800 + ((character - 0x10000) >> 10));
            utf16 += char16_t(0xDC00 + (character & 0x3FF));
        } else {
            utf16 += char16_t(character);
        }
    }
    return env->NewString(reinterpret_cast<const jchar*>(utf16.data()), jsize(utf16.size()));
}

std::string fromJavaText(JNIEnv* env, jstring text) {
    if (!text) return {};
    std::vector<jchar> utf16(std::size_t(env->GetStringLength(text)));
    env->GetStringRegion(text, 0, jsize(utf16.size()), utf16.data());
    const auto isHighSurrogate = [](char32_t unit) { return unit >= 0xD800 && unit < 0xDC00; };
    const auto isLowSurrogate = [](char32_t unit) { return unit >= 0xDC00 && unit < 0xE000; };
    std::u32string characters;
    for (std::size_t i = 0; i < utf16.size(); ++i) {
        const char32_t unit = utf16[i], nextUnit = i + 1 < utf16.size() ? utf16[i + 1] : 0;
        if (isHighSurrogate(unit) && isLowSurrogate(nextUnit)) {
            characters += 0x10000 + ((unit - 0xD800) << 10) + (nextUnit - 0xDC00);
            ++i;  // skips the low surrogate
        } else {
            const bool isInvalid = isHighSurrogate(unit) || isLowSurrogate(unit);
            characters += isInvalid ? kReplacementCharacter : unit;
        }
    }
    return encodeUtf8(characters);
}

JniInvoker::JniInvoker(JavaVM* javaVm, jclass application) : javaVm_(javaVm) {
    JNIEnv* const env = jniEnvironment(javaVm);
    const jclass classClass = env->FindClass("java/lang/Class");
    const jmethodID getClassLoader = env->GetMethodID(classClass, "getClassLoader", "()Ljava/lang/ClassLoader;");
    const jobject loader = env->CallObjectMethod(application, getClassLoader);
    if (env->ExceptionCheck()) env->ExceptionClear();  // `loader` is then null, and all later calls fail
    const jclass loaderClass = env->FindClass("java/lang/ClassLoader");
    loadClass_ = env->GetMethodID(loaderClass, "loadClass", "(Ljava/lang/String;)Ljava/lang/Class;");
    loader_ = createGlobalReference(env, loader);
    // Delete the local references explicitly, because this code doesn't run in a JNI local frame, which would delete
    // them.
    for (const jobject localReference : {jobject(classClass), loader, jobject(loaderClass)})
        env->DeleteLocalRef(localReference);
}

std::optional<JavaValue> JniInvoker::call(const JavaObject& object, const std::string& className,
                                          const std::string& method, const std::string& signature,
                                          const std::vector<JavaValue>& arguments) {
    JNIEnv* const env = jniEnvironment(javaVm_);
    if (!env) return std::nullopt;
    std::optional<JavaValue> result;
    const jint localReferences = jint(arguments.size()) + 16;  // one per argument, plus spare ones for other objects
    const bool hasFrame = env->PushLocalFrame(localReferences) == 0;
    if (hasFrame)
        result = callInFrame(env, static_cast<jobject>(object.get()), className, method, signature, arguments);
    if (env->ExceptionCheck()) {
        logException(env, className + '.' + method);
        result.reset();
    }
    if (hasFrame) env->PopLocalFrame(/*result=*/nullptr);
    return result;
}

std::optional<JavaValue> JniInvoker::callInFrame(JNIEnv* env, jobject object, const std::string& className,
                                                 const std::string& method, const std::string& signature,
                                                 const std::vector<JavaValue>& arguments) {
    const std::vector<std::string_view> types = parseSignature(signature);
    const bool isStatic = !object;
    const std::optional<Method> javaMethod = findMethod(env, isStatic, className, method, signature);
    if (!javaMethod) return std::nullopt;
    const bool hasMethod = isStatic || env->IsInstanceOf(object, static_cast<jclass>(javaMethod->owner.get()));
    bool matchesSignature = hasMethod && types.size() == arguments.size() + 1;
    std::vector<jvalue> values;
    for (std::size_t i = 0; matchesSignature && i < arguments.size(); ++i) {
        const std::optional<jvalue> value = toJava(env, types[i], arguments[i]);
        matchesSignature = value.has_value();
        if (matchesSignature) values.push_back(*value);
    }
    if (matchesSignature) return invoke(env, object, *javaMethod, types.back(), values.data());
    writeSystemLog(LogLevel::kError, "java", className + '.' + method + ": called with other than " + signature);
    return std::nullopt;
}

// --- Classes and methods

JavaObject JniInvoker::createGlobalReference(JNIEnv* env, jobject object) const {
    return {env->NewGlobalRef(object), [javaVm = javaVm_](void* reference) {
                // Don't use `env` here: the last copy may be destroyed on another thread, which has its own
                // environment.
                JNIEnv* const currentEnv = jniEnvironment(javaVm);
                if (currentEnv) currentEnv->DeleteGlobalRef(static_cast<jobject>(reference));
            }};
}

JavaObject JniInvoker::findClass(JNIEnv* env, std::string name) {
    {
        const std::lock_guard lock(mutex_);
        if (const auto it = classes_.find(name); it != classes_.end()) return it->second;
    }
    if (!loader_) return nullptr;
    std::string nameWithDots = name;
    std::replace(nameWithDots.begin(), nameWithDots.end(), '/', '.');
    const jstring javaName = toJavaText(env, nameWithDots);
    const auto loader = static_cast<jobject>(loader_.get());
    // Don't use `JNIEnv::FindClass`: on a thread that was attached by native code, it only finds system classes.
    const jobject loadedClass = javaName ? env->CallObjectMethod(loader, loadClass_, javaName) : nullptr;
    if (env->ExceptionCheck() || !loadedClass) return nullptr;
    const std::lock_guard lock(mutex_);
    JavaObject& cachedClass = classes_[std::move(name)];
    cachedClass = createGlobalReference(env, loadedClass);
    return cachedClass;
}

std::optional<JniInvoker::Method> JniInvoker::findMethod(JNIEnv* env, bool isStatic, const std::string& className,
                                                         const std::string& method, const std::string& signature) {
    const std::string key = (isStatic ? "static " : "") + className + '.' + method + signature;
    {
        const std::lock_guard lock(mutex_);
        if (const auto it = methods_.find(key); it != methods_.end()) return it->second;
    }
    const JavaObject owner = findClass(env, className);
    if (!owner) return std::nullopt;
    const auto ownerClass = static_cast<jclass>(owner.get());
    const jmethodID id = isStatic ? env->GetStaticMethodID(ownerClass, method.c_str(), signature.c_str())
                                  : env->GetMethodID(ownerClass, method.c_str(), signature.c_str());
    if (!id) return std::nullopt;
    const std::lock_guard lock(mutex_);
    return methods_.insert_or_assign(key, Method{owner, id}).first->second;
}

// --- Arguments and results

std::optional<jvalue> JniInvoker::toJava(JNIEnv* env, std::string_view type, const JavaValue& value) {
    jvalue result{};
    const auto* const int32 = std::get_if<std::int32_t>(&value);
    const auto* const int64 = std::get_if<std::int64_t>(&value);
    const auto* const real = std::get_if<double>(&value);
    switch (type[0]) {
        case 'Z':
            if (int32) result.z = *int32 != 0;
            return int32 ? std::optional(result) : std::nullopt;
        case 'I':
            if (int32) result.i = *int32;
            return int32 ? std::optional(result) : std::nullopt;
        case 'J':
            if (int32) result.j = *int32;
            if (int64) result.j = *int64;
            return int32 || int64 ? std::optional(result) : std::nullopt;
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
    const bool isNull = std::holds_alternative<std::monostate>(value);
    if (isNull) return result;
    if (const auto* const text = std::get_if<std::string>(&value)) {
        result.l = toJavaText(env, *text);
        return type == kTextType && result.l ? std::optional(result) : std::nullopt;
    }
    const auto* const object = std::get_if<JavaObject>(&value);
    if (!object) return std::nullopt;
    const std::string_view className = type.substr(1, type.size() - 2);  // without "L" and ";"
    const JavaObject argumentClass = findClass(env, std::string(className));
    if (!argumentClass) return std::nullopt;
    result.l = static_cast<jobject>(object->get());
    const bool hasType = env->IsInstanceOf(result.l, static_cast<jclass>(argumentClass.get()));
    return hasType ? std::optional(result) : std::nullopt;
}

std::optional<JavaValue> JniInvoker::invoke(JNIEnv* env, jobject object, const Method& method,
                                            std::string_view resultType, const jvalue* arguments) const {
    const auto ownerClass = static_cast<jclass>(method.owner.get());
#define CALL(ResultType)                                                   \
    (object ? env->Call##ResultType##MethodA(object, method.id, arguments) \
            : env->CallStatic##ResultType##MethodA(ownerClass, method.id, arguments))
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
    return createGlobalReference(env, result);
}

}  // namespace engine
