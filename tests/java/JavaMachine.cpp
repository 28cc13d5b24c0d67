#include "java/JavaMachine.h"
#include "support/Folder.h"

#include <cstdarg>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <mutex>

extern "C" const char* __asan_default_options();
/// Disables the leak check, because the Java virtual machine (JVM) doesn't free its memory before the process ends.
extern "C" const char* __asan_default_options() { return "detect_leaks=0"; }

namespace {

std::mutex mutex;
/// Messages printed by the JVM, mainly about incorrect use of JNI. This string is never destroyed, because the JVM may
/// print messages until the process ends.
std::string& printedMessages = *new std::string;

jint recordMessage(FILE*, const char* format, va_list arguments) {
    char text[4096];
    const int length = std::vsnprintf(text, sizeof text, format, arguments);
    const std::lock_guard lock(mutex);
    printedMessages += text;
    return length;
}

/// Removes the JVM's warning about the SIGPIPE handler from `printedMessages`. The client's HTTP library briefly
/// ignores this signal when it closes a connection. If the JVM checks its signal handlers at that moment, it prints the
/// warning.
void removeSignalWarning() {
    constexpr std::string_view kEnd = "Consider using jsig library.\n";
    const std::size_t start = printedMessages.find("Warning: SIGPIPE handler modified!");
    if (start == std::string::npos) return;
    const std::size_t end = printedMessages.find(kEnd, start);  // not found if the JVM is still printing it
    printedMessages.erase(start, end == std::string::npos ? end : end + kEnd.size() - start);
}

}  // namespace

JavaMachine::JavaMachine() {
    folder_ = support::createTemporaryFolder("java");
    std::string classPath = "-Djava.class.path=" JAVA_HOST;
    char checkJni[] = "-Xcheck:jni", printHook[] = "vfprintf", heapLimit[] = "-Xmx256m",
         quickCompiler[] = "-XX:TieredStopAtLevel=1";
    JavaVMOption options[] = {
        {classPath.data(), nullptr}, {checkJni, nullptr},      {printHook, reinterpret_cast<void*>(recordMessage)},
        {heapLimit, nullptr},        {quickCompiler, nullptr},
    };
    JavaVMInitArgs settings{JNI_VERSION_1_8, jint(std::size(options)), options, JNI_FALSE};
    void* environment = nullptr;
    if (JNI_CreateJavaVM(&machine, &environment, &settings) != JNI_OK)
        ADD_FAILURE() << "can't start Java: " << printedMessages;
    env = static_cast<JNIEnv*>(environment);
}

JavaMachine::~JavaMachine() {
    support::removeFolder(folder_);
    const std::lock_guard lock(mutex);
    removeSignalWarning();
    EXPECT_EQ(printedMessages, "");
}

int JavaMachine::runHost(const std::string& script, std::vector<std::string> options) {
    std::ofstream(path("script")) << script;
    options.insert(options.end(), {"--library", CLIENT_LIBRARY, "--package", "../package", "--device", path("device"),
                                   "--script", path("script")});
    // Free the local references of each run, because a test may run the host many times.
    env->PushLocalFrame(jint(options.size()) + 8);
    const jclass main = env->FindClass("host/Main");
    const jmethodID run = env->GetStaticMethodID(main, "run", "([Ljava/lang/String;)I");
    const jobjectArray arguments =
        env->NewObjectArray(jsize(options.size()), env->FindClass("java/lang/String"), nullptr);
    for (std::size_t i = 0; i < options.size(); ++i)
        env->SetObjectArrayElement(arguments, jsize(i), env->NewStringUTF(options[i].c_str()));
    const int status = env->CallStaticIntMethod(main, run, arguments);
    if (env->ExceptionCheck()) env->ExceptionDescribe();
    env->PopLocalFrame(nullptr);
    return status;
}
