// Fixture that starts the game from the beginning. The channel's plug-ins are loaded first, as in the host application.
#pragma once
#include "support/Game.h"
#include "third_party_platform/AnySdkPlatformSdk.h"

class Title : public Game {
protected:
    Title() { third_party_platform::PluginChannel::getInstance()->loadPlugins(); }
    void start() { ASSERT_TRUE(application.applicationDidFinishLaunching()); }
    qorv::ApplicationDelegate application;
};
