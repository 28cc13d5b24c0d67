// Table of all activities (limited-time events and game modes in the activity hub): the feature that each one requires,
// the number on its badge, and a factory for its panel.
#pragma once
#include <cstdint>
#include <functional>

#include "engine/Node.h"
#include "global_data/ActivityId.h"

namespace qorv::scene::activity {

class ActivityDataManager;

struct Activity {
    using ClosedCallback = std::function<void(int reason)>;
    using PanelFactory = engine::Node* (*)(const ClosedCallback& onClosed);

    std::uint32_t id;
    const char* nameKey;  // localization key of the name; null if the activity has no tile in the hub
    int feature;          // `Feature` that the player must have unlocked; 0 if none is required
    std::uint32_t (*todoCount)(const ActivityDataManager& data);  // number of pending tasks, shown on the badge
    PanelFactory createPanel;
};

/// Returns null if the ID is unknown.
const Activity* activityForId(std::uint32_t id);
/// Returns whether the player has unlocked the activity. Unknown activities count as unlocked.
bool isActivityEnabled(std::uint32_t id);
/// Returns the number on an activity's badge, based on the latest server data and capped at 99. Returns 0 if the
/// activity has no badge.
int notificationNumberForActivity(std::uint32_t id);

}  // namespace qorv::scene::activity
