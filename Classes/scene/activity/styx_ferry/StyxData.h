// Cache for the server's data about the Styx ferry activity (limited-time event). The remaining times keep counting
// down even while no screen shows them.
#pragma once
#include <google/protobuf/repeated_field.h>

#include "Entity/Game/Activity/StyxEnterData.pb.h"
#include "Entity/Game/Activity/StyxTreasureBox.pb.h"
#include "Entity/Game/Activity/StyxTreasureBoxGainData.pb.h"
#include "utility/CachedResponse.h"
#include "utility/GlobalScheduler.h"
#include "utility/Singleton.h"

namespace qorv::scene::activity::styx_ferry {

/// Timer that reports the elapsed time in whole seconds. Fractions of a second are carried over to the next tick.
class SecondsTimer {
public:
    /// Calls `onSecondsElapsed` about once per second, until `stop` is called.
    void start(std::function<void(std::uint32_t elapsedSeconds)> onSecondsElapsed);
    void stop() { connection_ = {}; }
    bool isRunning() const { return connection_.isConnected(); }

private:
    float unreportedSeconds_ = 0;
    utility::TickConnection connection_;
};

/// State of the player's own ferry.
class StyxDataManager : public utility::Singleton<StyxDataManager>,
                        public utility::CachedResponse<pb::entity::game::activity::StyxEnterData> {
public:
    void set(const Data& data);
    void clear();
    /// Stores the new contents of the player's chest, the number of free replacements, and the price of further ones.
    /// Call this after the player has replaced the contents.
    void updateGoods(const pb::entity::game::activity::StyxTreasureBoxGainOutputData& output);

private:
    /// Counts down all remaining times.
    void updateData(std::uint32_t elapsedSeconds);
    SecondsTimer timer_;
};

/// Other players' treasure chests, which the player can rob. Expired chests stay in the list until the server sends a
/// new one.
class StyxLootTargetList : public utility::Singleton<StyxLootTargetList> {
public:
    using Boxes = google::protobuf::RepeatedPtrField<pb::entity::game::activity::StyxTreasureBox>;

    StyxLootTargetList();
    void set(const Boxes& boxes);
    void clear() { set({}); }
    bool empty() const { return boxes_.empty(); }
    const Boxes& boxes() const { return boxes_; }

private:
    /// Counts down the remaining times of all chests.
    void updateData(std::uint32_t elapsedSeconds);
    Boxes boxes_;
    SecondsTimer timer_;
};

}  // namespace qorv::scene::activity::styx_ferry
