#pragma once
#include <google/protobuf/repeated_field.h>

#include "Entity/Game/UserData/Player.pb.h"
#include "user_data/Record.h"

namespace qorv::pb::entity::game::common {
class Diff_FormationDiff;
}

namespace qorv::user_data {

class HeroData;

/// The player's battle formation: a list of hero IDs, one for each slot. An empty slot contains 0. Heroes after the
/// first empty slot don't fight.
class FormationData {
public:
    void clear() { queue_.clear(); }
    void setQueue(const google::protobuf::RepeatedField<std::uint32_t>& queue) {
        queue_.assign(queue.begin(), queue.end());
    }
    /// Updates the player's records of these heroes. Doesn't change which heroes are in the formation.
    void setHeroes(const google::protobuf::RepeatedPtrField<pb::entity::game::user_data::Hero>& heroes);
    void setFormation(const pb::entity::game::user_data::Player_Formation& formation);
    void updateWithDiff(const pb::entity::game::common::Diff_FormationDiff& diff);

    const std::vector<std::uint32_t>& queue() const { return queue_; }
    std::uint32_t numberOfHeroes() const;
    bool haveEmptySlot() const;
    bool exist(const std::shared_ptr<HeroData>& hero) const;
    RecordList<HeroData> heroes() const;
    std::shared_ptr<HeroData> heroForIndex(std::uint32_t index) const;
    bool heroAvatarUsed(std::uint32_t avatarClassId) const;
    std::shared_ptr<HeroData> heroForEquipmentId(std::uint32_t equipmentId) const;
    std::shared_ptr<HeroData> heroForSkillId(std::uint32_t skillId) const;

private:
    std::vector<std::uint32_t> queue_;
};

}  // namespace qorv::user_data
