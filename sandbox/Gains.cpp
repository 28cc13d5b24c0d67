// Gives players their battle rewards and reports the same amounts to the client.
#include "sandbox/Battles.h"
#include "sandbox/Growth.h"
#include "sandbox/World.h"

namespace sandbox {

using qorv::pb::entity::game::battle_data::Result;
using qorv::pb::entity::game::event_data::EventList;

void reward(const CallContext& context, const Gains& gains, Result& result, EventList& events) {
    Player& player = *context.player;
    const Tables& tables = context.world.tables;
    for (const unsigned heroId : player.formation().queue()) {
        auto* const hero = findHero(player, heroId);
        if (!hero) break;  // heroes after an empty slot don't fight
        if (gains.heroExperience != 0)
            *result.add_hero_experiences() = giveHeroExperience(player, *hero, tables, gains.heroExperience);
    }
    giveExperience(player, tables, gains.experience, events);
    if (gains.coins != 0) giveItems(player, kCoin, gains.coins);
    if (gains.diamonds != 0) giveItems(player, kDiamond, gains.diamonds);
    for (const auto& item : gains.items) *result.add_items() = give(player, tables, item);

    result.set_coin(gains.coins);
    result.set_diamond(gains.diamonds);
    result.set_experiences(gains.experience);
}

}  // namespace sandbox
