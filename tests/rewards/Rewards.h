// Fixture with a player who owns an item of each type, and functions that create rewards.
#pragma once
#include "Entity/Common/CommonTypes.pb.h"
#include "interface/Screen.h"
#include "panel/item_received/Rewards.h"
#include "sandbox/Operations.h"
#include "support/Text.h"
#include "user_data/PlayerData.h"

namespace rewards {

using namespace qorv;
using namespace qorv::pb::entity::common;
using panel::item_received::Loots;

/// A point outside all popups and buttons.
inline constexpr engine::Point kOutsidePopup{30, 200};

inline Looted createReward(LootedType type, unsigned classId, unsigned quantity = 1, unsigned id = 0) {
    Looted reward;
    reward.set_looted_type(type);
    reward.set_item_class_id(classId);
    reward.set_quantity(quantity);
    reward.set_item_id(id);
    return reward;
}

inline std::shared_ptr<const Loots> listOf(const std::vector<Looted>& rewards) {
    return std::make_shared<const Loots>(rewards.begin(), rewards.end());
}

class Rewards : public Interface {
protected:
    Rewards() {
        auto player = support::parseText<pb::entity::game::user_data::Player>(R"(
            status { player_id: 1 name: "赫克托耳" level: 40 }
            storage {
                storage_hero { heroes { hero_id: 1 hero_class_id: 1010 level: 12 surmount_level: 3 }
                               heroes { hero_id: 2 hero_class_id: 1006 level: 1 } }
                storage_hero_soul { hero_souls { hero_class_id: 1008 quantity: 45 } }
                storage_equipment { equipments { equipment_id: 7 equipment_class_id: 2006 level: 15 modifier { attack: 96 } }
                                    equipments { equipment_id: 8 equipment_class_id: 2001 level: 150 modifier { attack: 12 } } }
                storage_skill { acquired_skills { skill_id: 5 skill_class_id: 4009 level: 10 } }
                storage_skill_fragment { skill_fragments { skill_class_id: 4012 quantity: 9 section: 1 } }
                storage_equip_fragment { equip_fragments { equipment_class_id: 2007 quantity: 11 } }
                storage_item { items { item_class_id: 17001 quantity: 50000 } items { item_class_id: 17007 quantity: 3 } }
            })");
        sandbox::fillRequiredFields(player);
        user_data::PlayerData::instance().setPlayer(player);
    }

    /// Returns one reward of each type that the reward popups support.
    static std::vector<Looted> createOneOfEachType() {
        return {createReward(HERO, 1010),
                createReward(SOUL, 1008, 20),
                createReward(EQUIPMENT, 2006, 1, 7),
                createReward(ITEM, 17007, 2),
                createReward(SKILL, 4009, 1, 5),
                createReward(SKILL_FRAGMENT, 4012, 4),
                createReward(EQUIPMENT_FRAGMENT, 2007, 6)};
    }
};

}  // namespace rewards
