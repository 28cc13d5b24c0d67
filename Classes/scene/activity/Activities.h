// Table of all activities: when each one is unlocked, what number its badge shows, and how its panel is created.
#pragma once
#include <cstdint>
#include <functional>

#include "engine/Node.h"
#include "global_data/ActivityId.h"

namespace qorv::scene::activity {

class ActivityDataManager;

struct Activity {
    using ClosedCallback = std::function<void(int reason)>;
    using CreatePanel = engine::Node* (*)(const ClosedCallback& closed);

    std::uint32_t id;
    const char* nameKey;  // null if the activity has no tile in the hub
    int feature;          // feature that unlocks the activity; 0 if it is always unlocked
    std::uint32_t (*todoCount)(const ActivityDataManager& data);
    CreatePanel createPanel;
};

/// Returns null if the id is unknown.
const Activity* activityForId(std::uint32_t id);
/// Returns whether the player has unlocked the activity. An unknown activity counts as unlocked.
bool isActivityEnabled(std::uint32_t id);
/// Returns the badge number of an activity according to the latest server data, limited to 99. Returns 0 if the
/// activity has no badge.
int notificationNumberForActivity(std::uint32_t id);

}  // namespace qorv::scene::activity
