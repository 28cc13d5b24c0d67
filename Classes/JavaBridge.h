// Calls to the Java application that hosts the game. If a Java method is missing or throws an exception, the function
// returns false, 0 or an empty string, and leaves its output parameter unchanged.
#pragma once
#include <string>
#include <vector>

#include "engine/Java.h"

namespace qorv::android {

inline constexpr const char* kUtilityClass = "com/kestovia/tovas_anysdk/JNIUtility";
inline constexpr const char* kActivityClass = "com/kestovia/tovas_anysdk/tovas";

// These functions call a static method without arguments, and return whether the call succeeded.
bool java_callStaticVoidMethod(const char* classPath, const char* method);
bool java_callStaticBooleanMethod(const char* classPath, const char* method, bool& out);
bool java_callStaticIntMethod(const char* classPath, const char* method, int& out);
bool java_callStaticUintMethod(const char* classPath, const char* method, unsigned int& out);
bool java_callStaticObjectMethod(const char* classPath, const char* method, std::string& out);

/// Calls a method of the running Android activity. If the method is missing, only writes a line to the system log.
void callActivity(const char* method, const char* signature, const std::vector<engine::JavaValue>& arguments = {});

// Information about the device. Never log the MAC address, the device ID, IMEI or IMSI: they identify the device, and
// can be used to retrieve the player's account.
bool getMacAddress(const char* interfaceName, std::string& out);
std::string getDeviceModel();
std::string getDeviceSystemName();
std::string getDeviceSystemVersion();
std::string getHardwareName();
std::string getDeviceId();
std::string getImei();
std::string getImsi();
/// Returns the language that is reported to the servers. Always "zh", whatever the device's language is.
std::string getLocaleLanguage();

/// Returns the folder on the device's storage that contains the log, the downloaded content and the player's files. The
/// path ends in "/". Thread-safe.
const std::string& pathForLibrary();

int getVersionMajorNumber();
int getVersionMinorNumber();
int getVersionBuildNumber();

}  // namespace qorv::android

namespace qorv::native {

/// Opens a web page in the system's browser.
void openUrl(const char* url);
void installPackage(const char* path);

// Strings and settings that differ between distribution channels (app stores).
bool gatewayServerUrl(std::string& out);
bool paymentNotification(std::string& out);
bool accountDisplayString(std::string& out);
bool getLoginFailedNotification(std::string& out);
bool getShowContactInfo(bool& out);
bool getShowPaymentFailedNotification(bool& out);
unsigned int channelId();

// `disableIdleTimer` keeps the screen on. `enableIdleTimer` lets it turn off again after a period of inactivity.
void disableIdleTimer();
void enableIdleTimer();

}  // namespace qorv::native
