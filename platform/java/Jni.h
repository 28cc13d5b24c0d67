// Java as it is on a device: the seam over a virtual machine, and what native methods need.
#pragma once
#include <jni.h>

#include <map>
#include <mutex>
#include <string>
#include <string_view>

#include "engine/Java.h"

namespace engine {

/// The current thread's own, so never keep it. A thread that Java has not started is attached until it ends. Null when
/// the machine is gone.
JNIEnv* jniEnvironment(JavaVM* machine);

// Texts go through UTF-16: what JNI calls UTF-8 breaks an emoji. What is no character becomes U+FFFD.
jstring toJavaText(JNIEnv* env, std::string_view text);
/// Empty for null.
std::string fromJavaText(JNIEnv* env, jstring text);

/// Any thread may call. Every class and method is looked up once. What Java threw goes to the system log.
class JniSeam : public JavaSeam {
public:
    /// Classes are found as `application` finds them: a thread that was attached knows only those of the system.
    JniSeam(JavaVM* machine, jclass application);

    std::optional<JavaValue> call(const JavaObject& object, const std::string& className, const std::string& method,
                                  const std::string& signature, const std::vector<JavaValue>& arguments) override;

private:
    struct Method {
        JavaObject owner;
        jmethodID id;
    };
    // Within the caller's frame of local references. Null or empty, often with an exception, when it cannot be done.
    JavaObject hold(JNIEnv* env, jobject object) const;
    JavaObject findClass(JNIEnv* env, std::string name);
    std::optional<Method> findMethod(JNIEnv* env, bool isStatic, const std::string& className,
                                     const std::string& method, const std::string& signature);
    std::optional<jvalue> toJava(JNIEnv* env, std::string_view type, const JavaValue& value);
    std::optional<JavaValue> invoke(JNIEnv* env, jobject object, const Method& method, std::string_view resultType,
                                    const jvalue* arguments) const;
    std::optional<JavaValue> callInFrame(JNIEnv* env, jobject object, const std::string& className,
                                         const std::string& method, const std::string& signature,
                                         const std::vector<JavaValue>& arguments);

    JavaVM* machine_;
    JavaObject loader_;
    jmethodID loadClass_ = nullptr;
    std::mutex mutex_;  // the maps
    std::map<std::string, JavaObject> classes_;
    std::map<std::string, Method> methods_;  // by kind, class, method and signature
};

}  // namespace engine
