// The application's life: what starts in which order, and what happens while it is away.
#pragma once
#include <optional>

#include "java/Host.h"

namespace qorv {

/// Made once, when the host has a surface to draw on. All runs on the main thread.
class ApplicationDelegate : public engine::HostedApplication {
public:
    ApplicationDelegate();
    ~ApplicationDelegate() override;
    ApplicationDelegate(const ApplicationDelegate&) = delete;
    ApplicationDelegate& operator=(const ApplicationDelegate&) = delete;

    /// Starts all modules and shows the first scene.
    bool applicationDidFinishLaunching() override;
    void applicationDidEnterBackground() override;
    /// After more than ten minutes the player logs in again.
    void applicationWillEnterForeground() override;
    /// The surface was made anew, and all pictures with it.
    void graphicsRestored() override;

private:
    void initAllModules();
    void cleanupAllModules();
    std::optional<long long> backgroundTime_;  // seconds of the device's clock
};

}  // namespace qorv
