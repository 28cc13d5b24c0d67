#include "sandbox/Bots.h"

#include "sandbox/Growth.h"

namespace sandbox {

std::vector<unsigned> selectHeroClasses(unsigned seed, unsigned count) {
    constexpr unsigned kFirstHeroClassId = 1001, kHeroClassCount = 12;
    std::vector<unsigned> heroClassIds;
    for (unsigned i = 0; i < count; ++i) heroClassIds.push_back(kFirstHeroClassId + (seed + i) % kHeroClassCount);
    return heroClassIds;
}

const std::vector<Bot>& specialBots() {
    // Hector and Cassandra are enemies of every player. Beginners can already defeat Cassandra, but not Hector.
    static const std::vector<Bot> bots = {
        {kHectorId, "赫克托耳 || Hector", 12, 4, {1008, 1003, 1005}, 10},
        {kCassandraId, "卡珊德拉 || Cassandra", 2, 1, {1006, kDeletedHero}, 1},
        {kSparringPartnerId, "喀戎 || Chiron", 5, 0, {1007, 1006}, 1},
    };
    return bots;
}

namespace {

/// Returns one of the bots in the rankings. Index 0 is the strongest.
Bot createRankedBot(unsigned index) {
    constexpr unsigned kMaxHeroes = 8;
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
    const auto& [chineseName, englishName] = kNames[index % std::size(kNames)];
    const auto& [chineseOrigin, englishOrigin] = kOrigins[index / std::size(kNames)];
    // The bots' levels decrease from 100 to 1. Low levels are more common than high ones.
    const unsigned reversedIndex = kRankedBotCount - index;
    const unsigned level = 1 + reversedIndex * reversedIndex * 99 / (kRankedBotCount * kRankedBotCount);
    const unsigned heroCount = std::min(1 + level / 5, kMaxHeroes);
    const std::string bilingualName =  // `World::localize()` selects one of the languages
        std::string(chineseName) + chineseOrigin + " || " + englishName + englishOrigin;
    return {.playerId = kFirstRankedBotId + index,
            .name = bilingualName,
            .level = level,
            .vipLevel = level / 8,
            .heroClassIds = selectHeroClasses(index * 5, heroCount),
            .heroLevel = level};
}

}  // namespace

const std::vector<Bot>& rankedBots() {
    static const std::vector<Bot> bots = [] {
        std::vector<Bot> newBots;
        for (unsigned index = 0; index < kRankedBotCount; ++index) newBots.push_back(createRankedBot(index));
        return newBots;
    }();
    return bots;
}

const Bot* findBot(unsigned playerId) {
    const unsigned rankedIndex = playerId - kFirstRankedBotId;  // wraps around to a large number for smaller IDs
    if (rankedIndex < kRankedBotCount) return &rankedBots()[rankedIndex];
    for (const Bot& bot : specialBots())
        if (bot.playerId == playerId) return &bot;
    return nullptr;
}

Player::Status createBotStatus(const Bot& bot, const World& world) {
    Player::Status status;
    status.set_player_id(bot.playerId);
    status.set_name(world.localize(bot.name));
    status.set_level(bot.level);
    status.set_vip_level(bot.vipLevel);
    status.set_avatar_class_id(bot.heroClassIds.front());
    return status;
}

Player createBotPlayer(const Bot& bot, const World& world) {
    Player player;
    *player.mutable_status() = createBotStatus(bot, world);
    auto& formation = *player.mutable_formation()->mutable_queue();
    for (const unsigned classId : bot.heroClassIds) {
        if (classId == kDeletedHero) {
            // A real formation can contain the ID of a deleted hero, and the client must handle this. Simulate it with
            // an ID that no hero has.
            constexpr unsigned kUnusedHeroId = 99;
            formation.Add(kUnusedHeroId);
            continue;
        }
        auto& hero = giveHero(player, world.tables, classId);
        levelUpHero(hero, world.tables, bot.heroLevel);
        formation.Add(hero.hero_id());
    }
    unlockFormationSlots(player, world.tables);
    updateAffections(player, world.tables);
    return player;
}

std::optional<Player> findPlayerOrBot(World& world, unsigned serverId, unsigned playerId) {
    if (const Bot* const bot = findBot(playerId)) return createBotPlayer(*bot, world);
    const PlayerState* const playerState = world.findPlayerById(serverId, playerId);
    return playerState ? std::optional(playerState->player()) : std::nullopt;
}

}  // namespace sandbox
