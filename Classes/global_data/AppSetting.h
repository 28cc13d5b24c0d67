// The player's settings, which are stored on the device, and the activities (limited-time events) that this client
// supports.
#pragma once
#include <cstdint>
#include <set>

#include "utility/Singleton.h"

namespace qorv::global_data {

class AppSetting : public utility::Singleton<AppSetting> {
public:
    AppSetting();
    virtual ~AppSetting() = default;

    bool isMusicEnabled() const { return isMusicEnabled_; }
    bool isSoundEffectEnabled() const { return isSoundEffectEnabled_; }
    bool isChatNotificationEnabled() const { return isChatNotificationEnabled_; }
    bool isActivityNotificationEnabled() const { return isActivityNotificationEnabled_; }
    bool isEnergyNotificationEnabled() const { return isEnergyNotificationEnabled_; }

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
    bool isMusicEnabled_;
    bool isSoundEffectEnabled_;
    bool isChatNotificationEnabled_;
    bool isActivityNotificationEnabled_;
    bool isEnergyNotificationEnabled_;
};

}  // namespace qorv::global_data
