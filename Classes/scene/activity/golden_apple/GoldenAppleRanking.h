// Caches the golden apple activity's rankings for this week and last week. A ranking expires after a few minutes.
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
        slots_[week].ranking.set(ranking);
        slots_[week].storedAt = engine::wallTime();
    }
    /// Returns whether the ranking is cached and hasn't expired.
    bool valid(Type week) const {
        constexpr std::time_t kGoodFor = 6 * 60;  // seconds
        return slots_[week].ranking.valid() && engine::wallTime() - slots_[week].storedAt < kGoodFor;
    }
    void clear() {
        for (Slot& slot : slots_) slot.ranking.clear();
    }
    /// Returns null if the ranking isn't cached.
    std::shared_ptr<const Data> data(Type week) const { return slots_[week].ranking.data(); }

private:
    struct Slot {
        utility::CachedResponse<Data> ranking;
        std::time_t storedAt = 0;
    };
    std::array<Slot, 2> slots_;
};

}  // namespace qorv::scene::activity::golden_apple
