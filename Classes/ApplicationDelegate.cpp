#include "ApplicationDelegate.h"

#include "BuildSettings.h"
#include "Routes.h"
#include "TalkingDataSdk.h"
#include "asset_mgr/Avatars.h"
#include "asset_mgr/Table.h"
#include "engine/Audio.h"
#include "engine/Clock.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Notifications.h"
#include "engine/Texture.h"
#include "global_data/LocalNotification.h"
#include "net/BackgroundSyncClient.h"
#include "net/Client.h"
#include "net/http/Connection.h"
#include "scene/logo/LogoScene.h"
#include "scene/main_menu/MainMenuScene.h"
#include "utility/IoKit.h"
#include "utility/Localization.h"
#include "utility/SoundManager.h"

namespace qorv {

namespace {
constexpr long long kMaxBackgroundSeconds = 600;  // after this time, the player has to log in again

/// Reloads the texts, and clears the client's caches of game tables and pictures. The engine clears its own caches.
void reloadContent() {
    utility::Localization::initialize();
    asset_mgr::releaseAllInfo();
    asset_mgr::releaseAllAvatars();
}

/// Makes the engine call `reloadContent` after content files have been replaced, for example by an update. Registers it
/// only once, even if the game is started several times in this process.
void reloadContentWhenInvalidated() {
    static bool isRegistered = false;
    if (isRegistered) return;
    isRegistered = true;
    engine::Files::instance().onContentInvalidated(&reloadContent);
}
}  // namespace

ApplicationDelegate::ApplicationDelegate() { TRACE_CONSTRUCTION(); }

ApplicationDelegate::~ApplicationDelegate() {
    cleanupAllModules();
    TRACE_DESTRUCTION();
}

bool ApplicationDelegate::applicationDidFinishLaunching() {
    initAllModules();
    // Sound effects may still be paused from a previous run of the game in this process.
    engine::Audio::instance().resumeEffects();
    scene::GameScene* firstScene = createNode<scene::logo::Scene>();
    if (!firstScene) firstScene = createNode<scene::main_menu::Scene>();
    if (!firstScene) return false;
    engine::Director::instance().run(firstScene);
    return true;
}

void ApplicationDelegate::initAllModules() {
    TalkingDataSdk::instance().init();
    engine::TextureCache::instance().setKey(build_settings::kTextureKeyParts);
    utility::IoKit::initResourcePath();
    utility::Localization::initialize();
    reloadContentWhenInvalidated();
    net::http::initHttpModule();
    // Discard requests from a previous run of the game in this process: they never receive a response.
    net::Client::instance()->reset();
    net::BackgroundSyncClient::instance()->reset();
    utility::LocalNotificationManager::scheduleActivityNotifications();
    LOG_INFO("initAllModules finished!");
}

void ApplicationDelegate::cleanupAllModules() {
    net::http::cleanupHttpModule();
    utility::SoundManager::instance().stopMusic();
}

// --- Background and foreground

void ApplicationDelegate::applicationDidEnterBackground() {
    engine::Director::instance().pause();
    engine::Audio::instance().pauseMusic();
    engine::Audio::instance().pauseEffects();
    backgroundTime_ = engine::wallTime();
    utility::LocalNotificationManager::scheduleEnergyNotification();
    LOG_INFO("in the background");
}

void ApplicationDelegate::applicationWillEnterForeground() {
    engine::Director::instance().resume();
    engine::Audio::instance().resumeMusic();
    engine::Audio::instance().resumeEffects();
    // Reset `backgroundTime_`: some devices call this function twice, and the second call must not count as another
    // return from the background.
    const long long secondsInBackground = backgroundTime_ ? engine::wallTime() - *backgroundTime_ : 0;
    backgroundTime_.reset();
    if (secondsInBackground <= kMaxBackgroundSeconds) {
        engine::Notifications::instance().post("my_come_to_foreground_event");
    } else if (!routes::isTitleVisible()) {
        LOG_INFO("Need return to main menu!");
        routes::toTitleWithoutFade();
    }
    net::BackgroundSyncClient::instance()->restart();
    LOG_INFO("in the foreground");
}

/// Despite its name, "event_come_to_foreground" only means that the textures have been recreated.
/// "my_come_to_foreground_event" reports a return from the background.
void ApplicationDelegate::graphicsRestored() { engine::Notifications::instance().post("event_come_to_foreground"); }

}  // namespace qorv
