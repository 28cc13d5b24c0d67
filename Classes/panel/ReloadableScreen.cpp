#include "panel/ReloadableScreen.h"

#include "engine/Clock.h"
#include "engine/Node.h"
#include "global_data/AccountManager.h"

namespace qorv::panel {

bool ReloadableScreen::isReloading_ = false;

void ReloadableScreen::reloadInBackground() {
    nextReload_ = startOfNextDay();
    if (global_data::AccountManager::instance().reloginRequired_) return;
    isReloading_ = true;
    reload();
    isReloading_ = false;
}

void ReloadableScreen::onReloadFailed() {
    constexpr std::time_t kSecondsUntilRetry = 60;
    nextReload_ = engine::wallTime() + kSecondsUntilRetry;
}

void ReloadableScreen::reloadIfDue() {
    const auto* const node = dynamic_cast<const engine::Node*>(this);
    if (engine::wallTime() >= nextReload_ && node->isOnScreen()) reloadInBackground();
}

/// The day starts one minute after midnight, so that a server whose clock is slightly behind has also reached the new
/// day.
std::time_t ReloadableScreen::startOfNextDay() {
    constexpr std::time_t kToleranceSeconds = 60, kSecondsPerDay = 24 * 60 * 60;
    const std::time_t now = engine::wallTime();
    const std::tm time = engine::localTime(now - kToleranceSeconds);
    return now + kSecondsPerDay - (time.tm_hour * 60 + time.tm_min) * 60 - time.tm_sec;
}

}  // namespace qorv::panel
