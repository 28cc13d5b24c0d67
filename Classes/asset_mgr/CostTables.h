// Game-data tables with the costs and effects of upgrades: equipment enhancing and refining, hero levels and ascension
// (surmount), and soul stars.
#pragma once
#include <map>

#include "asset_mgr/Table.h"

namespace qorv::pb::entity::common {
enum StatusType : int;
}
namespace qorv::pb::entity::game::user_data {
class EquipmentRefine_Information;
class EquipmentUpgradeConsumption_Consumption;
class HeroSurmount_All;
class HeroSurmount_Information;
class HeroUpgrade_All;
class HeroUpgrade_Information;
class SoulStarConsumption_All;
class SoulStar_All;
class SoulStar_Information;
}  // namespace qorv::pb::entity::game::user_data

namespace qorv::asset_mgr {

/// Coins needed to upgrade equipment by one level. The cost depends on the equipment's quality and current level.
class EnhanceConsumptionInfoManager : public Table<EnhanceConsumptionInfoManager> {
public:
    using Consumption = pb::entity::game::user_data::EquipmentUpgradeConsumption_Consumption;
    static constexpr auto kPath = "%s/information/equipment/equipment_upgrade_consumption.bin";

    EnhanceConsumptionInfoManager();
    virtual ~EnhanceConsumptionInfoManager();
    /// Returns the cost of upgrading equipment from `level` to the next level, or null if the table has no such row.
    std::shared_ptr<const Consumption> consumptionPtrForQuality(int quality, std::uint32_t level) const;
    bool load(const std::string& path);

private:
    std::map<int, std::vector<std::shared_ptr<const Consumption>>> consumptions_;
};

class RefineInfoManager : public Table<RefineInfoManager> {
public:
    using Information = pb::entity::game::user_data::EquipmentRefine_Information;
    static constexpr auto kPath = "%s/information/equipment/all_equipment_refines.bin";

    RefineInfoManager();
    virtual ~RefineInfoManager();
    std::shared_ptr<const Information> informationForQuality(int quality, int specific, std::uint32_t star) const;
    bool load(const std::string& path);

private:
    std::vector<std::shared_ptr<const Information>> refines_;
};

class SurmountInfoManager : public Table<SurmountInfoManager>,
                            public SimpleProtobufHolder<pb::entity::game::user_data::HeroSurmount_All> {
public:
    static constexpr auto kPath = "%s/information/hero/hero_surmount_potential_growth.bin";
    const pb::entity::game::user_data::HeroSurmount_Information* informationForQuality(int quality) const;
};

class HeroUpgradeInfoManager : public Table<HeroUpgradeInfoManager>,
                               public SimpleProtobufHolder<pb::entity::game::user_data::HeroUpgrade_All> {
public:
    static constexpr auto kPath = "%s/information/hero/all_hero_growth_experience.bin";
    const pb::entity::game::user_data::HeroUpgrade_Information* informationForQualityDetail(int qualityDetail) const;
};

class SoulStarInfoManager : public Table<SoulStarInfoManager>,
                            public SimpleProtobufHolder<pb::entity::game::user_data::SoulStar_All> {
public:
    static constexpr auto kPath = "%s/information/soulstar/soul_star.bin";
    const pb::entity::game::user_data::SoulStar_Information* informationForStatusType(
        pb::entity::common::StatusType type) const;
};

/// Points needed for each level of a soul star (an attribute bonus for all heroes in the formation), and points that
/// the player receives for sacrificing a hero or a hero soul.
class SoulStarConsumptionInfoManager
    : public Table<SoulStarConsumptionInfoManager>,
      public SimpleProtobufHolder<pb::entity::game::user_data::SoulStarConsumption_All> {
public:
    static constexpr auto kPath = "%s/information/soulstar/soul_star_consumption.bin";
    std::uint32_t pointForHero(int quality) const;
    std::uint32_t pointForHeroSoul(int quality) const;
};

}  // namespace qorv::asset_mgr
