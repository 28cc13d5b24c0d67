// What the tables tell of one who fights: a hero, or a monster.
#pragma once
#include <cstdint>
#include <optional>
#include <string>

namespace qorv::scene::battle {

struct Fighter {
    bool isMonster = false;
    std::string title;  // heroes only
    std::string name;
    int quality = 0;  // heroes only
    int rank = 0;     // monsters only: ordinary, elite, boss
    int vocation = 0;
    std::uint32_t avatarClassId = 0;
};

/// Heroes and monsters have numbers of their own. Empty for one that the tables lack.
std::optional<Fighter> fighterForClassId(std::uint32_t classId);

}  // namespace qorv::scene::battle
