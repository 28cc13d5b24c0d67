// Where the player stands in today's blood battle, as the server told it last.
#pragma once
#include "Entity/Game/Activity/BloodBattleData.pb.h"
#include "utility/LastAnswer.h"
#include "utility/Singleton.h"

namespace qorv::scene::blood_battle {

class BattleDataManager : public utility::Singleton<BattleDataManager>,
                          public utility::LastAnswer<pb::entity::game::activity::BloodBattleData> {
public:
    /// False when a round or the day is over, or the record is old: then the server is asked anew.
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
    /// The server refuses what it allows: it knows better.
    void markOld() { isOld_ = true; }

private:
    bool isOld_ = false;
};

}  // namespace qorv::scene::blood_battle
