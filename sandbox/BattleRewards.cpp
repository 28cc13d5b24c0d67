// Gives players their battle rewards and reports the same amounts to the client.
#include "sandbox/Battles.h"
#include "sandbox/Growth.h"
#include "sandbox/World.h"

namespace sandbox {

using qorv::pb::entity::game::battle_data::Result;
using qorv::pb::entity::game::event_data::EventList;

void giveBattleRewards(const CallContext& context, const BattleRewards& rewards, Result& result, EventList& events) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    for (const unsigned heroId : player.formation().queue()) {
        auto* const hero = findHero(player, heroId);
        if (!hero) break;  // heroes after an empty slot don't fight
        if (rewards.heroExperience != 0)
            *result.add_hero_experiences() = giveHeroExperience(player, *hero, tables, rewards.heroExperience);
    }
    giveExperience(player, tables, rewards.experience, events);
    if (rewards.coins != 0) giveItems(player, kCoin, rewards.coins);
    if (rewards.diamonds != 0) giveItems(player, kDiamond, rewards.diamonds);
    for (const auto& item : rewards.items) *result.add_items() = giveReward(player, tables, item);

    result.set_coin(rewards.coins);
    result.set_diamond(rewards.diamonds);
    result.set_experiences(rewards.experience);
}

}  // namespace sandbox
