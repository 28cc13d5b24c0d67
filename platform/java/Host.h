// Interface between the Java application and the game. The Java application loads the client's library, whose
// JNI_OnLoad function calls `onLibraryLoaded`. It then runs the game through the native methods of its class
// `host.Renderer`.
#pragma once
#include <functional>
#include <memory>

struct JavaVM_;

namespace engine {

/// Receives the lifecycle events of the application. All methods are called on the game's thread.
class HostedApplication {
public:
    virtual ~HostedApplication() = default;
    /// Called once, when there is a surface to draw on. Shows the first scene. Returns false if there is no scene to
    /// show.
    virtual bool applicationDidFinishLaunching() = 0;
    virtual void applicationDidEnterBackground() = 0;
    virtual void applicationWillEnterForeground() = 0;
    /// Called after the surface has been recreated. All textures in graphics memory have been lost.
    virtual void graphicsRestored() = 0;
};

/// Called by the library's JNI_OnLoad function, which returns the result to Java. Afterwards, native code can call
/// Java. `createApplication` is called when the game starts.
int onLibraryLoaded(JavaVM_* javaVm, std::unique_ptr<HostedApplication> (*createApplication)());

/// Runs a task on the game's thread, before the next frame or lifecycle event. Tasks run in the order in which they
/// were posted. Thread-safe.
void postToGameThread(std::function<void()> task);

}  // namespace engine
