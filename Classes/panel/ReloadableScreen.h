#pragma once
#include "utility/GlobalScheduler.h"

namespace qorv::panel {

/// Mixin for scenes and popups that show countdowns or daily limits from the server. Reloads their data when a new day
/// begins, and after the server has repeated a lost response, whose data may be minutes old.
class ReloadableScreen {
public:
    virtual ~ReloadableScreen() = default;
    /// Requests the data again, without a loading indicator. If the request fails, the screen keeps its data.
    void reloadInBackground();
    /// Whether `reloadInBackground()` is running. Server calls that start during this time are background calls.
    static bool isReloading() { return isReloading_; }

private:
    /// Requests the data from the server.
    virtual void reload() = 0;
    void reloadOnNewDay();
    static int currentDayOfYear();

    static bool isReloading_;
    int dayOfLastReload_ = currentDayOfYear();
    utility::TickConnection tick_ =
        utility::GlobalScheduler::instance()->tickSignal.connect([this](float) { reloadOnNewDay(); });
};

}  // namespace qorv::panel
