/*
 * Looks up upgrade costs and effects for equipment, heroes and soul stars. `load` copies the
 * enhancing and refining rows into shared objects, so a caller can keep a row independently of the
 * table. The other tables stay in the protobuf message and are searched there, so their results
 * are pointers into that message. Row lookups report a missing row as null, while the two point
 * lookups return plain numbers.
 */
#include "asset_mgr/CostTables.h"

#include "Entity/Game/UserData/EquipmentRefine.pb.h"
#include "Entity/Game/UserData/EquipmentUpgradeConsumption.pb.h"
#include "Entity/Game/UserData/HeroSurmount.pb.h"
#include "Entity/Game/UserData/HeroUpgrade.pb.h"
#include "Entity/Game/UserData/SoulStar.pb.h"
#include "Entity/Game/UserData/SoulStarConsumption.pb.h"
#include "asset_mgr/Ranges.h"
#include "asset_mgr/SimpleProtobufHolder.inl"
#include "utility/Logger.h"

namespace qorv::asset_mgr {

using namespace pb::entity::game::user_data;

// Covers the tables that stay in protobuf form. Enhancing and refining have their own `load` and
// don't need the holder.
template class SimpleProtobufHolder<HeroSurmount_All>;
template class SimpleProtobufHolder<HeroUpgrade_All>;
template class SimpleProtobufHolder<SoulStar_All>;
template class SimpleProtobufHolder<SoulStarConsumption_All>;

EnhanceConsumptionInfoManager::EnhanceConsumptionInfoManager() { TRACE_CONSTRUCTION(); }
EnhanceConsumptionInfoManager::~EnhanceConsumptionInfoManager() { TRACE_DESTRUCTION(); }

bool EnhanceConsumptionInfoManager::load(const std::string& path) {
    EquipmentUpgradeConsumption_All allConsumptions;
    loadTable(path, allConsumptions);
    for (const auto& qualityRow : allConsumptions.consumptions()) {
        // A row's position becomes its level, because the rows are stored without any level
        // number. The table must therefore list them from level 0 upwards without gaps.
        std::vector<std::shared_ptr<const Consumption>> levelRows;
        for (const auto& levelRow : qualityRow.consumptions())
            levelRows.push_back(std::make_shared<Consumption>(levelRow));
        // If a quality occurs twice in the table, the rows of its first occurrence are kept.
        consumptions_.try_emplace(qualityRow.quality(), std::move(levelRows));
    }
    return true;
}

std::shared_ptr<const EnhanceConsumptionInfoManager::Consumption>
EnhanceConsumptionInfoManager::consumptionPtrForQuality(int quality, std::uint32_t level) const {
    const auto qualityRow = consumptions_.find(quality);
    if (qualityRow == consumptions_.end()) {
        LOG_WARNING("Can't find consumption for quality %d and level %u", quality, level);
        return nullptr;
    }
    // With 3 rows, levels 0 to 2 have a cost and level 3 gives null. The message differs from the
    // one above to show that the quality exists but the level is too high.
    if (level >= qualityRow->second.size()) {
        LOG_WARNING("Can't find consumption for quality %d and level %u (OOB)", quality, level);
        return nullptr;
    }
    return qualityRow->second[level];
}

RefineInfoManager::RefineInfoManager() { TRACE_CONSTRUCTION(); }
RefineInfoManager::~RefineInfoManager() { TRACE_DESTRUCTION(); }

bool RefineInfoManager::load(const std::string& path) {
    EquipmentRefine_All allRefines;
    loadTable(path, allRefines);
    for (const auto& refine : allRefines.equipment_refine()) refines_.push_back(std::make_shared<Information>(refine));
    return true;
}

/// Returns the row for a refinement level (`star` in the table). `specific` is the equipment type, such as a sword.
std::shared_ptr<const RefineInfoManager::Information> RefineInfoManager::informationForQuality(
    int quality, int specific, std::uint32_t star) const {
    // Searches in table order and returns the first row in which all three values match. A
    // combination without a row gives null and no warning.
    for (const auto& refine : refines_)
        if (refine->quality() == quality && refine->specific() == specific && std::uint32_t(refine->star()) == star)
            return refine;
    return nullptr;
}

const HeroSurmount_Information* SurmountInfoManager::informationForQuality(int quality) const {
    const auto* surmount = findRecord(message().hero_surmount(), &HeroSurmount_Information::quality, quality);
    if (!surmount) LOG_WARNING("Can't find surmount informaiton for quality:%d", quality);
    return surmount;
}

const HeroUpgrade_Information* HeroUpgradeInfoManager::informationForQualityDetail(int qualityDetail) const {
    const auto& rows = message().hero_upgrade();
    if (const auto* row = findRecord(rows, &HeroUpgrade_Information::quality_detail, qualityDetail)) return row;
    LOG_WARNING("Can't find hero upgrade informaiton for quality detail:%d", qualityDetail);
    // Lists the rows that do exist, so that the log shows whether the table is empty or just lacks
    // this one.
    LOG_INFO("=============================");
    for (const auto& row : rows) LOG_INFO("Exist quality:%d", row.quality_detail());
    LOG_INFO("==========FINISH DEBUG=======");
    return nullptr;
}

const SoulStar_Information* SoulStarInfoManager::informationForStatusType(pb::entity::common::StatusType type) const {
    // Returns null without logging if the table has no row for this type.
    return findRecord(message().soul_stars(), &SoulStar_Information::type, type);
}

std::uint32_t SoulStarConsumptionInfoManager::pointForHero(int quality) const {
    const auto& points = message().consumptions();
    // `valueForQuality` receives bare numbers, so their order, from D to S, is all that links each
    // number to a grade. Keep it the same here and in `pointForHeroSoul`.
    return valueForQuality(quality, {points.d_hero_worth(), points.c_hero_worth(), points.b_hero_worth(),
                                     points.a_hero_worth(), points.s_hero_worth()});
}

std::uint32_t SoulStarConsumptionInfoManager::pointForHeroSoul(int quality) const {
    const auto& points = message().consumptions();
    // Souls have their own fields in the same message, so a soul can be worth a different number
    // of points than a hero of the same quality.
    return valueForQuality(quality, {points.d_hero_soul_worth(), points.c_hero_soul_worth(), points.b_hero_soul_worth(),
                                     points.a_hero_soul_worth(), points.s_hero_soul_worth()});
}

}  // namespace qorv::asset_mgr
