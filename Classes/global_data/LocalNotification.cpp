/*
 * Works out when the game's reminders are due and hands them to the Java side, which is reached
 * through static calls. The lower layer only converts arguments, while the manager decides whether
 * and when to notify. Each reminder has a fixed ID, and the manager cancels that ID before it
 * schedules it again, so repeated calls replace reminders instead of adding more.
 */
#include "global_data/LocalNotification.h"

#include <algorithm>

#include "engine/Clock.h"
#include "engine/Java.h"
#include "global_data/AppSetting.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"
#include "utility/Logger.h"

namespace qorv::native {
namespace {
constexpr const char* kJavaClass = "com/kestovia/tovas_anysdk/LocalNotification";
}

void LocalNotification::scheduleNotification(const char* text, int delaySeconds, RepeatInterval repeat, int id) {
    // The signature stands for one string and three 32-bit integers without a result, so the
    // arguments must keep this order and these types. The product must fit into 32 bits, which
    // limits the delay to 2,147,483 seconds.
    engine::callJava(kJavaClass, "scheduleNotification", "(Ljava/lang/String;III)V",
                     {std::string(text), std::int32_t(delaySeconds * 1000), std::int32_t(repeat), std::int32_t(id)});
}

void LocalNotification::cancelNotification(int id) {
    engine::callJava(kJavaClass, "cancelNotification", "(I)V", {std::int32_t(id)});
}

}  // namespace qorv::native

namespace qorv::utility {
namespace {

using native::LocalNotification;

struct HolyWineReminder {
    int id;
    const char* textKey;
    int hour;
};
// The IDs must differ from each other and from `kEnergyNotificationId`, because cancelling goes by
// ID alone.
constexpr HolyWineReminder kHolyWineReminders[] = {{1, "DRINK_HOLY_WINE_NOTIFICATION_1", 12},
                                                   {2, "DRINK_HOLY_WINE_NOTIFICATION_2", 18},
                                                   {3, "DRINK_HOLY_WINE_NOTIFICATION_3", 21}};
constexpr int kEnergyNotificationId = 4;
constexpr int kMinEnergyDelaySeconds = 600;  // no notification if energy will be full sooner than this
// Prevents an overflow: Java receives the delay in milliseconds, as a 32-bit integer.
constexpr float kMaxEnergyDelaySeconds = 2'000'000;

}  // namespace

// At 13:30:00, 48,600 seconds have passed. For 18 o'clock the result is 64,800 - 48,600 = 16,200.
// For 12 o'clock the difference is -5,400, so a day is added, which gives 81,000. Exactly on the
// hour the difference is 0, and the result is a full day.
int LocalNotificationManager::durationInSeconds(int hour) {
    const std::tm now = engine::localTime();
    const int secondsSinceMidnight = now.tm_hour * 3600 + now.tm_min * 60 + now.tm_sec;
    const int remainingSeconds = hour * 3600 - secondsSinceMidnight;
    const bool isToday = remainingSeconds > 0;
    return isToday ? remainingSeconds : remainingSeconds + 24 * 3600;
}

void LocalNotificationManager::scheduleActivityNotifications() {
    // Cancelling comes before the check of the setting, so that a call after the player has
    // switched the setting off removes the reminders scheduled earlier.
    for (const HolyWineReminder& reminder : kHolyWineReminders) LocalNotification::cancelNotification(reminder.id);
    if (!global_data::AppSetting::instance().isActivityNotificationEnabled()) return;
    LOG_INFO("Activity notification scheduled");
    for (const HolyWineReminder& reminder : kHolyWineReminders)
        LocalNotification::scheduleNotification(localizedString(reminder.textKey).c_str(),
                                                durationInSeconds(reminder.hour), LocalNotification::kDaily,
                                                reminder.id);
}

/// Schedules a notification for the time when the player's energy will be full. Called when the game enters the
/// background.
void LocalNotificationManager::scheduleEnergyNotification() {
    const auto& player = user_data::PlayerData::instance();
    // Without player data the fill time is unknown, so a notification that is already scheduled
    // stays.
    if (!player.isLoaded()) return;
    // From here on, each early return leaves no energy notification pending, such as when energy
    // is already full.
    LocalNotification::cancelNotification(kEnergyNotificationId);
    if (!global_data::AppSetting::instance().isEnergyNotificationEnabled()) return;
    const auto& energy = player.energy();
    if (energy.value_ >= energy.max_) return;
    // With 40 of 100 energy, an interval of 300 seconds and 120 seconds elapsed, this is 60 * 300
    // - 120 = 17,880 seconds.
    const float secondsUntilFull = float(energy.max_ - energy.value_) * energy.interval_ - energy.elapsed_;
    // The limit is applied while the value is still a float, because converting a float that is
    // too large for an int is undefined. At the limit, Java gets 2,000,000,000 milliseconds, which
    // still fits.
    const int delaySeconds = int(std::min(secondsUntilFull, kMaxEnergyDelaySeconds));
    if (delaySeconds < kMinEnergyDelaySeconds) return;
    LocalNotification::scheduleNotification(localizedString("ENERGY_RECOVERED").c_str(), delaySeconds,
                                            LocalNotification::kOnce, kEnergyNotificationId);
    LOG_INFO("Energy notification scheduled at: %d seconds", delaySeconds);
}

}  // namespace qorv::utility
