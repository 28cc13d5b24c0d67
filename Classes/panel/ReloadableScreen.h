#pragma once
#include <ctime>

#include "utility/GlobalScheduler.h"

namespace qorv::panel {

/// Mixin for scenes and popups that show countdowns or daily limits from the server. Reloads their data when a new day
/// begins, and after the server has repeated a lost response, whose data may be minutes old.
class ReloadableScreen {
public:
    virtual ~ReloadableScreen() = default;
    /// Requests the data again, without a loading indicator. If the request fails, the screen keeps its data, and the
    /// request is repeated after a minute.
    void reloadInBackground();
    void onReloadFailed();
    /// Whether `reloadInBackground()` is running. Server calls that start during this time are background calls.
    static bool isReloading() { return isReloading_; }

private:
    /// Requests the data from the server. May only send `GameQuery` calls: if the response to another call is lost, the
    /// player would have to log in again.
    virtual void reload() = 0;
    void reloadIfDue();
    static std::time_t startOfNextDay();

    static bool isReloading_;
    std::time_t nextReload_ = startOfNextDay();
    utility::TickConnection tick_ =
        utility::GlobalScheduler::instance()->tickSignal.connect([this](float) { reloadIfDue(); });
};

}  // namespace qorv::panel
