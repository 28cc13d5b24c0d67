#include "sandbox/Bots.h"

#include "Entity/Game/Config/MiscConfig.pb.h"
#include "sandbox/Growth.h"

namespace sandbox {

using qorv::pb::entity::game::config::ConfigMisc;

const std::vector<Bot>& bots() {
    // Beginners can defeat Cassandra, but not Hector.
    static const std::vector<Bot> all = {
        {kHectorId, "赫克托耳 || Hector", 12, 4, {1008, 1003, 1005}, 10},
        {kCassandraId, "卡珊德拉 || Cassandra", 2, 1, {1006, kGone}, 1},
        {kSparringPartnerId, "喀戎 || Chiron", 5, 0, {1007, 1006}, 1},
    };
    return all;
}

const std::vector<Bot>& rivals() {
    constexpr std::pair<const char*, const char*> kNames[] = {
        {"埃阿斯", "Ajax"},           {"奥德修斯", "Odysseus"},
        {"安德洛玛刻", "Andromache"}, {"狄俄墨得斯", "Diomedes"},
        {"阿塔兰忒", "Atalanta"},     {"伊阿宋", "Jason"},
        {"美狄亚", "Medea"},          {"忒修斯", "Theseus"},
        {"阿里阿德涅", "Ariadne"},    {"帕特洛克罗斯", "Patroclus"},
        {"涅斯托耳", "Nestor"},       {"布里塞伊斯", "Briseis"},
        {"埃涅阿斯", "Aeneas"},       {"彭忒西勒亚", "Penthesilea"},
        {"墨涅拉俄斯", "Menelaus"},   {"瑙西卡", "Nausicaa"},
    };
    constexpr std::pair<const char*, const char*> kOrigins[] = {
        {"", ""},
        {"·斯巴达", " of Sparta"},
        {"·雅典", " of Athens"},
        {"·底比斯", " of Thebes"},
        {"·科林斯", " of Corinth"},
        {"·德尔斐", " of Delphi"},
        {"·阿尔戈斯", " of Argos"},
        {"·克里特", " of Crete"},
        {"·罗得岛", " of Rhodes"},
        {"·以弗所", " of Ephesus"},
        {"·米利都", " of Miletus"},
        {"·伊萨卡", " of Ithaca"},
        {"·皮洛斯", " of Pylos"},
    };
    static const std::vector<Bot> all = [&] {
        std::vector<Bot> made;
        for (unsigned place = 0; place < kRivals; ++place) {
            const auto& name = kNames[place % std::size(kNames)];
            const auto& origin = kOrigins[place / std::size(kNames)];
            // The bots' levels decrease from 100 to 1. Low levels are more common than high ones.
            const unsigned height = kRivals - place, level = 1 + height * height * 99 / (kRivals * kRivals);
            const unsigned members = 1 + std::min(level / 5, 7u);
            std::vector<unsigned> heroes;
            for (unsigned i = 0; i < members; ++i) heroes.push_back(1001 + (place * 5 + i) % 12);
            made.push_back({kFirstRivalId + place,
                            std::string(name.first) + origin.first + " || " + name.second + origin.second, level,
                            level / 8, std::move(heroes), level});
        }
        return made;
    }();
    return all;
}

const Bot* findBot(unsigned playerId) {
    if (playerId - kFirstRivalId < kRivals) return &rivals()[playerId - kFirstRivalId];
    for (const Bot& bot : bots())
        if (bot.playerId == playerId) return &bot;
    return nullptr;
}

Player::Status statusFor(const Bot& bot, const World& world) {
    Player::Status status;
    status.set_player_id(bot.playerId);
    status.set_name(world.text(bot.name));
    status.set_level(bot.level);
    status.set_vip_level(bot.vipLevel);
    status.set_avatar_class_id(bot.heroClassIds.front());
    return status;
}

Player playerFor(const Bot& bot, const World& world) {
    Player player;
    *player.mutable_status() = statusFor(bot, world);
    auto& queue = *player.mutable_formation()->mutable_queue();
    for (const unsigned classId : bot.heroClassIds) {
        if (classId == kGone) {
            queue.Add(99);  // an ID that no hero has
            continue;
        }
        auto& hero = giveHero(player, world.tables, classId);
        raiseHero(hero, world.tables, bot.heroLevel);
        queue.Add(hero.hero_id());
    }
    for (const auto& open : world.tables.get<ConfigMisc>().player_formation_config())
        while (open.enabled_level() <= bot.level && queue.size() < int(open.formation_length())) queue.Add(0);
    renewBonds(player, world.tables);
    return player;
}

std::optional<Player> findAnyPlayer(World& world, unsigned serverId, unsigned playerId) {
    if (const Bot* const bot = findBot(playerId)) return playerFor(*bot, world);
    const PlayerState* const played = world.findPlayerById(serverId, playerId);
    return played ? std::optional(played->player()) : std::nullopt;
}

}  // namespace sandbox
