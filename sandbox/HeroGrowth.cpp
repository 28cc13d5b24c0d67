// Hero experience and levels. Some attributes grow faster for certain hero classes.
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "Entity/Game/UserData/HeroUpgrade.pb.h"
#include "sandbox/Growth.h"
#include "sandbox/Inventory.h"
#include "sandbox/Tables.h"

namespace sandbox {

using namespace qorv::pb::entity::common;
using qorv::pb::entity::game::battle_data::Result;
using qorv::pb::entity::game::config::ConfigMisc;
using qorv::pb::entity::game::user_data::Hero;
using qorv::pb::entity::game::user_data::HeroUpgrade;

namespace {

using Status = Hero::Status;

/// An attribute, and the hero classes for which it grows faster.
struct Attribute {
    unsigned (Status::*value)() const;
    void (Status::*setValue)(unsigned);
    std::vector<Vocation> gifted;
};
const Attribute kAttributes[] = {
    {&Status::health, &Status::set_health, {SOLDIER, BARBARIAN}},
    {&Status::max_health, &Status::set_max_health, {SOLDIER, BARBARIAN}},
    {&Status::attack, &Status::set_attack, {HUNTER}},
    {&Status::defense, &Status::set_defense, {SOLDIER}},
    {&Status::speed, &Status::set_speed, {ASSASSIN}},
    {&Status::intelligence, &Status::set_intelligence, {MAGE}},
};

/// Returns the growth table's row for the hero's level, or null beyond the end of the table.
const HeroUpgrade::Upgrade* growthRow(const Hero& hero, const Tables& tables) {
    const auto* const row =
        find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, hero.hero_class_id());
    const auto* const growth = row ? find(tables.get<HeroUpgrade::All>().hero_upgrade(),
                                          &HeroUpgrade::Information::quality_detail, row->quality_detail())
                                   : nullptr;
    return growth ? find(growth->upgrade(), &HeroUpgrade::Upgrade::level, hero.level()) : nullptr;
}

/// Returns how much experience it takes to get from the hero's current level to the next one, or 0 at the end of the
/// growth table.
std::uint64_t experienceNeeded(const Hero& hero, const Tables& tables) {
    const auto* const level = growthRow(hero, tables);
    return level ? level->level_experience() : 0;
}

}  // namespace

void addModifier(Hero& hero, const qorv::pb::entity::common::Status& modifier, int times) {
    Status& status = *hero.mutable_status();
    const auto change = [&](unsigned (Status::*value)() const, void (Status::*setValue)(unsigned), int by) {
        (status.*setValue)(unsigned(std::max(int((status.*value)()) + times * by, 0)));
    };
    change(&Status::health, &Status::set_health, modifier.health());
    change(&Status::max_health, &Status::set_max_health, modifier.health());
    change(&Status::mana, &Status::set_mana, modifier.mana());
    change(&Status::max_mana, &Status::set_max_mana, modifier.mana());
    change(&Status::attack, &Status::set_attack, modifier.attack());
    change(&Status::defense, &Status::set_defense, modifier.defense());
    change(&Status::speed, &Status::set_speed, modifier.speed());
    change(&Status::intelligence, &Status::set_intelligence, modifier.intelligence());
}

unsigned heroLevelAllowed(const Player& player, const Tables& tables) {
    const auto& config = tables.get<ConfigMisc>();
    const auto* const highest =
        find(config.configs(), &std::decay_t<decltype(config.configs(0))>::key, "Hero.MaxLevel");
    const unsigned limit = highest ? unsigned(std::atoi(highest->value().c_str())) : 1;
    return std::min(limit, player.status().level() * config.player_hero_level_factor());
}

std::uint64_t totalExperience(const Hero& hero, const Tables& tables) {
    const auto* const level = growthRow(hero, tables);
    return hero.experience() + (level ? level->experience() : 0);
}

void raiseHero(Hero& hero, const Tables& tables, unsigned level) {
    constexpr unsigned kPercent = 5, kGiftedPercent = 8;  // increase per level, in percent of the initial value
    const auto* const row =
        find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, hero.hero_class_id());
    if (!row || level <= hero.level()) return;
    Status& status = *hero.mutable_status();
    for (const Attribute& attribute : kAttributes) {
        const auto& gifted = attribute.gifted;
        const bool isGifted = std::find(gifted.begin(), gifted.end(), row->vocation()) != gifted.end();
        const unsigned growth = (row->initial_status().*attribute.value)() * (isGifted ? kGiftedPercent : kPercent);
        // Computed from the total growth since level 1, so that rounding errors don't accumulate.
        const unsigned gain = growth * (level - 1) / 100 - growth * (hero.level() - 1) / 100;
        (status.*attribute.setValue)((status.*attribute.value)() + gain);
    }
    hero.set_level(level);
}

Result::HeroExperience giveHeroExperience(const Player& player, Hero& hero, const Tables& tables,
                                          std::uint64_t experience) {
    const auto missing = [&] {
        const std::uint64_t needed = experienceNeeded(hero, tables);
        return needed - std::min(needed, hero.experience());
    };
    Result::HeroExperience told;
    told.set_hero_id(hero.hero_id());
    told.set_level_from(hero.level());
    told.set_experiences_from(hero.experience());
    told.set_experiences_from_capacity(missing());

    const unsigned highest = heroLevelAllowed(player, tables);
    std::uint64_t left = experience;
    while (missing() != 0 && left >= missing() && hero.level() < highest) {
        left -= missing();
        hero.set_experience(0);
        raiseHero(hero, tables, hero.level() + 1);
    }
    // At the highest level that the player's own level allows, experience stops one point before the next level.
    const std::uint64_t gained = std::min(left, missing() == 0 ? 0 : missing() - 1);
    hero.set_experience(hero.experience() + gained);

    told.set_delta(experience - (left - gained));
    told.set_level_to(hero.level());
    told.set_experiences_to(hero.experience());
    told.set_experiences_to_capacity(missing());
    return told;
}

}  // namespace sandbox
