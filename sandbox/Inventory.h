// Functions that find, add and remove a player's heroes, items and other possessions. They change only the player's
// records. The events that update the client are created from these changes afterwards.
#pragma once
#include <algorithm>
#include <type_traits>

#include "Entity/Game/UserData/Player.pb.h"

namespace sandbox {

class Tables;
using qorv::pb::entity::game::user_data::Player;

// Class IDs of items that are used in several parts of the sandbox.
inline constexpr unsigned kCoin = 17001, kDiamond = 17002;
inline constexpr unsigned kInheritPotion = 17003, kGreatInheritPotion = 17004, kTrainPotion = 17005;
inline constexpr unsigned kRefiningTear = 17006;
inline constexpr unsigned kBookOfBattles = 17051;

/// Returns the record or table row whose key has this value, or null if there is none. For example:
/// `find(tables.get<Item::All>().items(), &Item::Information::item_class_id, kCoin)`
template <class Records, class Record, class Key>
auto* find(Records& records, Key (Record::*key)() const, std::type_identity_t<Key> value) {
    const auto it =
        std::find_if(records.begin(), records.end(), [&](const Record& record) { return (record.*key)() == value; });
    return it == records.end() ? nullptr : &*it;
}

/// Returns an unused ID: the highest existing one plus 1.
template <class Records, class Record>
unsigned nextId(const Records& records, unsigned (Record::*id)() const) {
    unsigned highestId = 0;
    for (const Record& record : records) highestId = std::max(highestId, (record.*id)());
    return highestId + 1;
}

// These functions return null if the player doesn't own anything with this ID.
qorv::pb::entity::game::user_data::Hero* findHero(Player& player, unsigned heroId);
qorv::pb::entity::game::user_data::Equipment* findEquipment(Player& player, unsigned equipmentId);
qorv::pb::entity::game::user_data::Skill* findSkill(Player& player, unsigned skillId);

/// Returns the equipment table's row for this class, or null if there is none.
const qorv::pb::entity::game::user_data::Equipment_Information* findEquipmentRow(const Tables& tables,
                                                                                 unsigned equipmentClassId);

unsigned countItems(const Player& player, unsigned itemClassId);
void giveItems(Player& player, unsigned itemClassId, unsigned count);
/// Takes items from the player. Returns false and takes nothing if the player has fewer than `count`.
[[nodiscard]] bool removeItems(Player& player, unsigned itemClassId, std::uint64_t count);

void giveSouls(Player& player, unsigned heroClassId, unsigned count);
/// Gives the player fragments of a piece of equipment. With enough of them, the player can assemble the piece.
void giveEquipmentFragments(Player& player, unsigned equipmentClassId, unsigned count);

template <class Records, class Condition>
void eraseIf(Records& records, Condition condition) {
    records.erase(std::remove_if(records.begin(), records.end(), condition), records.end());
}
/// Erases the record whose key has this value, if there is one.
template <class Records, class Record, class Key>
void erase(Records& records, Key (Record::*key)() const, std::type_identity_t<Key> value) {
    eraseIf(records, [&](const Record& record) { return (record.*key)() == value; });
}

/// Takes souls or fragments from a stack and erases the stack when it is empty. Returns false and takes nothing if the
/// stack has fewer than `count`.
template <class Stacks, class Stack>
[[nodiscard]] bool removeFromStack(Stacks& stacks, unsigned (Stack::*key)() const, unsigned classId, unsigned count) {
    Stack* const stack = find(stacks, key, classId);
    if (!stack || stack->quantity() < count) return false;
    stack->set_quantity(stack->quantity() - count);
    if (stack->quantity() == 0) erase(stacks, key, classId);
    return true;
}

/// Creates a reward to pass to `giveReward()` or to include in a response. `classId` is the class of the hero, item,
/// equipment or skill.
qorv::pb::entity::common::Looted createReward(qorv::pb::entity::common::LootedType type, unsigned classId,
                                              unsigned quantity);
/// Adds a reward to a list. Identical items are merged into one entry with the total quantity. Heroes, equipment and
/// skills always have separate entries, because each of them has its own ID.
void mergeReward(google::protobuf::RepeatedPtrField<qorv::pb::entity::common::Looted>& rewards,
                 const qorv::pb::entity::common::Looted& newReward);
/// Gives a reward of any type to the player. Returns the reward as sent to the client: for a hero, a piece of equipment
/// or a skill, it includes the new ID.
qorv::pb::entity::common::Looted giveReward(Player& player, const Tables& tables,
                                            qorv::pb::entity::common::Looted reward);

/// Gives the player a new hero at level 1, together with the hero's talent skill.
qorv::pb::entity::game::user_data::Hero& giveHero(Player& player, const Tables& tables, unsigned heroClassId);
/// Removes a hero. The player keeps the hero's equipment.
void removeHero(Player& player, const Tables& tables, unsigned heroId);
qorv::pb::entity::game::user_data::Equipment& giveEquipment(Player& player, const Tables& tables,
                                                            unsigned equipmentClassId);
/// Removes a piece of equipment. If a hero wears the piece, takes it off first.
void removeEquipment(Player& player, const Tables& tables, unsigned equipmentId);
qorv::pb::entity::game::user_data::Skill& giveSkill(Player& player, const Tables& tables, unsigned skillClassId);
/// Gives the player a hidden skill: a hero's talent, or the bonus skill of an equipment set. Hidden skills can't be
/// equipped separately.
qorv::pb::entity::game::user_data::Skill& giveHiddenSkill(Player& player, const Tables& tables, unsigned skillClassId);
void removeHiddenSkill(Player& player, unsigned skillId);

}  // namespace sandbox
