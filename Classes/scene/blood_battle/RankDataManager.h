// Cache for today's blood battle rankings, one for each team size.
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
    void clear() { rankings_.clear(); }
    void set(const google::protobuf::RepeatedPtrField<Data>& rankings) {
        clear();
        for (const Data& ranking : rankings) rankings_.push_back(std::make_shared<Data>(ranking));
    }
    /// Returns null if there is no ranking for this team size.
    std::shared_ptr<Data> findRankingForTeamSize(int teamSize) const {
        const auto it = std::find_if(rankings_.begin(), rankings_.end(),
                                     [&](const auto& ranking) { return ranking->numtype() == teamSize; });
        return it == rankings_.end() ? nullptr : *it;
    }

private:
    std::vector<std::shared_ptr<Data>> rankings_;
};

/// Returns the team size of the ranking in which the player competes. There are rankings for teams of five to eight
/// heroes.
inline int teamSizeOfPlayersRanking() {
    constexpr unsigned kMinTeamSize = 5, kMaxTeamSize = 8;
    const unsigned heroCount = user_data::PlayerData::instance().formation().numberOfHeroes();
    return int(std::clamp(heroCount, kMinTeamSize, kMaxTeamSize));
}

}  // namespace qorv::scene::blood_battle
