#include "global_data/AppSetting.h"

#include "engine/Storage.h"
#include "global_data/ActivityId.h"

namespace qorv::global_data {
namespace {

constexpr const char* kMusic = "setting_music_enabled";
constexpr const char* kSound = "setting_sound_enabled";
constexpr const char* kChat = "setting_chat_notificaiton_enabled";  // misspelled, but existing installations use it
constexpr const char* kActivity = "setting_activity_notification_enabled";
constexpr const char* kEnergy = "setting_energy_notification_enabled";

bool stored(const char* key) { return engine::KeyValueStore::instance().flag(key, true); }

void change(const char* key, bool& setting, bool enabled) {
    if (setting == enabled) return;
    engine::KeyValueStore::instance().setFlag(key, enabled);
    engine::KeyValueStore::instance().flush();
    setting = enabled;
}

}  // namespace

AppSetting::AppSetting()
    : music_(stored(kMusic)),
      soundEffect_(stored(kSound)),
      chatNotification_(stored(kChat)),
      activityNotification_(stored(kActivity)),
      energyNotification_(stored(kEnergy)) {}

void AppSetting::setMusicEnabled(bool enabled) { change(kMusic, music_, enabled); }
void AppSetting::setSoundEffectEnabled(bool enabled) { change(kSound, soundEffect_, enabled); }
void AppSetting::setChatNotificationEnabled(bool enabled) { change(kChat, chatNotification_, enabled); }
void AppSetting::setActivityNotificationEnabled(bool enabled) { change(kActivity, activityNotification_, enabled); }
void AppSetting::setEnergyNotificationEnabled(bool enabled) { change(kEnergy, energyNotification_, enabled); }

void AppSetting::clearAllSettings() {
    setMusicEnabled(true);
    setSoundEffectEnabled(true);
    setChatNotificationEnabled(true);
}

const std::set<std::uint32_t>& AppSetting::supportedActivities() {
    static const std::set<std::uint32_t> activities = {
        kSoulSacrifice, kHolyWine,    kCardLottery,     kTreasureChests, kLevelGifts,       kMonthlyCard,
        kNormalMarket,  kBlackMarket, kWanderingMarket, kRaceCampaign,   kVocationCampaign, kExpeditionCampaign};
    return activities;
}

}  // namespace qorv::global_data
