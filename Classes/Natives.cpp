// Native functions that the Java application calls: the entry point of the library, and the native methods of the
// activity. Java may call them on any thread, so most of them post their work to the game's thread.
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

JNIEXPORT jint JNICALL JNI_OnLoad(JavaVM* javaVm, void*) {
    return engine::onLibraryLoaded(javaVm, []() -> std::unique_ptr<engine::HostedApplication> {
        return std::make_unique<qorv::ApplicationDelegate>();
    });
}

JNIEXPORT void JNICALL Java_com_kestovia_tovas_1anysdk_tovas_nativeInitPlugins(JNIEnv*, jobject) {
    engine::postToGameThread([] { PluginChannel::getInstance()->loadPlugins(); });
}

JNIEXPORT void JNICALL Java_com_kestovia_tovas_1anysdk_tovas_nativeUnLoadPlugins(JNIEnv*, jobject) {
    engine::postToGameThread([] {
        PluginChannel::getInstance()->unloadPlugins();
        PluginChannel::purge();
    });
}

JNIEXPORT void JNICALL Java_com_kestovia_tovas_1anysdk_tovas_nativePause(JNIEnv*, jobject) {
    engine::postToGameThread([] { PluginChannel::getInstance()->pause(); });
}

JNIEXPORT void JNICALL Java_com_kestovia_tovas_1anysdk_tovas_nativeExit(JNIEnv*, jobject) {
    engine::postToGameThread([] { PluginChannel::getInstance()->exit(); });
}

JNIEXPORT void JNICALL Java_com_kestovia_tovas_1anysdk_tovas_nativeDestroy(JNIEnv*, jobject) {
    logMain("Java_com_kestovia_tovas_1anysdk_tovas_nativeDestroy called");
    engine::postToGameThread([] { engine::Director::instance().end(); });
}

JNIEXPORT jstring JNICALL Java_com_kestovia_tovas_1anysdk_tovas_getUserId(JNIEnv* env, jobject) {
    return engine::toJavaText(env, qorv::global_data::AccountManager::storedUserId());
}

/// Receives the ID that the push notification service assigned to this device.
JNIEXPORT void JNICALL Java_com_kestovia_tovas_1anysdk_tovas_onPushIdReceived(JNIEnv* env, jobject, jstring id) {
    if (!id) return logMain("Java_com_kestovia_tovas_1anysdk_tovas_onPushIdReceived: null cid received!");
    engine::postToGameThread([pushId = engine::fromJavaText(env, id)] {
        third_party_platform::sharedPlatformSdk()->getuiClientIdReceived(pushId);
    });
}

/// Called when the page in the web view requests a URL. Returns whether the web view should load it. Must be called on
/// the game's thread, because it calls the web view's delegate synchronously.
JNIEXPORT jboolean JNICALL Java_com_kestovia_tovas_1anysdk_tovas_onRequest(JNIEnv* env, jobject, jstring request) {
    return request && sharedWebViewImpl()->sendRequestToDelegate(engine::fromJavaText(env, request).c_str());
}

}  // extern "C"
