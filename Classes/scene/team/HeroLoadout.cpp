/*
 * Gathers a hero's equipment and skills into a `HeroLoadout`, so that views can treat own and
 * other heroes alike. One overload starts from the player's own `HeroData`, the other looks up the
 * hero's IDs in a `Player` message. Both fill the arrays in the same order, and both return
 * pointers to existing messages instead of copies.
 */
#include "scene/team/HeroLoadout.h"

#include "user_data/EquipmentData.h"
#include "user_data/HeroData.h"
#include "user_data/SkillData.h"
#include "user_data/protobuf_helper.h"

namespace qorv::scene::team {

using namespace user_data::protobuf_helper;

HeroLoadout loadoutOf(const user_data::HeroData& hero) {
    // Turns a missing record into null, which marks the slot as empty.
    const auto messageOf = [](const auto& record) { return record ? &record->message() : nullptr; };
    const auto& message = hero.message();
    return {.hero = &message,
            .equipment = {messageOf(hero.equipmentForId(message.equipped_weapon_id())),
                          messageOf(hero.equipmentForId(message.equipped_armor_id())),
                          messageOf(hero.equipmentForId(message.equipped_accessory_id()))},
            .skills = {messageOf(hero.skillForSlot(kTalentSlot)), messageOf(hero.skillForSlot(kSecondSlot)),
                       messageOf(hero.skillForSlot(kThirdSlot)), messageOf(hero.skillForSlot(kSuitSlot))}};
}

// The talent skill and the equipment set's skill are looked up among the hidden skills, the second
// and third skill among the acquired ones. Looking in the wrong group would search a different
// list for the ID.
HeroLoadout loadoutOf(const schema::Player& player, const schema::Hero& hero) {
    return {
        .hero = &hero,
        .equipment = {equipmentForId(player, hero.equipped_weapon_id()),
                      equipmentForId(player, hero.equipped_armor_id()),
                      equipmentForId(player, hero.equipped_accessory_id())},
        .skills = {hiddenSkillForId(player, hero.talent_skill_id()), acquiredSkillForId(player, hero.second_skill_id()),
                   acquiredSkillForId(player, hero.third_skill_id()),
                   hiddenSkillForId(player, hero.equipment_set_skill_id())}};
}

}  // namespace qorv::scene::team
