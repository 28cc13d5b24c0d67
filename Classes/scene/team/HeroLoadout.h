#pragma once
#include <array>

namespace qorv::pb::entity::game::user_data {
class Equipment;
class Hero;
class Player;
class Skill;
}  // namespace qorv::pb::entity::game::user_data
namespace qorv::user_data {
class HeroData;
}

namespace qorv::scene::team {

/// Hero with equipment and skills. The hero can belong to the player or to another player. The pointers are only valid
/// until that player's data changes.
struct HeroLoadout {
    const pb::entity::game::user_data::Hero* hero = nullptr;
    // The entries for empty slots are null.
    std::array<const pb::entity::game::user_data::Equipment*, 3> equipment{};  // weapon, armour, accessory
    std::array<const pb::entity::game::user_data::Skill*, 4> skills{};         // in the order of `SkillSlot`
};

/// Returns the loadout of one of the player's own heroes.
HeroLoadout loadoutOf(const user_data::HeroData& hero);
/// Returns the loadout of another player's hero. `player` contains that player's data from the server.
HeroLoadout loadoutOf(const pb::entity::game::user_data::Player& player, const pb::entity::game::user_data::Hero& hero);

}  // namespace qorv::scene::team
