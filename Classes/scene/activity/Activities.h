// The one list of the activities: when each is open, what its badge counts, and which panel it has.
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
    const char* nameKey;  // null: it has no tile
    int feature;          // 0: always open
    std::uint32_t (*todoCount)(const ActivityDataManager& data);
    CreatePanel createPanel;
};

/// Null for one that the client does not know.
const Activity* activityForId(std::uint32_t id);
/// The player has reached its level.
bool isActivityEnabled(std::uint32_t id);
/// From the server's last word; 0 for what has no badge.
int notificationNumberForActivity(std::uint32_t id);

}  // namespace qorv::scene::activity
