// Players whom nobody plays: they can be met and fought like all others.
#pragma once
#include <optional>
#include <vector>

#include "sandbox/World.h"

namespace sandbox {

/// A hero who has left: his number still stands in the team.
inline constexpr unsigned kGone = 0;

struct Stranger {
    unsigned playerId;
    std::string name;  // in both languages
    unsigned level, vipLevel;
    std::vector<unsigned> heroClassIds;  // in the order of their places; empty ones follow them
    unsigned heroLevel;
};

inline constexpr unsigned kHectorId = 11, kCassandraId = 12, kSparringPartnerId = 13;
const std::vector<Stranger>& strangers();
/// Those who fill the rankings, the strongest first. Their numbers follow each other from the first one on.
inline constexpr unsigned kFirstRivalId = 101, kRivals = 200;
const std::vector<Stranger>& rivals();
/// Null when somebody plays that one, or nobody is called so.
const Stranger* findStranger(unsigned playerId);
Player playerFor(const Stranger& stranger, const World& world);

/// Whoever has that number on the server, played or not.
std::optional<Player> findAnyPlayer(World& world, unsigned serverId, unsigned playerId);

}  // namespace sandbox
