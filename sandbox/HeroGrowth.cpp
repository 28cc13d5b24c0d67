// Hero experience and levels. How fast an attribute grows depends on the hero class.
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
    std::vector<Vocation> fastVocations;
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
const HeroUpgrade::Upgrade* findGrowthRow(const Hero& hero, const Tables& tables) {
    const auto* const heroRow =
        find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, hero.hero_class_id());
    if (!heroRow) return nullptr;
    const auto* const growthTable = find(tables.get<HeroUpgrade::All>().hero_upgrade(),
                                         &HeroUpgrade::Information::quality_detail, heroRow->quality_detail());
    return growthTable ? find(growthTable->upgrade(), &HeroUpgrade::Upgrade::level, hero.level()) : nullptr;
}

/// Adds the modifier to the hero's attributes, or subtracts it if `sign` is -1. No attribute becomes negative.
void changeAttributes(Hero& hero, const qorv::pb::entity::common::Status& modifier, int sign) {
    Status& status = *hero.mutable_status();
    const auto addToAttribute = [&](unsigned (Status::*value)() const, void (Status::*setValue)(unsigned), int bonus) {
        const int newValue = int((status.*value)()) + sign * bonus;
        (status.*setValue)(unsigned(std::max(newValue, 0)));
    };
    addToAttribute(&Status::health, &Status::set_health, modifier.health());
    addToAttribute(&Status::max_health, &Status::set_max_health, modifier.health());
    addToAttribute(&Status::mana, &Status::set_mana, modifier.mana());
    addToAttribute(&Status::max_mana, &Status::set_max_mana, modifier.mana());
    addToAttribute(&Status::attack, &Status::set_attack, modifier.attack());
    addToAttribute(&Status::defense, &Status::set_defense, modifier.defense());
    addToAttribute(&Status::speed, &Status::set_speed, modifier.speed());
    addToAttribute(&Status::intelligence, &Status::set_intelligence, modifier.intelligence());
}

/// Returns the total experience required to complete the hero's current level, or 0 at the end of the growth table.
std::uint64_t experienceToNextLevel(const Hero& hero, const Tables& tables) {
    const auto* const growthRow = findGrowthRow(hero, tables);
    return growthRow ? growthRow->level_experience() : 0;
}

}  // namespace

void addModifier(Hero& hero, const qorv::pb::entity::common::Status& modifier) { changeAttributes(hero, modifier, 1); }
void removeModifier(Hero& hero, const qorv::pb::entity::common::Status& modifier) {
    changeAttributes(hero, modifier, -1);
}

unsigned maxHeroLevel(const Player& player, const Tables& tables) {
    const auto& config = tables.get<ConfigMisc>();
    const auto* const maxLevelConfig =
        find(config.configs(), &std::decay_t<decltype(config.configs(0))>::key, "Hero.MaxLevel");
    const unsigned maxLevel = maxLevelConfig ? unsigned(std::atoi(maxLevelConfig->value().c_str())) : 1;
    return std::min(maxLevel, player.status().level() * config.player_hero_level_factor());
}

std::uint64_t totalExperience(const Hero& hero, const Tables& tables) {
    const auto* const growthRow = findGrowthRow(hero, tables);
    const std::uint64_t experienceToReachLevel = growthRow ? growthRow->experience() : 0;
    return experienceToReachLevel + hero.experience();
}

void levelUpHero(Hero& hero, const Tables& tables, unsigned level) {
    // Increase per level, as a percentage of the initial value.
    constexpr unsigned kGrowthPercent = 5, kFastGrowthPercent = 8;
    const auto* const row =
        find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, hero.hero_class_id());
    if (!row || level <= hero.level()) return;
    Status& status = *hero.mutable_status();
    for (const Attribute& attribute : kAttributes) {
        const auto& fastVocations = attribute.fastVocations;
        const bool growsFast =
            std::find(fastVocations.begin(), fastVocations.end(), row->vocation()) != fastVocations.end();
        const unsigned growthPerLevel =  // in hundredths of a point
            (row->initial_status().*attribute.value)() * (growsFast ? kFastGrowthPercent : kGrowthPercent);
        // Calculate the total growth since level 1, so that rounding errors don't accumulate.
        const unsigned oldGrowth = growthPerLevel * (hero.level() - 1) / 100;
        const unsigned newGrowth = growthPerLevel * (level - 1) / 100;
        (status.*attribute.setValue)((status.*attribute.value)() + newGrowth - oldGrowth);
    }
    hero.set_level(level);
}

Result::HeroExperience giveHeroExperience(const Player& player, Hero& hero, const Tables& tables,
                                          std::uint64_t experience) {
    // Experience that the hero still needs to reach the next level. 0 at the end of the growth table.
    const auto missingExperience = [&] {
        const std::uint64_t experienceForLevel = experienceToNextLevel(hero, tables);
        return experienceForLevel - std::min(experienceForLevel, hero.experience());
    };
    Result::HeroExperience progress;
    progress.set_hero_id(hero.hero_id());
    progress.set_level_from(hero.level());
    progress.set_experiences_from(hero.experience());
    progress.set_experiences_from_capacity(missingExperience());

    const unsigned maxLevel = maxHeroLevel(player, tables);
    std::uint64_t remainingExperience = experience;
    while (missingExperience() != 0 && remainingExperience >= missingExperience() && hero.level() < maxLevel) {
        remainingExperience -= missingExperience();
        hero.set_experience(0);
        levelUpHero(hero, tables, hero.level() + 1);
    }
    // At `maxLevel`, cap the experience one point below the next level. Any excess is lost.
    const std::uint64_t maxPartialExperience = missingExperience() == 0 ? 0 : missingExperience() - 1;
    const std::uint64_t partialExperience = std::min(remainingExperience, maxPartialExperience);
    const std::uint64_t lostExperience = remainingExperience - partialExperience;
    hero.set_experience(hero.experience() + partialExperience);

    progress.set_delta(experience - lostExperience);
    progress.set_level_to(hero.level());
    progress.set_experiences_to(hero.experience());
    progress.set_experiences_to_capacity(missingExperience());
    return progress;
}

}  // namespace sandbox
