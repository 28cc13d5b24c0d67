/*
 * Answers configuration queries from two stores: the message loaded from the table's file, and a
 * separate list of server settings that `setServerConfig` replaces as a whole. Lookups by key
 * share one linear search that ignores case, and numeric ones put a cache in front of it. Other
 * functions read typed lists in the message, picking an entry by index, by range or by a matching
 * field, with a default such as 0 or 1 when there is none.
 */
#include "asset_mgr/MiscConfig.h"

#include <strings.h>

#include "Entity/Game/Config/MiscConfig.pb.h"
#include "asset_mgr/Ranges.h"
#include "asset_mgr/SimpleProtobufHolder.inl"
#include "engine/Clock.h"
#include "engine/Numbers.h"
#include "utility/Logger.h"

namespace qorv::asset_mgr {

using namespace pb::entity::game::config;

template class SimpleProtobufHolder<ConfigMisc>;

namespace {

// If a key occurs more than once, the first entry wins. Callers can't tell a missing key from one
// with an empty value.
std::string valueForKey(const MiscConfig::Items& items, const std::string& key) {
    for (const auto& item : items)
        if (strcasecmp(item.key().c_str(), key.c_str()) == 0) return item.value();
    return {};
}

// `count` must not be 0, as the remainder would be undefined. Both callers check for an empty list
// first.
int randomIndex(int count) { return int(engine::randomNumber() % count); }

}  // namespace

// Starts with an empty list so that server lookups find a valid object before `setServerConfig` is
// called.
MiscConfig::MiscConfig() : serverConfig_(std::make_unique<Items>()) {}
// Defined here because the header only forward-declares the list type, and `unique_ptr` needs the
// complete type to delete it.
MiscConfig::~MiscConfig() = default;

void MiscConfig::setServerConfig(const Items& items) { *serverConfig_ = items; }

std::string MiscConfig::globalConfigValueForKey(const std::string& key) const {
    return valueForKey(message().configs(), key);
}

std::string MiscConfig::serverConfigValueForKey(const std::string& key) const {
    return valueForKey(*serverConfig_, key);
}

std::uint32_t MiscConfig::globalConfigUint32ValueForKey(const std::string& key) const {
    if (const auto cachedNumber = cachedNumbers_.find(key); cachedNumber != cachedNumbers_.end())
        return cachedNumber->second;
    const std::string text = globalConfigValueForKey(key);
    if (text.empty()) return 0;
    const auto number = engine::parseNumber<std::uint32_t>(text);
    // Text that isn't a number is not cached, so each lookup of such a key parses and logs again.
    if (!number) {
        LOG_INFO("Cant cast value from string %s", text.c_str());
        return 0;
    }
    cachedNumbers_.emplace(key, *number);
    return *number;
}

bool MiscConfig::globalConfigBooleanValueForKey(const std::string& key) const {
    return globalConfigValueForKey(key) == "true";
}

bool MiscConfig::serverConfigBooleanValueForKey(const std::string& key) const {
    return strcasecmp(serverConfigValueForKey(key).c_str(), "true") == 0;
}

std::string MiscConfig::randomHint() const {
    const auto& hints = message().hints();
    return hints.empty() ? "No hint!" : hints[randomIndex(hints.size())].text();
}

std::uint32_t MiscConfig::randomAdAvatarId() const {
    const auto& pictures = message().ad_avatar_list();
    return pictures.empty() ? 0 : pictures[randomIndex(pictures.size())];
}

std::uint32_t MiscConfig::diamondForDrawTimes(std::uint32_t times) const {
    const auto& costs = message().level_draw_costs();
    // With three costs, `times` 2 gives the third cost and `times` 3 gives 0.
    return times < std::uint32_t(costs.size()) ? costs[int(times)] : 0;
}

std::uint32_t MiscConfig::friendshipForSoulQuality(int quality) const {
    const auto& friendship = message().golden_apple_config();
    // The order from D to S matters because `valueForQuality` goes by position: quality 1 takes
    // the D value and quality 5 the S value.
    return valueForQuality(quality,
                           {friendship.d_level_ghost_offer_intimacy(), friendship.c_level_ghost_offer_intimacy(),
                            friendship.b_level_ghost_offer_intimacy(), friendship.a_level_ghost_offer_intimacy(),
                            friendship.s_level_ghost_offer_intimacy()});
}

std::uint32_t MiscConfig::enabledLevelForFormationIndex(std::uint32_t index) const {
    // The index counts from 0 but the table goes by length, so index 2 needs the row with length
    // 3.
    const std::uint32_t formationLength = index + 1;
    for (const auto& row : message().player_formation_config())
        if (row.formation_length() == formationLength) return row.enabled_level();
    return 0;
}

std::uint32_t MiscConfig::enabledLevelForSoulStar(pb::entity::common::StatusType type) const {
    for (const auto& row : message().soul_star_coming_out_config())
        if (row.type() == type) return row.enabled_level();
    return 0;
}

/// Returns the price multiplier for restoring energy. `times` is the number of times that the player has already
/// restored energy today.
std::uint32_t MiscConfig::ratioForRecoveryTimes(std::uint32_t times) const {
    // A count outside every range gets the fee of the last range. The multiplier 1 applies only if
    // the list is empty.
    const auto* range = findRange(message().energy_reset_fee_config(), times);
    return range ? range->fee() : 1;
}

/// Returns the price of resetting the attempts at a stage. `times` is the number of times that the player has already
/// reset them.
std::uint32_t MiscConfig::diamondForResetChallengeTimes(std::uint32_t times, std::uint32_t basePrice) const {
    // For example, a rate of 2.5 and a base price of 20 give 40, not 50, and a rate below 1 gives
    // 0.
    const auto* range = findRange(message().level_reset_fee_config(), times);
    if (!range) return basePrice;
    // Truncate the rate to an integer before multiplying, as the server does.
    return range->fee_rate() > 0 ? std::uint32_t(range->fee_rate()) * basePrice : 0;
}

std::uint32_t MiscConfig::incrementForExperienceBookClassId(std::uint32_t classId) const {
    for (const auto& experienceBook : message().hero_exp_item_config())
        if (experienceBook.class_id() == classId) return experienceBook.experience();
    return 0;
}

std::vector<std::string> MiscConfig::productIdentifiers() const {
    return {message().iap_product_id_list().begin(), message().iap_product_id_list().end()};
}

}  // namespace qorv::asset_mgr
