// What the server said last about the Styx ferry. Its seconds run on here, whether a screen shows them or not.
#pragma once
#include <google/protobuf/repeated_field.h>

#include "Entity/Game/Activity/StyxEnterData.pb.h"
#include "Entity/Game/Activity/StyxTreasureBox.pb.h"
#include "Entity/Game/Activity/StyxTreasureBoxGainData.pb.h"
#include "utility/GlobalScheduler.h"
#include "utility/LastAnswer.h"
#include "utility/Singleton.h"

namespace qorv::scene::activity::styx_ferry {

/// Hands on the whole seconds of each tick, and keeps the rest for the next one.
class SecondsTick {
public:
    void start(std::function<void(std::uint32_t seconds)> counted);
    void stop() { connection_ = {}; }
    bool isRunning() const { return connection_.connected(); }

private:
    float rest_ = 0;
    utility::TickConnection connection_;
};

/// The player's own journey.
class StyxDataManager : public utility::Singleton<StyxDataManager>,
                        public utility::LastAnswer<pb::entity::game::activity::StyxEnterData> {
public:
    void set(const Data& data);
    void clear();
    /// Other goods for the box, with the draws that are left.
    void setGoods(const pb::entity::game::activity::StyxTreasureBoxGainOutputData& draw);

private:
    void updateData(std::uint32_t seconds);
    SecondsTick tick_;
};

/// Boxes of others, which can be robbed. One whose time has run out stays until the next answer.
class StyxLootTargetList : public utility::Singleton<StyxLootTargetList> {
public:
    using Boxes = google::protobuf::RepeatedPtrField<pb::entity::game::activity::StyxTreasureBox>;

    StyxLootTargetList();
    void set(const Boxes& boxes);
    void clear() { set({}); }
    bool empty() const { return boxes_.empty(); }
    const Boxes& boxes() const { return boxes_; }

private:
    void updateData(std::uint32_t seconds);
    Boxes boxes_;
    SecondsTick tick_;
};

}  // namespace qorv::scene::activity::styx_ferry
