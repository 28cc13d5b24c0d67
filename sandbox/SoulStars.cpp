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
common::Status modifierOf(const Tables& tables, const SoulStar& star) {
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

unsigned worth(const Tables& tables, unsigned heroClassId, bool isSoul) {
    const auto* const row = find(tables.get<Hero::All>().heroes(), &Hero::Information::hero_class_id, heroClassId);
    const Costs& costs = tables.get<SoulStarConsumption::All>().consumptions();
    const unsigned heroes[] = {0,
                               costs.d_hero_worth(),
                               costs.c_hero_worth(),
                               costs.b_hero_worth(),
                               costs.a_hero_worth(),
                               costs.s_hero_worth()};
    const unsigned souls[] = {0,
                              costs.d_hero_soul_worth(),
                              costs.c_hero_soul_worth(),
                              costs.b_hero_soul_worth(),
                              costs.a_hero_soul_worth(),
                              costs.s_hero_soul_worth()};
    return row ? (isSoul ? souls : heroes)[row->quality()] : 0;
}

/// Adds points to a star and raises its level if there are enough. Points beyond the highest level are lost.
void raise(SoulStar& star, const Tables& tables, unsigned points) {
    constexpr unsigned kHighest = 150;
    const auto& levels = tables.get<SoulStarConsumption::All>().consumptions().consumptions();
    std::uint64_t count = star.count() + points;
    unsigned level = star.level();
    while (level < kHighest && count >= levels[int(level) + 1].consumption())
        count -= levels[int(++level)].consumption();
    star.set_level(level);
    star.set_count(level < kHighest ? unsigned(count) : 0);
}

void upgradeStar(CallContext& context, const SoulStarUpgradeInput& input, SoulStarUpgradeOutput& output) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    const auto& given = input.data();
    const auto* const opens =
        find(tables.get<ConfigMisc>().soul_star_coming_out_config(), &SoulStarComingOutConfig::type, given.soul_type());
    SoulStar* const star = find(*player.mutable_soul_stars(), &SoulStar::type, given.soul_type());
    if (!star || !opens || player.status().level() < opens->enabled_level())
        return context.refuse(output, kNotPossible, "这颗魂星还没有开启 || This Soul Star is still locked");

    unsigned points = 0;
    const auto& fighters = player.formation().queue();
    for (const unsigned id : given.consumed_hero_ids()) {
        const Hero* const hero = findHero(player, id);
        if (!hero || std::find(fighters.begin(), fighters.end(), id) != fighters.end())
            return context.refuse(output, kNotPossible, "不能献祭这位英雄 || This hero can't be offered");
        points += worth(tables, hero->hero_class_id(), false);
        takeHero(player, tables, id);
    }
    for (const HeroSoul& soul : given.consumed_souls()) {
        auto& stacks = *player.mutable_storage()->mutable_storage_hero_soul()->mutable_hero_souls();
        if (!takeFromStack(stacks, &HeroSoul::hero_class_id, soul.hero_class_id(), soul.quantity()))
            return context.refuse(output, kNotPossible, "魂魄不足 || Not enough souls");
        points += worth(tables, soul.hero_class_id(), true) * soul.quantity();
    }
    if (given.consumed_hero_ids().empty() && given.consumed_souls().empty())
        return context.refuse(output, kNotPossible, "没有祭品 || No offering chosen");

    const SoulStar before = *star;
    raise(*star, tables, points);
    for (Hero& hero : *player.mutable_storage()->mutable_storage_hero()->mutable_heroes()) {
        addModifier(hero, modifierOf(tables, before), -1);
        addModifier(hero, modifierOf(tables, *star), 1);
    }
    output.mutable_result()->set_islevelup(star->level() != before.level());
}

}  // namespace

void addStars(Hero& hero, const Player& player, const Tables& tables) {
    for (const SoulStar& star : player.soul_stars()) addModifier(hero, modifierOf(tables, star), 1);
}

void addSoulStars(World& world) {
    world.handleForPlayer<SoulStarUpgradeInput, SoulStarUpgradeOutput>("UserData/SoulStarUpgrade", upgradeStar);
}

}  // namespace sandbox
