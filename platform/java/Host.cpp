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
#include "java/ShownText.h"

namespace engine {
namespace {

struct Posted {
    std::mutex mutex;
    std::vector<std::function<void()>> tasks;
};

struct Host {
    Posted posted;
    std::unique_ptr<HostedApplication> (*create)() = nullptr;
    std::unique_ptr<HostedApplication> application;
    /// Time since the start of the game, in milliseconds, as last passed to `frame`. The game's clocks use it, so that
    /// the game can run faster than real time.
    std::atomic<std::int64_t> milliseconds = 0;
    std::chrono::system_clock::time_point startedAt;
    double seconds = 0;
};

Host& host() {
    static auto* const only = new Host;
    return *only;
}

void runPosted() {
    std::vector<std::function<void()>> tasks;
    {
        const std::lock_guard lock(host().posted.mutex);
        tasks.swap(host().posted.tasks);
    }
    for (const auto& task : tasks) task();
}

// --- Native methods of the Java class host.Renderer

void setDevice(JNIEnv* env, jclass, jstring packageFolder, jstring ownFolder, jstring language) {
    Files::instance().setPackageRoot(fromJavaText(env, packageFolder));
    Files::instance().setWritableFolder(fromJavaText(env, ownFolder));
    setDeviceLanguage(fromJavaText(env, language));
}

void turnSoundOn(JNIEnv*, jclass) { startSound(); }

/// Called when a surface is created. The first call starts the game. Later calls reload the contents of graphics
/// memory, which were lost together with the old surface.
jboolean surfaceCreated(JNIEnv*, jclass, jint width, jint height) {
    Host& h = host();
    runPosted();
    if (h.application) {
        Graphics::loseContext();
        Graphics::restore(width, height);
        h.application->graphicsRestored();
        return Graphics::isRunning();
    }
    if (!Graphics::start(width, height)) return false;
    h.startedAt = std::chrono::system_clock::now();
    setMonotonicClock([] { return host().milliseconds.load(); });
    setWallClock([] { return host().startedAt + std::chrono::milliseconds(host().milliseconds); });
    h.application = h.create();
    return h.application->applicationDidFinishLaunching();
}

/// Runs a frame. `seconds` is the time since the start of the game. While the game is in the background, only the
/// clocks advance. Returns false once the game has ended.
jboolean frame(JNIEnv*, jclass, jdouble seconds) {
    Host& h = host();
    const double passed = seconds - h.seconds;
    h.seconds = seconds;
    h.milliseconds = std::int64_t(seconds * 1000);
    runPosted();
    Director::instance().step(passed);
    return !Director::instance().hasEnded();
}

void enterBackground(JNIEnv*, jclass) {
    runPosted();
    if (host().application) host().application->applicationDidEnterBackground();
}
void enterForeground(JNIEnv*, jclass) {
    runPosted();
    if (host().application) host().application->applicationWillEnterForeground();
}
void destroyed(JNIEnv*, jclass) {
    runPosted();
    host().application.reset();
    endSound();
    // The same process may start another game. That game gets a new surface, and its time begins at 0.
    Graphics::loseContext();
    host().seconds = 0;
}

void touchBegan(JNIEnv*, jclass, jfloat x, jfloat y) { TouchDispatcher::instance().began({x, y}); }
void touchMoved(JNIEnv*, jclass, jfloat x, jfloat y) { TouchDispatcher::instance().moved({x, y}); }
void touchEnded(JNIEnv*, jclass, jfloat x, jfloat y) { TouchDispatcher::instance().ended({x, y}); }
void backKey(JNIEnv*, jclass) { TouchDispatcher::instance().backKey(); }
void type(JNIEnv* env, jclass, jstring text) { EditBox::type(fromJavaText(env, text)); }
void typeBackspace(JNIEnv*, jclass) { EditBox::typeBackspace(); }
void typeReturn(JNIEnv*, jclass) { EditBox::typeReturn(); }

/// Returns the centre of the label that shows the text, or null if the player can't see such a label.
jfloatArray find(JNIEnv* env, jclass, jstring text) {
    const TextLabel* const label = findShownText(fromJavaText(env, text));
    const jfloatArray result = label ? env->NewFloatArray(2) : nullptr;
    if (!result) return nullptr;
    const Point middle = label->toWorldSpace({label->contentSize().width / 2, label->contentSize().height / 2});
    const jfloat place[] = {middle.x, middle.y};
    env->SetFloatArrayRegion(result, 0, 2, place);
    return result;
}

jboolean savePicture(JNIEnv* env, jclass, jstring path) { return Graphics::savePng(fromJavaText(env, path)); }

/// Copies the pixels of the last frame, as 0xRRGGBB with the top row first.
void readPixels(JNIEnv* env, jclass, jintArray target) {
    const std::vector<std::uint8_t> bytes = Graphics::pixels();
    std::vector<jint> colours(bytes.size() / 4);
    for (std::size_t i = 0; i < colours.size(); ++i)
        colours[i] = bytes[i * 4] << 16 | bytes[i * 4 + 1] << 8 | bytes[i * 4 + 2];
    if (env->GetArrayLength(target) == jsize(colours.size()))
        env->SetIntArrayRegion(target, 0, jsize(colours.size()), colours.data());
}

template <class Function>
JNINativeMethod native(const char* name, const char* signature, Function* function) {
    return {const_cast<char*>(name), const_cast<char*>(signature), reinterpret_cast<void*>(function)};
}

}  // namespace

void postToGame(std::function<void()> task) {
    const std::lock_guard lock(host().posted.mutex);
    host().posted.tasks.push_back(std::move(task));
}

int loadedByHost(JavaVM_* machine, std::unique_ptr<HostedApplication> (*create)()) {
    const JNINativeMethod methods[] = {
        native("setDevice", "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;)V", setDevice),
        native("turnSoundOn", "()V", turnSoundOn),
        native("surfaceCreated", "(II)Z", surfaceCreated),
        native("frame", "(D)Z", frame),
        native("enterBackground", "()V", enterBackground),
        native("enterForeground", "()V", enterForeground),
        native("destroyed", "()V", destroyed),
        native("touchBegan", "(FF)V", touchBegan),
        native("touchMoved", "(FF)V", touchMoved),
        native("touchEnded", "(FF)V", touchEnded),
        native("backKey", "()V", backKey),
        native("type", "(Ljava/lang/String;)V", type),
        native("typeBackspace", "()V", typeBackspace),
        native("typeReturn", "()V", typeReturn),
        native("find", "(Ljava/lang/String;)[F", find),
        native("savePicture", "(Ljava/lang/String;)Z", savePicture),
        native("readPixels", "([I)V", readPixels),
    };
    JNIEnv* const env = jniEnvironment(machine);
    const jclass renderer = env ? env->FindClass("host/Renderer") : nullptr;
    if (!renderer || env->RegisterNatives(renderer, methods, std::size(methods)) != 0) return JNI_ERR;
    host().create = create;
    setJavaInvoker(std::make_shared<JniInvoker>(machine, renderer));
    return JNI_VERSION_1_4;
}

}  // namespace engine
