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
constexpr const char* kClass = "com/kestovia/tovas_anysdk/LocalNotification";
}

void LocalNotification::scheduleNotification(const char* text, int delaySeconds, RepeatInterval repeat, int id) {
    engine::callJava(kClass, "scheduleNotification", "(Ljava/lang/String;III)V",
                     {std::string(text), std::int32_t(delaySeconds * 1000), std::int32_t(repeat), std::int32_t(id)});
}

void LocalNotification::cancelNotification(int id) {
    engine::callJava(kClass, "cancelNotification", "(I)V", {std::int32_t(id)});
}

}  // namespace qorv::native

namespace qorv::utility {
namespace {

using native::LocalNotification;

struct Reminder {
    int id;
    const char* key;
    int hour;
};
constexpr Reminder kReminders[] = {{1, "DRINK_HOLY_WINE_NOTIFICATION_1", 12},
                                   {2, "DRINK_HOLY_WINE_NOTIFICATION_2", 18},
                                   {3, "DRINK_HOLY_WINE_NOTIFICATION_3", 21}};
constexpr int kEnergyId = 4;
constexpr int kSoonestEnergySeconds = 600;
constexpr float kLatestEnergySeconds = 2'000'000;  // maximum: Java stores the delay as a 32-bit number of milliseconds

}  // namespace

int LocalNotificationManager::durationInSeconds(int hour) {
    const std::tm now = engine::localTime();
    const int passed = now.tm_hour * 3600 + now.tm_min * 60 + now.tm_sec;
    const int left = hour * 3600 - passed;
    return left > 0 ? left : left + 24 * 3600;
}

void LocalNotificationManager::scheduleActivityNotifications() {
    for (const Reminder& reminder : kReminders) LocalNotification::cancelNotification(reminder.id);
    if (!global_data::AppSetting::instance().isActivityNotificationEnabled()) return;
    LOG_INFO("Activity notification scheduled");
    for (const Reminder& reminder : kReminders)
        LocalNotification::scheduleNotification(localizedString(reminder.key).c_str(), durationInSeconds(reminder.hour),
                                                LocalNotification::kDaily, reminder.id);
}

void LocalNotificationManager::scheduleEnergyNotification() {
    const auto& player = user_data::PlayerData::instance();
    if (!player.isLoaded()) return;
    LocalNotification::cancelNotification(kEnergyId);
    if (!global_data::AppSetting::instance().isEnergyNotificationEnabled()) return;
    const auto& energy = player.energy();
    if (energy.value_ >= energy.max_) return;
    const float untilFull = float(energy.max_ - energy.value_) * energy.interval_ - energy.elapsed_;
    const int seconds = int(std::min(untilFull, kLatestEnergySeconds));
    if (seconds < kSoonestEnergySeconds) return;
    LocalNotification::scheduleNotification(localizedString("ENERGY_RECOVERED").c_str(), seconds,
                                            LocalNotification::kOnce, kEnergyId);
    LOG_INFO("Energy notification scheduled at: %d seconds", seconds);
}

}  // namespace qorv::utility
