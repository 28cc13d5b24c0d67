#include "sandbox/Strangers.h"

#include "sandbox/Growth.h"

namespace sandbox {

const std::vector<Stranger>& strangers() {
    // The first is too much for a beginner, the second is not.
    static const std::vector<Stranger> all = {
        {kHectorId, "赫克托耳 || Hector", 12, 4, {1008, 1003, 1005}, 10},
        {kCassandraId, "卡珊德拉 || Cassandra", 2, 1, {1006}, 1},
        {kSparringPartnerId, "喀戎 || Chiron", 5, 0, {1007, 1006}, 1},
    };
    return all;
}

const Stranger* findStranger(unsigned playerId) {
    for (const Stranger& stranger : strangers())
        if (stranger.playerId == playerId) return &stranger;
    return nullptr;
}

Player playerFor(const Stranger& stranger, const World& world) {
    Player player;
    auto& status = *player.mutable_status();
    status.set_player_id(stranger.playerId);
    status.set_name(world.text(stranger.name));
    status.set_level(stranger.level);
    status.set_vip_level(stranger.vipLevel);
    status.set_avatar_class_id(stranger.heroClassIds.front());
    for (const unsigned classId : stranger.heroClassIds) {
        auto& hero = giveHero(player, world.tables, classId);
        raiseHero(hero, world.tables, stranger.heroLevel);
        player.mutable_formation()->add_queue(hero.hero_id());
    }
    return player;
}

std::optional<Player> findAnyPlayer(World& world, unsigned serverId, unsigned playerId) {
    if (const Stranger* const stranger = findStranger(playerId)) return playerFor(*stranger, world);
    const PlayerState* const played = world.findPlayerById(serverId, playerId);
    return played ? std::optional(played->player()) : std::nullopt;
}

}  // namespace sandbox
