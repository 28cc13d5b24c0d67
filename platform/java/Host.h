// How the Java application runs the game. It loads the client's library, whose JNI_OnLoad tells here what there is to
// run; then it drives the frames through the native methods of its class `host.Renderer`.
#pragma once
#include <functional>
#include <memory>

struct JavaVM_;

namespace engine {

/// The game's life as the device lives it. All of it on the game's thread.
class HostedApplication {
public:
    virtual ~HostedApplication() = default;
    /// Once, when there is a surface to draw on. Shows the first scene; false when there is none.
    virtual bool applicationDidFinishLaunching() = 0;
    virtual void applicationDidEnterBackground() = 0;
    virtual void applicationWillEnterForeground() = 0;
    /// The surface was made anew, and all pictures with it.
    virtual void graphicsRestored() = 0;
};

/// For the library's JNI_OnLoad, which returns the result. From then on Java can be called. `create` is called once,
/// when the game starts.
int loadedByHost(JavaVM_* machine, std::unique_ptr<HostedApplication> (*create)());

/// Any thread may call. Tasks run in order on the game's thread, before its next frame or step of life.
void postToGame(std::function<void()> task);

}  // namespace engine
