// A hero with all that he wears and knows, whoever he belongs to.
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

/// Only for as long as its owner's records stand as they are.
struct ShownHero {
    const pb::entity::game::user_data::Hero* hero = nullptr;
    // Null: nothing there.
    std::array<const pb::entity::game::user_data::Equipment*, 3> equipment{};  // weapon, armour, accessory
    std::array<const pb::entity::game::user_data::Skill*, 4> skills{};         // in the order of `SkillSlot`
};

/// One of the player's own.
ShownHero shownHero(const user_data::HeroData& hero);
/// One of another player, as the server has told of him.
ShownHero shownHero(const pb::entity::game::user_data::Player& player, const pb::entity::game::user_data::Hero& hero);

}  // namespace qorv::scene::team
