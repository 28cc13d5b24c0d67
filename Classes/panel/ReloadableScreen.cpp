#include "panel/ReloadableScreen.h"

#include "engine/Clock.h"
#include "engine/Node.h"
#include "global_data/AccountManager.h"

namespace qorv::panel {

bool ReloadableScreen::isReloading_ = false;

void ReloadableScreen::reloadInBackground() {
    if (global_data::AccountManager::instance().reloginRequired_) return;
    isReloading_ = true;
    reload();
    isReloading_ = false;
}

void ReloadableScreen::reloadOnNewDay() {
    const int today = currentDayOfYear();
    const auto* const node = dynamic_cast<const engine::Node*>(this);
    if (today == dayOfLastReload_ || !node->isOnScreen()) return;
    dayOfLastReload_ = today;
    reloadInBackground();
}

/// The day changes one minute after midnight, so that a server whose clock is slightly behind has also reached the new
/// day.
int ReloadableScreen::currentDayOfYear() {
    constexpr std::time_t kToleranceSeconds = 60;
    return engine::localTime(engine::wallTime() - kToleranceSeconds).tm_yday;
}

}  // namespace qorv::panel
