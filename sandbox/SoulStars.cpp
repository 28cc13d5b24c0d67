// Soul stars. Each star raises one attribute of all the player's heroes. Players upgrade a star by sacrificing heroes
// and souls.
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
using Costs = SoulStarConsumption::Information;

namespace {

/// Returns the total bonus of a star at its current level.
common::Status starBonus(const Tables& tables, const SoulStar& star) {
    common::Status status;
    const auto* const row = find(tables.get<SoulStar::All>().soul_stars(), &SoulStar::Information::type, star.type());
    if (!row || star.level() >= unsigned(row->upgrade_size())) return status;
    const int value = int(row->upgrade(int(star.level())).modifier());
    switch (star.type()) {
        case common::HEALTH:
            status.set_health(value);
            break;
        case common::MANA:
            status.set_mana(value);
            break;
        case common::ATTACK:
            status.set_attack(value);
            break;
        case common::DEFENSE:
            status.set_defense(value);
            break;
        case common::SPEED:
            status.set_speed(value);
            break;
        default:
            status.set_intelligence(value);
    }
    return status;
}

unsigned pointsFor(const Tables& tables, unsigned heroClassId, bool isSoul) {
    const auto* const row = find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, heroClassId);
    const Costs& costs = tables.get<SoulStarConsumption::All>().consumptions();
    const unsigned heroPoints[] = {0,
                                   costs.d_hero_worth(),
                                   costs.c_hero_worth(),
                                   costs.b_hero_worth(),
                                   costs.a_hero_worth(),
                                   costs.s_hero_worth()};
    const unsigned soulPoints[] = {0,
                                   costs.d_hero_soul_worth(),
                                   costs.c_hero_soul_worth(),
                                   costs.b_hero_soul_worth(),
                                   costs.a_hero_soul_worth(),
                                   costs.s_hero_soul_worth()};
    return row ? (isSoul ? soulPoints : heroPoints)[row->quality()] : 0;
}

/// Adds points to a star and raises its level if there are enough. Points beyond the highest level are lost.
void addPoints(SoulStar& star, const Tables& tables, unsigned points) {
    constexpr unsigned kMaxLevel = 150;
    const auto& levels = tables.get<SoulStarConsumption::All>().consumptions().consumptions();
    std::uint64_t count = star.count() + points;
    unsigned level = star.level();
    while (level < kMaxLevel && count >= levels[int(level) + 1].consumption())
        count -= levels[int(++level)].consumption();
    star.set_level(level);
    star.set_count(level < kMaxLevel ? unsigned(count) : 0);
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

    unsigned points = 0;
    const auto& formation = player.formation().queue();
    for (const unsigned id : offering.consumed_hero_ids()) {
        const Hero* const hero = findHero(player, id);
        if (!hero || std::find(formation.begin(), formation.end(), id) != formation.end())
            return context.fail(output, kInvalidRequest, "不能献祭这位英雄 || This hero can't be offered");
        points += pointsFor(tables, hero->hero_class_id(), false);
        removeHero(player, tables, id);
    }
    for (const HeroSoul& soul : offering.consumed_souls()) {
        auto& stacks = *player.mutable_storage()->mutable_storage_hero_soul()->mutable_hero_souls();
        if (!removeFromStack(stacks, &HeroSoul::hero_class_id, soul.hero_class_id(), soul.quantity()))
            return context.fail(output, kInvalidRequest, "魂魄不足 || Not enough souls");
        points += pointsFor(tables, soul.hero_class_id(), true) * soul.quantity();
    }
    if (offering.consumed_hero_ids().empty() && offering.consumed_souls().empty())
        return context.fail(output, kInvalidRequest, "没有祭品 || No offering chosen");

    const SoulStar before = *star;
    addPoints(*star, tables, points);
    for (Hero& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes()) {
        applyModifier(hero, starBonus(tables, before), -1);
        applyModifier(hero, starBonus(tables, *star), 1);
    }
    output.mutable_result()->set_islevelup(star->level() != before.level());
}

}  // namespace

void applySoulStarBonuses(Hero& hero, const Player& player, const Tables& tables) {
    for (const SoulStar& star : player.soul_stars()) applyModifier(hero, starBonus(tables, star), 1);
}

void registerSoulStarsHandlers(World& world) {
    world.registerPlayerHandler<SoulStarUpgradeInput, SoulStarUpgradeOutput>("UserData/SoulStarUpgrade", upgradeStar);
}

}  // namespace sandbox
