// What players have: how handlers find it, give it and take it. The answer tells the client by itself.
#pragma once
#include <algorithm>
#include <type_traits>

#include "Entity/Game/UserData/Player.pb.h"

namespace sandbox {

class Tables;
using qorv::pb::entity::game::user_data::Player;

// Items that everybody deals in.
inline constexpr unsigned kCoin = 17001, kDiamond = 17002;
inline constexpr unsigned kInheritPotion = 17003, kGreatInheritPotion = 17004, kTrainPotion = 17005;
inline constexpr unsigned kRefiningTear = 17006;
inline constexpr unsigned kBookOfBattles = 17051;

/// The record or table row with that key; null when there is none:
/// `find(tables.get<Item::All>().items(), &Item::Information::item_class_id, kCoin)`.
template <class Records, class Record, class Key>
auto* find(Records& records, Key (Record::*key)() const, std::type_identity_t<Key> value) {
    const auto found =
        std::find_if(records.begin(), records.end(), [&](const Record& record) { return (record.*key)() == value; });
    return found == records.end() ? nullptr : &*found;
}

/// The next number after all that are in use.
template <class Records, class Record>
unsigned nextId(const Records& records, unsigned (Record::*id)() const) {
    unsigned last = 0;
    for (const Record& record : records) last = std::max(last, (record.*id)());
    return last + 1;
}

// Null when the player has none of that id.
qorv::pb::entity::game::user_data::Hero* findHero(Player& player, unsigned heroId);
qorv::pb::entity::game::user_data::Equipment* findEquipment(Player& player, unsigned equipmentId);
qorv::pb::entity::game::user_data::Skill* findSkill(Player& player, unsigned skillId);

unsigned countItems(const Player& player, unsigned itemClassId);
void giveItems(Player& player, unsigned itemClassId, unsigned count);
/// False, and nothing is taken, when there are fewer.
[[nodiscard]] bool takeItems(Player& player, unsigned itemClassId, unsigned count);

void giveSouls(Player& player, unsigned heroClassId, unsigned count);
/// That make a piece of equipment.
void giveFragments(Player& player, unsigned equipmentClassId, unsigned count);

template <class Records, class Condition>
void eraseIf(Records& records, Condition condition) {
    records.erase(std::remove_if(records.begin(), records.end(), condition), records.end());
}
/// The one with that key, if there is one.
template <class Records, class Record, class Key>
void erase(Records& records, Key (Record::*key)() const, std::type_identity_t<Key> value) {
    eraseIf(records, [&](const Record& record) { return (record.*key)() == value; });
}

/// Souls and fragments: a stack of which nothing is left is gone. False, and nothing is taken, when there are fewer.
template <class Stacks, class Stack>
[[nodiscard]] bool takeFromStack(Stacks& stacks, unsigned (Stack::*classId)() const, unsigned id, unsigned count) {
    Stack* const stack = find(stacks, classId, id);
    if (!stack || stack->quantity() < count) return false;
    stack->set_quantity(stack->quantity() - count);
    if (stack->quantity() == 0) erase(stacks, classId, id);
    return true;
}

/// The same thing lies on one heap, except for heroes, equipment and skills: each of those is one of its own.
void addUp(google::protobuf::RepeatedPtrField<qorv::pb::entity::common::Looted>& heaps,
           const qorv::pb::entity::common::Looted& thing);
/// Of any kind. Returns what the client is told of it: a hero, equipment or a skill goes by its own id.
qorv::pb::entity::common::Looted give(Player& player, const Tables& tables, qorv::pb::entity::common::Looted reward);

/// A new one, at level 1, with its talent.
qorv::pb::entity::game::user_data::Hero& giveHero(Player& player, const Tables& tables, unsigned heroClassId);
/// What he wears stays with the player.
void takeHero(Player& player, const Tables& tables, unsigned heroId);
qorv::pb::entity::game::user_data::Equipment& giveEquipment(Player& player, const Tables& tables,
                                                            unsigned equipmentClassId);
/// Whoever wears it goes without.
void takeEquipment(Player& player, const Tables& tables, unsigned equipmentId);
qorv::pb::entity::game::user_data::Skill& giveSkill(Player& player, const Tables& tables, unsigned skillClassId);
/// Skills that belong to a talent or a suit.
qorv::pb::entity::game::user_data::Skill& giveHiddenSkill(Player& player, const Tables& tables, unsigned skillClassId);
void takeHiddenSkill(Player& player, unsigned skillId);

}  // namespace sandbox
