// Soul stars. Each star raises one attribute of all the player's heroes. Players upgrade a star by sacrificing heroes
// and hero souls.
#include "Contract/Game/UserData/SoulStarUpgradeInput.pb.h"
#include "Contract/Game/UserData/SoulStarUpgradeOutput.pb.h"
#include "Entity/Game/Config/MiscConfig.pb.h"
#include "Entity/Game/UserData/SoulStarConsumption.pb.h"
#include "sandbox/Growth.h"
#include "sandbox/World.h"

namespace sandbox {

using namespace qorv::pb::contract::game::user_data;
using namespace qorv::pb::entity::game::user_data;
namespace common = qorv::pb::entity::common;
using qorv::pb::entity::game::config::ConfigMisc;
using qorv::pb::entity::game::config::SoulStarComingOutConfig;
using PointTable = SoulStarConsumption::Information;

namespace {

/// Returns the total bonus of a star at its current level. The bonus raises only one attribute.
common::Status starBonus(const Tables& tables, const SoulStar& star) {
    common::Status bonus;
    const auto* const row = find(tables.get<SoulStar::All>().soul_stars(), &SoulStar::Information::type, star.type());
    if (!row || star.level() >= unsigned(row->upgrade_size())) return bonus;
    const int value = int(row->upgrade(int(star.level())).modifier());
    switch (star.type()) {
        case common::HEALTH:
            bonus.set_health(value);
            break;
        case common::MANA:
            bonus.set_mana(value);
            break;
        case common::ATTACK:
            bonus.set_attack(value);
            break;
        case common::DEFENSE:
            bonus.set_defense(value);
            break;
        case common::SPEED:
            bonus.set_speed(value);
            break;
        default:
            bonus.set_intelligence(value);
    }
    return bonus;
}

/// Returns the `Quality` of a hero class, or 0 if the tables don't contain the class.
int qualityOf(const Tables& tables, unsigned heroClassId) {
    const auto* const row = find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, heroClassId);
    return row ? int(row->quality()) : 0;
}

/// Returns the number of points that a star gains from a sacrificed hero.
unsigned pointsForHero(const Tables& tables, unsigned heroClassId) {
    const PointTable& table = tables.get<SoulStarConsumption::All>().consumptions();
    const unsigned pointsByQuality[] = {0,
                                        table.d_hero_worth(),
                                        table.c_hero_worth(),
                                        table.b_hero_worth(),
                                        table.a_hero_worth(),
                                        table.s_hero_worth()};
    return pointsByQuality[qualityOf(tables, heroClassId)];
}

/// Returns the number of points that a star gains from one sacrificed hero soul.
unsigned pointsForSoul(const Tables& tables, unsigned heroClassId) {
    const PointTable& table = tables.get<SoulStarConsumption::All>().consumptions();
    const unsigned pointsByQuality[] = {0,
                                        table.d_hero_soul_worth(),
                                        table.c_hero_soul_worth(),
                                        table.b_hero_soul_worth(),
                                        table.a_hero_soul_worth(),
                                        table.s_hero_soul_worth()};
    return pointsByQuality[qualityOf(tables, heroClassId)];
}

/// Adds points to a star and raises its level if there are enough. Points beyond the highest level are lost.
void addPoints(SoulStar& star, const Tables& tables, unsigned newPoints) {
    constexpr unsigned kMaxLevel = 150;
    const auto& rows = tables.get<SoulStarConsumption::All>().consumptions().consumptions();
    const auto pointsToReach = [&](unsigned level) { return rows[int(level)].consumption(); };
    std::uint64_t points = star.count() + newPoints;
    unsigned level = star.level();
    while (level < kMaxLevel && points >= pointsToReach(level + 1)) {
        ++level;
        points -= pointsToReach(level);
    }
    star.set_level(level);
    star.set_count(level < kMaxLevel ? unsigned(points) : 0);
}

void upgradeStar(CallContext& context, const SoulStarUpgradeInput& input, SoulStarUpgradeOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    const auto& offering = input.data();
    const auto* const unlock = find(tables.get<ConfigMisc>().soul_star_coming_out_config(),
                                    &SoulStarComingOutConfig::type, offering.soul_type());
    SoulStar* const star = find(*player.mutable_soul_stars(), &SoulStar::type, offering.soul_type());
    if (!star || !unlock || player.status().level() < unlock->enabled_level())
        return context.fail(output, kInvalidRequest, "这颗魂星还没有开启 || This Soul Star is still locked");

    // If part of the offering is invalid, `fail()` restores everything removed so far.
    unsigned points = 0;
    const auto& formation = player.formation().queue();
    for (const unsigned heroId : offering.consumed_hero_ids()) {
        const Hero* const hero = findHero(player, heroId);
        const bool isInFormation = std::find(formation.begin(), formation.end(), heroId) != formation.end();
        if (!hero || isInFormation)
            return context.fail(output, kInvalidRequest, "不能献祭这位英雄 || This hero can't be offered");
        points += pointsForHero(tables, hero->hero_class_id());
        removeHero(player, tables, heroId);
    }
    for (const HeroSoul& soul : offering.consumed_souls()) {
        auto& stacks = *player.mutable_storage()->mutable_storage_hero_soul()->mutable_hero_souls();
        const bool hadSouls = removeFromStack(stacks, &HeroSoul::hero_class_id, soul.hero_class_id(), soul.quantity());
        if (!hadSouls) return context.fail(output, kInvalidRequest, "魂魄不足 || Not enough souls");
        points += pointsForSoul(tables, soul.hero_class_id()) * soul.quantity();
    }
    if (offering.consumed_hero_ids().empty() && offering.consumed_souls().empty())
        return context.fail(output, kInvalidRequest, "没有祭品 || No offering chosen");

    const SoulStar oldStar = *star;
    addPoints(*star, tables, points);
    for (Hero& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes()) {
        removeModifier(hero, starBonus(tables, oldStar));
        addModifier(hero, starBonus(tables, *star));
    }
    output.mutable_result()->set_islevelup(star->level() != oldStar.level());
}

}  // namespace

void applySoulStarBonuses(Hero& hero, const Player& player, const Tables& tables) {
    for (const SoulStar& star : player.soul_stars()) addModifier(hero, starBonus(tables, star));
}

void registerSoulStarsHandlers(World& world) {
    world.registerPlayerHandler<SoulStarUpgradeInput, SoulStarUpgradeOutput>("UserData/SoulStarUpgrade", upgradeStar);
}

}  // namespace sandbox
