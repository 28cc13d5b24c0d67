// Where the player stands in today's blood battle, as the server told it last.
#pragma once
#include "Entity/Game/Activity/BloodBattleData.pb.h"
#include "utility/LastAnswer.h"
#include "utility/Singleton.h"

namespace qorv::scene::blood_battle {

class BattleDataManager : public utility::Singleton<BattleDataManager>,
                          public utility::LastAnswer<pb::entity::game::activity::BloodBattleData> {
public:
    /// False when a round or the day is over: then the server is asked anew.
    bool valid() const {
        using namespace pb::entity::game::activity;
        if (!LastAnswer::valid()) return false;
        const auto view = data()->status_data().view_type();
        return view != BATCH_END && view != END;
    }
};

}  // namespace qorv::scene::blood_battle
