// The application's life: what starts in which order, and what happens while it is away.
#pragma once
#include <optional>

namespace qorv {

/// Made once, when the host has a surface to draw on. All runs on the main thread.
class ApplicationDelegate {
public:
    ApplicationDelegate();
    ~ApplicationDelegate();
    ApplicationDelegate(const ApplicationDelegate&) = delete;
    ApplicationDelegate& operator=(const ApplicationDelegate&) = delete;

    /// Starts all modules and shows the first scene.
    bool applicationDidFinishLaunching();
    void applicationDidEnterBackground();
    /// After more than ten minutes the player logs in again.
    void applicationWillEnterForeground();
    /// The surface was made anew, and all pictures with it.
    void graphicsRestored();

private:
    void initAllModules();
    void cleanupAllModules();
    std::optional<long long> backgroundTime_;  // seconds of the device's clock
};

}  // namespace qorv
