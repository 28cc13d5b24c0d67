#include "sandbox/Strangers.h"

#include "Entity/Game/Config/MiscConfig.pb.h"
#include "sandbox/Growth.h"

namespace sandbox {

using qorv::pb::entity::game::config::ConfigMisc;

const std::vector<Stranger>& strangers() {
    // The first is too much for a beginner, the second is not.
    static const std::vector<Stranger> all = {
        {kHectorId, "赫克托耳 || Hector", 12, 4, {1008, 1003, 1005}, 10},
        {kCassandraId, "卡珊德拉 || Cassandra", 2, 1, {1006, kGone}, 1},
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
    auto& queue = *player.mutable_formation()->mutable_queue();
    for (const unsigned classId : stranger.heroClassIds) {
        if (classId == kGone) {
            queue.Add(99);  // nobody has it
            continue;
        }
        auto& hero = giveHero(player, world.tables, classId);
        raiseHero(hero, world.tables, stranger.heroLevel);
        queue.Add(hero.hero_id());
    }
    for (const auto& open : world.tables.get<ConfigMisc>().player_formation_config())
        while (open.enabled_level() <= stranger.level && queue.size() < int(open.formation_length())) queue.Add(0);
    return player;
}

std::optional<Player> findAnyPlayer(World& world, unsigned serverId, unsigned playerId) {
    if (const Stranger* const stranger = findStranger(playerId)) return playerFor(*stranger, world);
    const PlayerState* const played = world.findPlayerById(serverId, playerId);
    return played ? std::optional(played->player()) : std::nullopt;
}

}  // namespace sandbox
