// Latest server data about the player's progress in today's blood battle.
#pragma once
#include "Entity/Game/Activity/BloodBattleData.pb.h"
#include "utility/LastAnswer.h"
#include "utility/Singleton.h"

namespace qorv::scene::blood_battle {

class BattleDataManager : public utility::Singleton<BattleDataManager>,
                          public utility::LastAnswer<pb::entity::game::activity::BloodBattleData> {
public:
    /// Returns whether the data can be used without a new request. It can't if the current run or all runs of the day
    /// are over, or if the data was marked as old.
    bool valid() const {
        using namespace pb::entity::game::activity;
        if (!LastAnswer::valid() || isOld_) return false;
        const auto view = data()->status_data().view_type();
        return view != BATCH_END && view != END;
    }
    void set(const pb::entity::game::activity::BloodBattleData& data) {
        isOld_ = false;
        LastAnswer::set(data);
    }
    /// Marks the data as old, so that the main scene requests it again. Called when a server call has failed, because
    /// the data may then differ from the server's state.
    void markOld() { isOld_ = true; }

private:
    bool isOld_ = false;
};

}  // namespace qorv::scene::blood_battle
