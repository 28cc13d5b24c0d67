// Cache for this week's and last week's rankings in the golden apple activity (limited-time event). Each ranking
// expires after six minutes.
#pragma once
#include <array>

#include "Entity/Game/Activity/GoldenAppleRankData.pb.h"
#include "engine/Clock.h"
#include "utility/CachedResponse.h"
#include "utility/Singleton.h"

namespace qorv::scene::activity::golden_apple {

class GoldenAppleRanking : public utility::Singleton<GoldenAppleRanking> {
public:
    enum Type { kThisWeek, kLastWeek };
    using Data = pb::entity::game::activity::GoldenAppleRankOutputData;

    void set(const Data& ranking, Type week) {
        cachedRankings_[week].response.set(ranking);
        cachedRankings_[week].cachedAt = engine::wallTime();
    }
    /// Returns whether the ranking is cached and hasn't expired.
    bool valid(Type week) const {
        constexpr std::time_t kLifetimeSeconds = 6 * 60;
        return cachedRankings_[week].response.valid() &&
               engine::wallTime() - cachedRankings_[week].cachedAt < kLifetimeSeconds;
    }
    void clear() {
        for (CachedRanking& cachedRanking : cachedRankings_) cachedRanking.response.clear();
    }
    /// Returns null if the ranking isn't cached.
    std::shared_ptr<const Data> data(Type week) const { return cachedRankings_[week].response.data(); }

private:
    struct CachedRanking {
        utility::CachedResponse<Data> response;
        std::time_t cachedAt = 0;
    };
    std::array<CachedRanking, 2> cachedRankings_;
};

}  // namespace qorv::scene::activity::golden_apple
