// Calls to Java through JNI, and helper functions for native methods.
#pragma once
#include <jni.h>

#include <map>
#include <mutex>
#include <string>
#include <string_view>

#include "engine/Java.h"

namespace engine {

/// Returns the JNI environment of the current thread. Don't store it, since each thread has its own. If the thread
/// wasn't started by Java, attaches it to the Java virtual machine until the thread ends. Returns null if the virtual
/// machine no longer exists.
JNIEnv* jniEnvironment(JavaVM* javaVm);

// These functions convert between UTF-8 and Java strings. Don't use JNI's own UTF-8 functions instead: their modified
// UTF-8 encodes emoji differently. Invalid characters become U+FFFD.
jstring toJavaText(JNIEnv* env, std::string_view text);
/// Returns an empty string for null.
std::string fromJavaText(JNIEnv* env, jstring text);

/// Calls Java through JNI. Caches the classes and methods that it has looked up. Java exceptions are written to the
/// system log. Thread-safe.
class JniInvoker : public JavaInvoker {
public:
    /// Uses the class loader of `application` to find classes, because the default class loader of an attached thread
    /// only finds system classes.
    JniInvoker(JavaVM* javaVm, jclass application);

    std::optional<JavaValue> call(const JavaObject& object, const std::string& className, const std::string& method,
                                  const std::string& signature, const std::vector<JavaValue>& arguments) override;

private:
    struct Method {
        JavaObject owner;
        jmethodID id;
    };
    // These functions must be called inside a JNI local frame, which deletes their local references. On failure they
    // return null or `nullopt`, often with a pending Java exception.
    JavaObject createGlobalReference(JNIEnv* env, jobject object) const;
    JavaObject findClass(JNIEnv* env, std::string name);
    std::optional<Method> findMethod(JNIEnv* env, bool isStatic, const std::string& className,
                                     const std::string& method, const std::string& signature);
    std::optional<jvalue> toJava(JNIEnv* env, std::string_view type, const JavaValue& value);
    std::optional<JavaValue> invoke(JNIEnv* env, jobject object, const Method& method, std::string_view resultType,
                                    const jvalue* arguments) const;
    std::optional<JavaValue> callInFrame(JNIEnv* env, jobject object, const std::string& className,
                                         const std::string& method, const std::string& signature,
                                         const std::vector<JavaValue>& arguments);

    JavaVM* javaVm_;
    JavaObject loader_;
    jmethodID loadClass_ = nullptr;
    std::mutex mutex_;  // protects the maps
    std::map<std::string, JavaObject> classes_;
    std::map<std::string, Method> methods_;  // key: "static" for static methods, then class, method and signature
};

}  // namespace engine
