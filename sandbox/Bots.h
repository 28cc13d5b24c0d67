// Bots: players without an account. Real players can meet and fight them like any other player.
#pragma once
#include <optional>
#include <vector>

#include "sandbox/World.h"

namespace sandbox {

/// Entry in `Bot::heroClassIds` for a deleted hero, whose ID is still in the bot's formation.
inline constexpr unsigned kDeletedHero = 0;

/// Returns `count` consecutive hero class IDs, which wrap around after the last class. `seed` selects the first one.
std::vector<unsigned> selectHeroClasses(unsigned seed, unsigned count);

struct Bot {
    unsigned playerId;
    std::string name;  // in the format "Chinese || English"
    unsigned level, vipLevel;
    std::vector<unsigned> heroClassIds;  // in formation order; any remaining slots are empty
    unsigned heroLevel;
};

inline constexpr unsigned kHectorId = 11, kCassandraId = 12, kSparringPartnerId = 13;
/// Returns the bots with a special role, such as the sparring partner.
const std::vector<Bot>& specialBots();
inline constexpr unsigned kFirstRankedBotId = 101, kRankedBotCount = 200;
/// Returns the bots that fill the rankings, strongest first. Their player IDs are consecutive.
const std::vector<Bot>& rankedBots();
/// Returns null if no bot has this ID.
const Bot* findBot(unsigned playerId);
/// Returns the name, level and avatar of a bot. Much faster than `createBotPlayer()`, which also creates the heroes.
Player::Status createBotStatus(const Bot& bot, const World& world);
Player createBotPlayer(const Bot& bot, const World& world);

/// Returns the bot or real player with this ID, if there is one.
std::optional<Player> findPlayerOrBot(World& world, unsigned serverId, unsigned playerId);

}  // namespace sandbox
