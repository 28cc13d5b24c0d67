// The player's settings, which are stored on the device, and the activities that this client supports.
#pragma once
#include <cstdint>
#include <set>

#include "utility/Singleton.h"

namespace qorv::global_data {

class AppSetting : public utility::Singleton<AppSetting> {
public:
    AppSetting();
    virtual ~AppSetting() = default;

    bool isMusicEnabled() const { return music_; }
    bool isSoundEffectEnabled() const { return soundEffect_; }
    bool isChatNotificationEnabled() const { return chatNotification_; }
    bool isActivityNotificationEnabled() const { return activityNotification_; }
    bool isEnergyNotificationEnabled() const { return energyNotification_; }

    // The setters also store the new value on the device.
    void setMusicEnabled(bool enabled);
    void setSoundEffectEnabled(bool enabled);
    void setChatNotificationEnabled(bool enabled);
    void setActivityNotificationEnabled(bool enabled);
    void setEnergyNotificationEnabled(bool enabled);
    /// Turns on music, sound effects and chat notifications. Doesn't change the activity and energy notifications.
    void clearAllSettings();

    static const std::set<std::uint32_t>& supportedActivities();
    static bool activitySupported(std::uint32_t activityId) { return supportedActivities().contains(activityId); }

private:
    bool music_, soundEffect_, chatNotification_, activityNotification_, energyNotification_;
};

}  // namespace qorv::global_data
