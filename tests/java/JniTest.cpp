/*
 * Checks how C++ calls Java through a real JVM, with strings, numbers, booleans and objects
 * passing through callJava and callJavaObject. The fixture installs a JniInvoker, which these free
 * functions then use without receiving it as an argument. A failed call gives std::nullopt, while
 * a void method or a null result gives an empty JavaValue, and the tests rely on that difference.
 * JNI misuse that the JVM reports fails the test later, when JavaMachine is destroyed.
 */
#include "java/Jni.h"

#include <gmock/gmock.h>

#include <thread>

#include "engine/SystemLog.h"
#include "java/JavaMachine.h"

using namespace engine;
using testing::Contains;
using testing::HasSubstr;
using testing::Optional;

namespace {

constexpr const char* kText = "()Ljava/lang/String;";
constexpr const char* kSetProperty = "(Ljava/lang/String;Ljava/lang/String;)Ljava/lang/String;";
constexpr const char* kGetProperty = "(Ljava/lang/String;)Ljava/lang/String;";

class Jni : public JavaMachine {
protected:
    // The base constructor has already run, so `machine` and `env` are set here.
    Jni() { setJavaInvoker(std::make_shared<JniInvoker>(machine, env->FindClass("host/Main"))); }
    // Runs before the JavaMachine destructor checks the JVM's messages, so misuse reported while
    // the invoker is being replaced still fails the test.
    ~Jni() override { setJavaInvoker(nullptr); }

    static std::optional<JavaValue> callSystem(const char* method, const char* signature,
                                               std::vector<JavaValue> arguments) {
        return callJava("java/lang/System", method, signature, arguments);
    }
};

TEST_F(Jni, ConvertsStringsInBothDirections) {
    // The length is in bytes: 3 + 1 + 4 + 1 + 2 up to the é, 1 for the zero byte and 4 for the
    // rest. Without it, the string would end at the zero byte.
    const std::string text("龙 🐉 é\0 end", 16);
    // setProperty returns the previous value. For a new key this is null, which arrives as an
    // empty JavaValue.
    EXPECT_THAT(callSystem("setProperty", kSetProperty, {std::string("键"), text}), Optional(JavaValue()));
    EXPECT_THAT(callSystem("getProperty", kGetProperty, {std::string("键")}), Optional(JavaValue(text)));
    const auto length = callJava("java/lang/Character", "charCount", "(I)I", {std::int32_t(0x1F409)});
    EXPECT_THAT(length, Optional(JavaValue(2)));

    // Incomplete UTF-8 and UTF-16 characters are replaced with U+FFFD.
    EXPECT_THAT(callSystem("setProperty", kSetProperty, {std::string("half"), std::string("a\xE9\xBE")}),
                Optional(JavaValue()));
    const auto replacedText = callSystem("getProperty", kGetProperty, {std::string("half")});
    ASSERT_TRUE(replacedText);
    EXPECT_THAT(std::get<std::string>(*replacedText), HasSubstr("a\uFFFD"));
    const jchar unpairedSurrogate[] = {'a', 0xD83D};
    EXPECT_EQ(fromJavaText(env, env->NewString(unpairedSurrogate, 2)), "a\uFFFD");
}

TEST_F(Jni, PassesValuesOfAllTypes) {
    // This number needs more than 32 bits, so a long that was cut to an int would give a different
    // result.
    EXPECT_THAT(callJava("java/lang/Math", "abs", "(J)J", {std::int64_t(-5'000'000'000)}),
                Optional(JavaValue(std::int64_t(5'000'000'000))));
    EXPECT_THAT(callJava("java/lang/Math", "sqrt", "(D)D", {2.25}), Optional(JavaValue(1.5)));
    EXPECT_THAT(callJava("java/lang/Boolean", "logicalXor", "(ZZ)Z", {1, 0}), Optional(JavaValue(1)));
    EXPECT_THAT(callJava("java/lang/System", "gc", "()V"), Optional(JavaValue()));
}

TEST_F(Jni, FailedCallDoesNotAffectNextOne) {
    const struct {
        const char *className, *method, *signature;
        std::vector<JavaValue> arguments;
        const char* expectedLog;
    } cases[] = {
        {"no/such/Type", "run", "()V", {}, "ClassNotFoundException"},
        {"java/lang/Integer", "noSuchMethod", "()V", {}, "NoSuchMethodError"},
        {"java/lang/Integer", "parseInt", "(Ljava/lang/String;)I", {std::string("seven 七")}, "七"},
        {"java/lang/Integer", "parseInt", "(Ljava/lang/String;)I", {7}, "called with other than"},
        {"java/lang/Integer", "parseInt", "(Ljava/lang/String;)I", {}, "called with other than"},
        {"java/lang/Integer", "parseInt", "no signature", {}, "NoSuchMethodError"},
    };
    for (const auto& testCase : cases) {
        // Some cases expect the same text, so a line left by an earlier case could hide a missing
        // one.
        clearSystemLog();
        EXPECT_EQ(callJava(testCase.className, testCase.method, testCase.signature, testCase.arguments), std::nullopt)
            << testCase.method;
        EXPECT_THAT(systemLogLines(), Contains(HasSubstr(testCase.expectedLog)));
        // An exception still pending from the failed call would disturb this valid call on the
        // same thread.
        EXPECT_THAT(callJava("java/lang/Integer", "parseInt", "(Ljava/lang/String;)I", {std::string("7")}),
                    Optional(JavaValue(7)));
    }
}

TEST_F(Jni, NativeThreadCanCallJavaAndKeepObjects) {
    constexpr const char* kActivity = "com/kestovia/tovas_anysdk/tovas";
    JavaObject activity;
    std::thread([&] {
        // Constructed before this thread's first Java call, so it is destroyed after any
        // thread-local object that the call creates. Releasing the Java object must still work
        // that late.
        static thread_local JavaObject lastObject;  // released when the thread ends
        const auto result = callJava(kActivity, "getJavaActivity", "()Ljava/lang/Object;");
        ASSERT_TRUE(result);
        activity = lastObject = std::get<JavaObject>(*result);
    }).join();
    // The thread that obtained the activity has ended. A JNI local reference would no longer be
    // valid here.
    EXPECT_TRUE(callJavaObject(activity, kActivity, "disableIdleTimer", "()V"));
    EXPECT_FALSE(callJavaObject(activity, "java/lang/Thread", "getName", kText))
        << "the activity isn't a Thread object";
    // Releases the object on a thread that has made no Java call.
    std::thread([activityCopy = std::move(activity)] {}).join();

    // Each call must free its local references. Otherwise, this loop would exceed the JVM's limit.
    for (int i = 0; i < 5000; ++i) ASSERT_TRUE(callJava("java/lang/Thread", "currentThread", "()Ljava/lang/Thread;"));
}

}  // namespace
