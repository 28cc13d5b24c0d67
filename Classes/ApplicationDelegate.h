// Starts the client. Pauses the game when it enters the background, and resumes it afterwards.
#pragma once
#include <optional>

#include "java/Host.h"

namespace qorv {

/// The client's implementation of `HostedApplication`. The Java application creates it once, as soon as there is a
/// surface to draw on. All methods run on the main thread.
class ApplicationDelegate : public engine::HostedApplication {
public:
    ApplicationDelegate();
    ~ApplicationDelegate() override;
    ApplicationDelegate(const ApplicationDelegate&) = delete;
    ApplicationDelegate& operator=(const ApplicationDelegate&) = delete;

    /// Initializes all modules and shows the first scene. Returns false if no scene can be created.
    bool applicationDidFinishLaunching() override;
    void applicationDidEnterBackground() override;
    /// Resumes the game. After more than ten minutes in the background, returns to the title screen, where the player
    /// logs in again.
    void applicationWillEnterForeground() override;
    /// Called after the drawing surface and all textures have been recreated.
    void graphicsRestored() override;

private:
    void initAllModules();
    void cleanupAllModules();
    std::optional<long long> backgroundTime_;  // wall-clock time in seconds when the game entered the background
};

}  // namespace qorv
