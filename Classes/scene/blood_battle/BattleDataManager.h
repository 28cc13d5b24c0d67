// Latest server data about the player's progress in today's blood battle.
#pragma once
#include "Entity/Game/Activity/BloodBattleData.pb.h"
#include "utility/LastAnswer.h"
#include "utility/Singleton.h"

namespace qorv::scene::blood_battle {

class BattleDataManager : public utility::Singleton<BattleDataManager>,
                          public utility::LastAnswer<pb::entity::game::activity::BloodBattleData> {
public:
    /// Returns whether the data can be used without a new request. It can't be used if the player's current run has
    /// ended, or if the data was marked as stale.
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
    /// Marks the data as stale, so that the main scene requests it again. Called when a server call has failed, because
    /// the data may then differ from the server's state.
    void markOld() { isOld_ = true; }

private:
    bool isOld_ = false;
};

}  // namespace qorv::scene::blood_battle
