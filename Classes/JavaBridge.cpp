#include "JavaBridge.h"

#include "utility/Logger.h"

namespace qorv::android {
namespace {

/// Calls a static method without arguments. Returns `std::nullopt` if the call fails or the result has another type.
template <class Result>
std::optional<Result> callStatic(const char* classPath, const char* method, const char* signature) {
    const auto result = engine::callJava(classPath, method, signature);
    const Result* value = result ? std::get_if<Result>(&*result) : nullptr;
    return value ? std::optional(*value) : std::nullopt;
}

std::string callTextMethod(const char* method) {
    std::string text;
    java_callStaticObjectMethod(kUtilityClass, method, text);
    return text;
}

int callNumberMethod(const char* method) {
    int number = 0;
    java_callStaticIntMethod(kUtilityClass, method, number);
    return number;
}

std::string findLibraryFolder() {
    // Don't log anything here: the logger calls `pathForLibrary()`, which calls this function.
    std::string storageFolder =
        callStatic<std::string>(kUtilityClass, "getSdPath", "()Ljava/lang/String;").value_or("");
    if (!storageFolder.empty() && !storageFolder.ends_with('/')) storageFolder += '/';
    return storageFolder + ".com.kestovia.tovas/library/";
}

}  // namespace

bool java_callStaticVoidMethod(const char* classPath, const char* method) {
    if (engine::callJava(classPath, method, "()V")) return true;
    LOG_INFO("java_callVoidMethod failed");
    return false;
}

bool java_callStaticBooleanMethod(const char* classPath, const char* method, bool& out) {
    const auto result = callStatic<std::int32_t>(classPath, method, "()Z");
    if (result)
        out = *result != 0;
    else
        LOG_INFO("java_callStaticBooleanMethod failed");
    return result.has_value();
}

bool java_callStaticIntMethod(const char* classPath, const char* method, int& out) {
    const auto result = callStatic<std::int32_t>(classPath, method, "()I");
    if (result)
        out = *result;
    else
        LOG_INFO("java_callStaticIntMethod for int failed");
    return result.has_value();
}

bool java_callStaticUintMethod(const char* classPath, const char* method, unsigned int& out) {
    const auto result = callStatic<std::int32_t>(classPath, method, "()I");
    if (result)
        out = static_cast<unsigned int>(*result);
    else
        LOG_INFO("java_callStaticUintMethod for unsigned int failed");
    return result.has_value();
}

bool java_callStaticObjectMethod(const char* classPath, const char* method, std::string& out) {
    const auto result = engine::callJava(classPath, method, "()Ljava/lang/String;");
    if (!result) {
        LOG_INFO("java_callVoidMethod for string failed");
        return false;
    }
    // Treat a null result as a successful call that returned an empty string.
    const auto* text = std::get_if<std::string>(&*result);
    if (!text) engine::writeSystemLog(engine::LogLevel::kInfo, utility::kLogTag, "stringFromJstring: null source!");
    out = text ? *text : "";
    return true;
}

void callActivity(const char* method, const char* signature, const std::vector<engine::JavaValue>& arguments) {
    const auto result = engine::callJava(kActivityClass, "getJavaActivity", "()Ljava/lang/Object;");
    const auto* const activity = result ? std::get_if<engine::JavaObject>(&*result) : nullptr;
    const bool hasActivity = activity && *activity;
    if (!hasActivity) return;
    const auto callResult = engine::callJavaObject(*activity, kActivityClass, method, signature, arguments);
    if (!callResult)
        engine::writeSystemLog(engine::LogLevel::kInfo, utility::kLogTag, std::string(method) + " 函数不存在");
}

bool getMacAddress(const char*, std::string& out) {
    return java_callStaticObjectMethod(kUtilityClass, "getWifiMacAddress", out);
}
std::string getDeviceModel() { return callTextMethod("getDeviceModel"); }
std::string getDeviceSystemName() { return callTextMethod("getDeviceSystemName"); }
std::string getDeviceSystemVersion() { return callTextMethod("getDeviceSystemVersion"); }
std::string getHardwareName() { return callTextMethod("getHardwareName"); }
std::string getDeviceId() { return callTextMethod("getDeviceId"); }
std::string getImei() { return callTextMethod("getImei"); }
std::string getImsi() { return callTextMethod("getImsi"); }
std::string getLocaleLanguage() { return "zh"; }

const std::string& pathForLibrary() {
    // Never destroyed, because static objects still use it when the process exits.
    static const std::string& folder = *new std::string(findLibraryFolder());
    return folder;
}

int getVersionMajorNumber() {
    const int number = callNumberMethod("getVersionMajor");
    LOG_INFO("version major:%d", number);
    return number;
}
int getVersionMinorNumber() {
    const int number = callNumberMethod("getVersionMinor");
    LOG_INFO("version minor:%d", number);
    return number;
}
int getVersionBuildNumber() {
    const int number = callNumberMethod("getVersionBuild");
    LOG_INFO("version build:%d", number);
    return number;
}

}  // namespace qorv::android

namespace qorv::native {

using android::kUtilityClass;

namespace {

void callMethodWithText(const char* method, const char* text) {
    if (!engine::callJava(kUtilityClass, method, "(Ljava/lang/String;)V", {std::string(text)}))
        engine::writeSystemLog(engine::LogLevel::kInfo, utility::kLogTag, std::string("Can't find function:") + method);
}

bool callBooleanMethod(const char* method, bool& out) {
    int number = 0;  // the Java methods return an `int` instead of a `boolean`
    if (!android::java_callStaticIntMethod(kUtilityClass, method, number)) return false;
    out = number != 0;
    return true;
}

}  // namespace

void openUrl(const char* url) { callMethodWithText("openUrl", url); }
void installPackage(const char* path) { callMethodWithText("installPackage", path); }

bool gatewayServerUrl(std::string& out) {
    return android::java_callStaticObjectMethod(kUtilityClass, "getGatewayServerUrl", out);
}
bool paymentNotification(std::string& out) {
    return android::java_callStaticObjectMethod(kUtilityClass, "getPaymentNotification", out);
}
bool accountDisplayString(std::string& out) {
    return android::java_callStaticObjectMethod(kUtilityClass, "getAccountDisplayString", out);
}
bool getLoginFailedNotification(std::string& out) {
    return android::java_callStaticObjectMethod(kUtilityClass, "getLoginFailedNotification", out);
}
bool getShowContactInfo(bool& out) { return callBooleanMethod("getShowContactInfo", out); }
bool getShowPaymentFailedNotification(bool& out) { return callBooleanMethod("getShowPaymentFailedNotification", out); }

unsigned int channelId() {
    unsigned int id = 0;
    android::java_callStaticUintMethod(kUtilityClass, "getChannelId", id);
    return id;
}

void disableIdleTimer() { android::callActivity("disableIdleTimer", "()V"); }
void enableIdleTimer() { android::callActivity("enableIdleTimer", "()V"); }

}  // namespace qorv::native
