// Fixture for tests that launch the game. Like the host application, it loads the channel's plug-ins first.
#pragma once
#include "support/Game.h"
#include "third_party_platform/AnySdkPlatformSdk.h"

class Title : public Game {
protected:
    Title() { third_party_platform::PluginChannel::getInstance()->loadPlugins(); }
    void start() { ASSERT_TRUE(application.applicationDidFinishLaunching()); }
    qorv::ApplicationDelegate application;
};
