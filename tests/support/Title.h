// Fixture for tests that launch the game. Like the host application, it first loads the plug-ins of the channel SDK
// (the app store's login and payment library).
#pragma once
#include "support/Game.h"
#include "third_party_platform/AnySdkPlatformSdk.h"

class Title : public Game {
protected:
    Title() { third_party_platform::PluginChannel::getInstance()->loadPlugins(); }
    void start() { ASSERT_TRUE(application.applicationDidFinishLaunching()); }
    qorv::ApplicationDelegate application;
};
