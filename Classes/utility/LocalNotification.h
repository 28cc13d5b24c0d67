// Reminders that the device shows while the game is closed.
#pragma once

namespace qorv::native {

/// The host's store of pending notifications.
struct LocalNotification {
    /// In milliseconds.
    enum RepeatInterval { kOnce = 0, kDaily = 86400000 };
    static void scheduleNotification(const char* text, int delaySeconds, RepeatInterval repeat, int id);
    static void cancelNotification(int id);
};

}  // namespace qorv::native

namespace qorv::utility {

/// Which reminders there are: three a day for the holy wine, and one when the player's energy is full.
struct LocalNotificationManager {
    static void scheduleActivityNotifications();
    static void scheduleEnergyNotification();
    /// Seconds until the local clock shows that hour next.
    static int durationInSeconds(int hour);
};

}  // namespace qorv::utility
