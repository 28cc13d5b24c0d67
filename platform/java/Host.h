// Interface between the Java application and the game. The Java application loads the client's library, whose
// JNI_OnLoad function calls `onLibraryLoaded`. Afterwards, the Java application runs the game through the native
// methods of `host.Renderer`.
#pragma once
#include <functional>
#include <memory>

struct JavaVM_;

namespace engine {

/// Receives the lifecycle events of the application. All methods are called on the game's thread.
class HostedApplication {
public:
    virtual ~HostedApplication() = default;
    /// Called once, when the first drawing surface has been created. Shows the first scene. Returns false if the scene
    /// can't be created.
    virtual bool applicationDidFinishLaunching() = 0;
    virtual void applicationDidEnterBackground() = 0;
    virtual void applicationWillEnterForeground() = 0;
    /// Called after the drawing surface has been recreated. The engine restores the lost textures by itself, when they
    /// are next drawn.
    virtual void graphicsRestored() = 0;
};

/// Registers the native methods and enables calls to Java. Must be called by the library's JNI_OnLoad function, which
/// must return the result. `createApplication` is called when the game starts.
int onLibraryLoaded(JavaVM_* javaVm, std::unique_ptr<HostedApplication> (*createApplication)());

/// Runs a task on the game's thread, before the next frame or lifecycle event. Tasks run in the order in which they
/// were posted. Thread-safe.
void postToGameThread(std::function<void()> task);

}  // namespace engine
