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
    /// Whether the calls that are currently being started belong to `reloadInBackground()`.
    static bool isReloading() { return isReloading_; }

private:
    virtual void reload() = 0;
    void reloadOnNewDay();

    static bool isReloading_;
    int dayOfLastReload_ = currentDayOfYear();
    utility::TickConnection tick_ =
        utility::GlobalScheduler::instance()->tickSignal.connect([this](float) { reloadOnNewDay(); });
    static int currentDayOfYear();
};

}  // namespace qorv::panel
