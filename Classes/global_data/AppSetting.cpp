/*
 * Keeps five on/off settings in memory and mirrors them in the device's key-value store. The
 * constructor reads each one under its own key, and from then on the getters answer from the
 * members. The setters go through one helper that writes the store and the member together.
 * Independently of the settings, a fixed set of activity IDs tells which activities the client
 * accepts.
 */
#include "global_data/AppSetting.h"

#include "engine/Storage.h"
#include "global_data/ActivityId.h"

namespace qorv::global_data {
namespace {

constexpr const char* kMusicKey = "setting_music_enabled";
constexpr const char* kSoundKey = "setting_sound_enabled";
constexpr const char* kChatKey = "setting_chat_notificaiton_enabled";  // misspelled, but existing installations use it
constexpr const char* kActivityKey = "setting_activity_notification_enabled";
constexpr const char* kEnergyKey = "setting_energy_notification_enabled";

bool loadSetting(const char* key) {
    constexpr bool kIsEnabledByDefault = true;
    // The fallback is true, so a setting without a stored value starts switched on.
    return engine::KeyValueStore::instance().flag(key, kIsEnabledByDefault);
}

/// Changes the setting, and stores its new value on the device.
void changeSetting(const char* key, bool& setting, bool enabled) {
    // An unchanged value causes no write. Setting true on a new installation therefore stores
    // nothing, and the next start still gets true from the fallback.
    if (setting == enabled) return;
    engine::KeyValueStore::instance().setFlag(key, enabled);
    engine::KeyValueStore::instance().flush();
    setting = enabled;
}

}  // namespace

AppSetting::AppSetting()
    : isMusicEnabled_(loadSetting(kMusicKey)),
      isSoundEffectEnabled_(loadSetting(kSoundKey)),
      isChatNotificationEnabled_(loadSetting(kChatKey)),
      isActivityNotificationEnabled_(loadSetting(kActivityKey)),
      isEnergyNotificationEnabled_(loadSetting(kEnergyKey)) {}

void AppSetting::setMusicEnabled(bool enabled) { changeSetting(kMusicKey, isMusicEnabled_, enabled); }
void AppSetting::setSoundEffectEnabled(bool enabled) { changeSetting(kSoundKey, isSoundEffectEnabled_, enabled); }
void AppSetting::setChatNotificationEnabled(bool enabled) {
    changeSetting(kChatKey, isChatNotificationEnabled_, enabled);
}
void AppSetting::setActivityNotificationEnabled(bool enabled) {
    changeSetting(kActivityKey, isActivityNotificationEnabled_, enabled);
}
void AppSetting::setEnergyNotificationEnabled(bool enabled) {
    changeSetting(kEnergyKey, isEnergyNotificationEnabled_, enabled);
}

// Going through the setters means that only settings that are off are written, each with its own
// flush.
void AppSetting::clearAllSettings() {
    setMusicEnabled(true);
    setSoundEffectEnabled(true);
    setChatNotificationEnabled(true);
    // The settings for notifications about activities and energy are kept.
}

const std::set<std::uint32_t>& AppSetting::supportedActivities() {
    // Built on the first call and shared by later ones, so the returned reference stays valid. An
    // ID that isn't listed here counts as unsupported.
    static const std::set<std::uint32_t> activities = {
        kSoulSacrifice, kHolyWine,    kCardLottery,     kTreasureChests, kLevelGifts,       kMonthlyCard,
        kNormalMarket,  kBlackMarket, kWanderingMarket, kRaceCampaign,   kVocationCampaign, kExpeditionCampaign};
    return activities;
}

}  // namespace qorv::global_data
