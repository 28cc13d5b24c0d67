// Where the player stands in today's blood battle, as the server told it last.
#pragma once
#include <memory>

#include "Entity/Game/Activity/BloodBattleData.pb.h"
#include "utility/Session.h"
#include "utility/Singleton.h"

namespace qorv::scene::blood_battle {

class BattleDataManager : public utility::Singleton<BattleDataManager> {
public:
    using Data = pb::entity::game::activity::BloodBattleData;

    /// Another player has another day.
    BattleDataManager() {
        utility::Session::whenNew([this] { clear(); });
    }

    /// False when a round or the day is over, or the record is old: then the server is asked anew.
    bool valid() const {
        using namespace pb::entity::game::activity;
        if (!data_ || isOld_) return false;
        const auto view = data_->status_data().view_type();
        return view != BATCH_END && view != END;
    }
    void clear() { data_.reset(); }
    /// The server refuses what it allows: it knows better.
    void markOld() { isOld_ = true; }
    /// Whoever holds the record sees the new state.
    void set(const Data& data) {
        isOld_ = false;
        if (data_)
            *data_ = data;
        else
            data_ = std::make_shared<Data>(data);
    }
    /// Null before the first answer.
    std::shared_ptr<const Data> data() const { return data_; }

private:
    std::shared_ptr<Data> data_;
    bool isOld_ = false;
};

}  // namespace qorv::scene::blood_battle
