// Cache for the player's progress in today's blood battle, a daily series of increasingly difficult fights.
#pragma once
#include "Entity/Game/Activity/BloodBattleData.pb.h"
#include "utility/CachedResponse.h"
#include "utility/Singleton.h"

namespace qorv::scene::blood_battle {

class BattleDataManager : public utility::Singleton<BattleDataManager>,
                          public utility::CachedResponse<pb::entity::game::activity::BloodBattleData> {
public:
    /// Returns whether the cached data is up to date. The data is out of date after the end of a run, or if it has been
    /// marked as stale.
    bool valid() const {
        using namespace pb::entity::game::activity;
        if (!CachedResponse::valid() || isStale_) return false;
        const auto view = data()->status_data().view_type();
        return view != BATCH_END && view != END;
    }
    void set(const pb::entity::game::activity::BloodBattleData& data) {
        isStale_ = false;
        CachedResponse::set(data);
    }
    /// Marks the data as stale, so that the main scene requests it again. Call this if the player cancels a failed
    /// request: the server may have refused it because a new day has begun.
    void markStale() { isStale_ = true; }

private:
    bool isStale_ = false;
};

}  // namespace qorv::scene::blood_battle
