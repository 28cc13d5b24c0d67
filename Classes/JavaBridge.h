// What the client asks of the Java application around it. A missing method, or one that throws, is a failed call: the
// result is false, 0 or empty, and an out-argument keeps its value.
#pragma once
#include <string>
#include <vector>

#include "engine/Java.h"

namespace qorv::android {

inline constexpr const char* kUtilityClass = "com/kestovia/tovas_anysdk/JNIUtility";
inline constexpr const char* kActivityClass = "com/kestovia/tovas_anysdk/tovas";

// Static methods without arguments.
bool java_callStaticVoidMethod(const char* classPath, const char* method);
bool java_callStaticBooleanMethod(const char* classPath, const char* method, bool& out);
bool java_callStaticIntMethod(const char* classPath, const char* method, int& out);
bool java_callStaticUintMethod(const char* classPath, const char* method, unsigned int& out);
bool java_callStaticObjectMethod(const char* classPath, const char* method, std::string& out);

/// Calls a method of the running activity. One that is missing is told to the device's log alone.
void callActivity(const char* method, const char* signature, const std::vector<engine::JavaValue>& arguments = {});

// Facts about the device. Those that identify it can retrieve an account: never log them.
bool getMacAddress(const char* interfaceName, std::string& out);
std::string getDeviceModel();
std::string getDeviceSystemName();
std::string getDeviceSystemVersion();
std::string getHardwareName();
std::string getDeviceId();
std::string getImei();
std::string getImsi();
/// Always "zh".
std::string getLocaleLanguage();

/// The folder on the device's storage that holds the log, the downloaded content and the player's files; ends in "/".
/// Asked of the application once. Any thread may call.
const std::string& pathForLibrary();

int getVersionMajorNumber();
int getVersionMinorNumber();
int getVersionBuildNumber();

}  // namespace qorv::android

namespace qorv::native {

/// In the system's browser.
void openUrl(const char* url);
void installPackage(const char* path);

// Texts and switches of the distribution channel.
bool gatewayServerUrl(std::string& out);
bool paymentNotification(std::string& out);
bool accountDisplayString(std::string& out);
bool getLoginFailedNotification(std::string& out);
bool getShowContactInfo(bool& out);
bool getShowPaymentFailedNotification(bool& out);
unsigned int channelId();

// Whether the screen may go dark by itself.
void disableIdleTimer();
void enableIdleTimer();

}  // namespace qorv::native
