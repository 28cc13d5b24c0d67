// Today's blood battle rankings, one for each team size.
#pragma once
#include <algorithm>
#include <memory>
#include <vector>

#include "Entity/Game/Activity/BloodBattleRankData.pb.h"
#include "user_data/PlayerData.h"
#include "utility/Session.h"
#include "utility/Singleton.h"

namespace qorv::scene::blood_battle {

class RankDataManager : public utility::Singleton<RankDataManager> {
public:
    using Data = pb::entity::game::activity::BloodBattleRankData;

    RankDataManager() {
        utility::Session::onNewSession([this] { clear(); });
    }
    void clear() { lists_.clear(); }
    void set(const google::protobuf::RepeatedPtrField<Data>& lists) {
        clear();
        for (const Data& list : lists) lists_.push_back(std::make_shared<Data>(list));
    }
    /// Returns null if there is no ranking for this team size.
    std::shared_ptr<Data> forTeamSize(int size) const {
        const auto list =
            std::find_if(lists_.begin(), lists_.end(), [&](const auto& one) { return one->numtype() == size; });
        return list == lists_.end() ? nullptr : *list;
    }

private:
    std::vector<std::shared_ptr<Data>> lists_;
};

/// Returns the team size of the ranking in which the player competes. There are rankings for teams of five to eight
/// heroes.
inline int rankedTeamSize() {
    return int(std::clamp(user_data::PlayerData::instance().formation().numberOfHeroes(), 5u, 8u));
}

}  // namespace qorv::scene::blood_battle
