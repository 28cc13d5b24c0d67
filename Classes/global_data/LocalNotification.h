// Notifications that the device shows while the game is closed.
#pragma once

namespace qorv::native {

/// Schedules and cancels notifications through the Java application.
struct LocalNotification {
    /// Repeat interval in milliseconds.
    enum RepeatInterval { kOnce = 0, kDaily = 86400000 };
    static void scheduleNotification(const char* text, int delaySeconds, RepeatInterval repeat, int id);
    static void cancelNotification(int id);
};

}  // namespace qorv::native

namespace qorv::utility {

/// Schedules the game's notifications: three daily reminders to drink holy wine (which restores energy), and one
/// notification for when the player's energy is full.
struct LocalNotificationManager {
    static void scheduleActivityNotifications();
    static void scheduleEnergyNotification();
    /// Returns the number of seconds until `hour` o'clock, local time.
    static int durationInSeconds(int hour);
};

}  // namespace qorv::utility
