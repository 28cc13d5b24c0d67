// The game from its start, with the channel's plug-ins as the host loads them.
#pragma once
#include "support/Game.h"
#include "third_party_platform/AnySdkPlatformSdk.h"

class Title : public Game {
protected:
    Title() { third_party_platform::PluginChannel::getInstance()->loadPlugins(); }
    void start() { ASSERT_TRUE(application.applicationDidFinishLaunching()); }
    qorv::ApplicationDelegate application;
};
