// Data about a participant in a battle: a hero or a monster.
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
    int rank = 0;     // monsters only: ordinary, elite or boss
    int vocation = 0;
    std::uint32_t avatarClassId = 0;
};

/// Looks up a hero or a monster in the game tables. The IDs of heroes and monsters don't overlap. Returns
/// `std::nullopt` if the ID is unknown.
std::optional<Fighter> fighterForClassId(std::uint32_t classId);

}  // namespace qorv::scene::battle
