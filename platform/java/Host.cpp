#include "java/Host.h"

#include <atomic>
#include <chrono>
#include <mutex>

#include "engine/Clock.h"
#include "engine/Director.h"
#include "engine/EditBox.h"
#include "engine/Files.h"
#include "engine/Graphics.h"
#include "engine/Storage.h"
#include "engine/Text.h"
#include "engine/Touch.h"
#include "engine/sound/SoundThread.h"
#include "java/Jni.h"
#include "java/VisibleLabels.h"

namespace engine {
namespace {

/// Tasks that were posted with `postToGameThread` and haven't run yet.
struct TaskQueue {
    std::mutex mutex;
    std::vector<std::function<void()>> tasks;
};

struct Host {
    TaskQueue taskQueue;
    std::unique_ptr<HostedApplication> (*createApplication)() = nullptr;
    std::unique_ptr<HostedApplication> application;
    /// Time since the start of the game in milliseconds, updated by `runFrame`. The game's clocks are based on it, so
    /// that the game can run faster than real time.
    std::atomic<std::int64_t> milliseconds = 0;
    std::chrono::system_clock::time_point startedAt;
    double lastFrameSeconds = 0;  // time of the last frame, to calculate the length of the next one
};

Host& host() {
    static auto* const instance = new Host;
    return *instance;
}

void runPostedTasks() {
    std::vector<std::function<void()>> tasks;
    {
        const std::lock_guard lock(host().taskQueue.mutex);
        tasks.swap(host().taskQueue.tasks);
    }
    for (const auto& task : tasks) task();
}

// --- Native methods of the Java class host.Renderer

void setDevice(JNIEnv* env, jclass, jstring packageFolder, jstring ownFolder, jstring language) {
    Files::instance().setPackageRoot(fromJavaText(env, packageFolder));
    Files::instance().setWritableFolder(fromJavaText(env, ownFolder));
    setDeviceLanguage(fromJavaText(env, language));
}

void startSoundOutput(JNIEnv*, jclass) { startSound(); }

/// Called when a drawing surface has been created. The first call starts the game. Later calls create a new graphics
/// context, because the old one was lost together with its surface.
jboolean onSurfaceCreated(JNIEnv*, jclass, jint width, jint height) {
    Host& state = host();
    runPostedTasks();
    if (state.application) {
        Graphics::loseContext();
        Graphics::restore(width, height);
        state.application->graphicsRestored();
        return Graphics::isRunning();
    }
    if (!Graphics::start(width, height)) return false;
    state.startedAt = std::chrono::system_clock::now();
    setMonotonicClock([] { return host().milliseconds.load(); });
    setWallClock([] { return host().startedAt + std::chrono::milliseconds(host().milliseconds); });
    state.application = state.createApplication();
    return state.application->applicationDidFinishLaunching();
}

/// Runs a frame. `seconds` is the time since the start of the game. While the game is in the background, only the
/// clocks advance. Returns false once the game has ended.
jboolean runFrame(JNIEnv*, jclass, jdouble seconds) {
    Host& state = host();
    const double elapsedSeconds = seconds - state.lastFrameSeconds;
    state.lastFrameSeconds = seconds;
    state.milliseconds = std::int64_t(seconds * 1000);
    runPostedTasks();
    Director::instance().step(elapsedSeconds);
    return !Director::instance().hasEnded();
}

void enterBackground(JNIEnv*, jclass) {
    runPostedTasks();
    if (host().application) host().application->applicationDidEnterBackground();
}
void enterForeground(JNIEnv*, jclass) {
    runPostedTasks();
    if (host().application) host().application->applicationWillEnterForeground();
}
void onDestroyed(JNIEnv*, jclass) {
    runPostedTasks();
    host().application.reset();
    stopSound();
    // Reset this state in case the game is started again in the same process: it then creates a new surface, and its
    // clock restarts at 0.
    Graphics::loseContext();
    host().lastFrameSeconds = 0;
}

void beginTouch(JNIEnv*, jclass, jfloat x, jfloat y) { TouchDispatcher::instance().beginTouch({x, y}); }
void moveTouch(JNIEnv*, jclass, jfloat x, jfloat y) { TouchDispatcher::instance().moveTouch({x, y}); }
void endTouch(JNIEnv*, jclass, jfloat x, jfloat y) { TouchDispatcher::instance().endTouch({x, y}); }
void pressBackKey(JNIEnv*, jclass) { TouchDispatcher::instance().pressBackKey(); }
void typeText(JNIEnv* env, jclass, jstring text) { EditBox::type(fromJavaText(env, text)); }
void typeBackspace(JNIEnv*, jclass) { EditBox::typeBackspace(); }
void typeReturn(JNIEnv*, jclass) { EditBox::typeReturn(); }

/// Returns the centre of the visible label that contains the text, or null if there is none.
jfloatArray findText(JNIEnv* env, jclass, jstring text) {
    const TextLabel* const label = findVisibleLabel(fromJavaText(env, text));
    const jfloatArray result = label ? env->NewFloatArray(2) : nullptr;
    if (!result) return nullptr;
    const Point center = label->toWorldSpace({label->contentSize().width / 2, label->contentSize().height / 2});
    const jfloat coordinates[] = {center.x, center.y};
    env->SetFloatArrayRegion(result, 0, 2, coordinates);
    return result;
}

jboolean saveScreenshot(JNIEnv* env, jclass, jstring path) { return Graphics::savePng(fromJavaText(env, path)); }

/// Copies the pixels of the last frame to `target`, as 0xRRGGBB with the top row first.
void readPixels(JNIEnv* env, jclass, jintArray target) {
    const std::vector<std::uint8_t> rgba = Graphics::pixels();
    std::vector<jint> colors(rgba.size() / 4);
    for (std::size_t i = 0; i < colors.size(); ++i)
        colors[i] = rgba[i * 4] << 16 | rgba[i * 4 + 1] << 8 | rgba[i * 4 + 2];
    const bool hasSameSize = env->GetArrayLength(target) == jsize(colors.size());
    if (hasSameSize) env->SetIntArrayRegion(target, 0, jsize(colors.size()), colors.data());
}

template <class Function>
JNINativeMethod nativeMethod(const char* name, const char* signature, Function* function) {
    return {const_cast<char*>(name), const_cast<char*>(signature), reinterpret_cast<void*>(function)};
}

}  // namespace

void postToGameThread(std::function<void()> task) {
    const std::lock_guard lock(host().taskQueue.mutex);
    host().taskQueue.tasks.push_back(std::move(task));
}

int onLibraryLoaded(JavaVM_* javaVm, std::unique_ptr<HostedApplication> (*createApplication)()) {
    const JNINativeMethod methods[] = {
        nativeMethod("setDevice", "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;)V", setDevice),
        nativeMethod("startSound", "()V", startSoundOutput),
        nativeMethod("onSurfaceCreated", "(II)Z", onSurfaceCreated),
        nativeMethod("runFrame", "(D)Z", runFrame),
        nativeMethod("enterBackground", "()V", enterBackground),
        nativeMethod("enterForeground", "()V", enterForeground),
        nativeMethod("onDestroyed", "()V", onDestroyed),
        nativeMethod("beginTouch", "(FF)V", beginTouch),
        nativeMethod("moveTouch", "(FF)V", moveTouch),
        nativeMethod("endTouch", "(FF)V", endTouch),
        nativeMethod("pressBackKey", "()V", pressBackKey),
        nativeMethod("typeText", "(Ljava/lang/String;)V", typeText),
        nativeMethod("typeBackspace", "()V", typeBackspace),
        nativeMethod("typeReturn", "()V", typeReturn),
        nativeMethod("findText", "(Ljava/lang/String;)[F", findText),
        nativeMethod("saveScreenshot", "(Ljava/lang/String;)Z", saveScreenshot),
        nativeMethod("readPixels", "([I)V", readPixels),
    };
    JNIEnv* const env = jniEnvironment(javaVm);
    const jclass renderer = env ? env->FindClass("host/Renderer") : nullptr;
    if (!renderer || env->RegisterNatives(renderer, methods, std::size(methods)) != 0) return JNI_ERR;
    host().createApplication = createApplication;
    setJavaInvoker(std::make_shared<JniInvoker>(javaVm, renderer));
    return JNI_VERSION_1_4;
}

}  // namespace engine
