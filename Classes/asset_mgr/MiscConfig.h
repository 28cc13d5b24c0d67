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

/// Configuration table with two lists of key-value settings. The global list is part of the table; the server list is
/// received when the player enters the game. Each function reads only one of the lists. Keys are case-insensitive.
class MiscConfig : public Table<MiscConfig>, public SimpleProtobufHolder<pb::entity::game::config::ConfigMisc> {
public:
    using Items = google::protobuf::RepeatedPtrField<pb::entity::game::config::GlobalConfigItem>;
    static constexpr auto kPath = "%s/configuration/game_config.bin";

    MiscConfig();
    ~MiscConfig() override;
    void setServerConfig(const Items& items);

    // Settings by key. If the key doesn't exist, these functions return an empty string, 0 or false. Only the server's
    // "true" is case-insensitive.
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

    // These values depend on the player's level, or on the number of recoveries or exchanges that the player has
    // already used today.
    std::uint32_t diamondForEnergyRecovery() const;
    std::uint32_t diamondForMoraleRecovery() const;
    /// Returns the price of the next coin purchase in diamonds, and the number of coins that the player receives.
    std::pair<std::uint32_t, std::uint32_t> goldExchangeRate() const;
    std::uint32_t availableMaxHeroLevel() const;

private:
    std::unique_ptr<Items> serverConfig_;
    mutable std::unordered_map<std::string, std::uint32_t> cachedNumbers_;  // cache of settings converted to numbers
};

}  // namespace qorv::asset_mgr
