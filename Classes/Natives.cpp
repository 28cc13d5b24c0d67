// What the Java application calls: the library's entry, and the native methods of its activity.
#include "ApplicationDelegate.h"
#include "WebView.h"
#include "engine/Director.h"
#include "engine/SystemLog.h"
#include "global_data/AccountManager.h"
#include "java/Jni.h"
#include "third_party_platform/AnySdkPlatformSdk.h"

using third_party_platform::PluginChannel;

namespace {
void logMain(const char* text) { engine::writeSystemLog(engine::LogLevel::kDebug, "main", text); }
}  // namespace

extern "C" {

JNIEXPORT jint JNICALL JNI_OnLoad(JavaVM* machine, void*) {
    return engine::loadedByHost(machine, []() -> std::unique_ptr<engine::HostedApplication> {
        return std::make_unique<qorv::ApplicationDelegate>();
    });
}

JNIEXPORT void JNICALL Java_com_kestovia_tovas_1anysdk_tovas_nativeInitPlugins(JNIEnv*, jobject) {
    PluginChannel::getInstance()->loadPlugins();
}

JNIEXPORT void JNICALL Java_com_kestovia_tovas_1anysdk_tovas_nativeUnLoadPlugins(JNIEnv*, jobject) {
    PluginChannel::getInstance()->unloadPlugins();
    PluginChannel::purge();
}

JNIEXPORT void JNICALL Java_com_kestovia_tovas_1anysdk_tovas_nativePause(JNIEnv*, jobject) {
    PluginChannel::getInstance()->pause();
}

JNIEXPORT void JNICALL Java_com_kestovia_tovas_1anysdk_tovas_nativeExit(JNIEnv*, jobject) {
    PluginChannel::getInstance()->exit();
}

JNIEXPORT void JNICALL Java_com_kestovia_tovas_1anysdk_tovas_nativeDestroy(JNIEnv*, jobject) {
    logMain("Java_com_kestovia_tovas_1anysdk_tovas_nativeDestroy called");
    engine::Director::instance().end();
}

JNIEXPORT jstring JNICALL Java_com_kestovia_tovas_1anysdk_tovas_getUserId(JNIEnv* env, jobject) {
    return engine::toJavaText(env, qorv::global_data::AccountManager::instance().userId_);
}

/// The push service's id of this device.
JNIEXPORT void JNICALL Java_com_kestovia_tovas_1anysdk_tovas_onPushIdReceived(JNIEnv* env, jobject, jstring id) {
    if (!id) return logMain("Java_com_kestovia_tovas_1anysdk_tovas_onPushIdReceived: null cid received!");
    third_party_platform::sharedPlatformSdk()->getuiClientIdReceived(engine::fromJavaText(env, id));
}

/// True lets the page of the web view go on.
JNIEXPORT jboolean JNICALL Java_com_kestovia_tovas_1anysdk_tovas_onRequest(JNIEnv* env, jobject, jstring request) {
    return request && sharedWebViewImpl()->sendRequestToDelegate(engine::fromJavaText(env, request).c_str());
}

}  // extern "C"
