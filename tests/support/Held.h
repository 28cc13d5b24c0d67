// What the client knows of its player, to compare it with what the servers know.
#pragma once
#include <string>

#include "user_data/EquipmentData.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/SkillData.h"

template <class List>
std::string textOf(const List& records) {
    std::string text;
    for (const auto& record : records) text += record->message().ShortDebugString() + "\n";
    return text;
}

/// All that the client holds of its player.
inline std::string held() {
    const auto& player = qorv::user_data::PlayerData::instance();
    std::string text = player.status().ShortDebugString() + "\nformation";
    for (const auto& hero : player.formation().heroes()) text += ' ' + std::to_string(hero->key());
    text += '\n' + textOf(player.heroes()) + textOf(player.heroSouls()) + textOf(player.equipmentsForCategory(0)) +
            textOf(player.equipmentFragments()) + textOf(player.acquiredSkills()) + textOf(player.hiddenSkills()) +
            textOf(player.skillFragments()) + textOf(player.items()) + textOf(player.enabledSoulStars());
    return text;
}
