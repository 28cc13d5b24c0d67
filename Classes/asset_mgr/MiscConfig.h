// The game's configuration: limits, prices and unlock levels that the client can look up without a server request.
#pragma once
#include <unordered_map>

#include "asset_mgr/Table.h"

namespace google::protobuf {
template <class Element>
class RepeatedPtrField;
}
namespace qorv::pb::entity::common {
enum StatusType : int;
}
namespace qorv::pb::entity::game::config {
class ConfigMisc;
class GlobalConfigItem;
}  // namespace qorv::pb::entity::game::config

namespace qorv::asset_mgr {

/// Configuration table with key-value settings from two sources: the global settings are loaded from the table's file,
/// and the server settings are received when the player enters the game. Each function reads only one of the two. Keys
/// are case-insensitive.
class MiscConfig : public Table<MiscConfig>, public SimpleProtobufHolder<pb::entity::game::config::ConfigMisc> {
public:
    using Items = google::protobuf::RepeatedPtrField<pb::entity::game::config::GlobalConfigItem>;
    static constexpr auto kPath = "%s/configuration/game_config.bin";

    MiscConfig();
    ~MiscConfig() override;
    void setServerConfig(const Items& items);

    // Look up a setting by its key. Return an empty string, 0 or false if the key doesn't exist. A boolean setting is
    // true if its text is "true"; only the server settings also accept upper-case letters.
    std::string globalConfigValueForKey(const std::string& key) const;
    std::string serverConfigValueForKey(const std::string& key) const;
    std::uint32_t globalConfigUint32ValueForKey(const std::string& key) const;
    bool globalConfigBooleanValueForKey(const std::string& key) const;
    bool serverConfigBooleanValueForKey(const std::string& key) const;

    std::uint32_t maxPlayerLevel() const { return globalConfigUint32ValueForKey("Player.MaxLevel"); }
    std::uint32_t maxHeroLevel() const { return globalConfigUint32ValueForKey("Hero.MaxLevel"); }
    std::uint32_t maxHeroSurmountLevel() const { return globalConfigUint32ValueForKey("Hero.Surmount_MaxLevel"); }
    std::uint32_t maxEquipmentLevel() const { return globalConfigUint32ValueForKey("Equipment.MaxLevel"); }
    std::uint32_t valueForEnergyRecovery() const {
        return globalConfigUint32ValueForKey("Prop.AlterWine_RestorePoint");
    }
    std::uint32_t valueForMoraleRecovery() const { return globalConfigUint32ValueForKey("Prop.Drum_RestorePoint"); }
    bool isLimitSkillUpgradeMaterialType() const {
        return serverConfigBooleanValueForKey("Skill.Upgrade_Material_Type_Limit");
    }

    std::string randomHint() const;
    std::uint32_t randomAdAvatarId() const;
    /// Returns the price of the next bonus card after a battle. `times` is the number of cards already drawn.
    std::uint32_t diamondForDrawTimes(std::uint32_t times) const;
    std::uint32_t friendshipForSoulQuality(int quality) const;
    std::uint32_t enabledLevelForFormationIndex(std::uint32_t index) const;
    std::uint32_t enabledLevelForSoulStar(pb::entity::common::StatusType type) const;
    std::uint32_t ratioForRecoveryTimes(std::uint32_t times) const;
    std::uint32_t diamondForResetChallengeTimes(std::uint32_t times, std::uint32_t basePrice) const;
    std::uint32_t incrementForExperienceBookClassId(std::uint32_t classId) const;
    std::vector<std::string> productIdentifiers() const;

    // These prices depend on how many times the player has already restored energy, restored morale or bought coins
    // today.
    std::uint32_t diamondForEnergyRecovery() const;
    std::uint32_t diamondForMoraleRecovery() const;
    /// Returns the price of the next coin purchase in diamonds, and the number of coins that the player receives.
    std::pair<std::uint32_t, std::uint32_t> goldExchangeRate() const;
    /// Returns the highest level that the player's heroes can currently reach. It rises with the player's level.
    std::uint32_t availableMaxHeroLevel() const;

private:
    std::unique_ptr<Items> serverConfig_;
    mutable std::unordered_map<std::string, std::uint32_t> cachedNumbers_;  // global settings, parsed as numbers
};

}  // namespace qorv::asset_mgr
