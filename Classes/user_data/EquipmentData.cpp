#include "user_data/EquipmentData.h"

#include <optional>

#include "Entity/Game/UserData/EquipmentRefine.pb.h"
#include "Entity/Game/UserData/EquipmentUpgradeConsumption.pb.h"
#include "asset_mgr/Avatars.h"
#include "asset_mgr/CostTables.h"
#include "asset_mgr/MiscConfig.h"
#include "engine/Numbers.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/protobuf_helper.h"
#include "utility/Logger.h"
#include "utility/StatusValues.h"

namespace qorv::user_data {
namespace {

using asset_mgr::EquipmentInfoManager;
using asset_mgr::MiscConfig;
using pb::entity::common::Status;

// Player level required for the next refinement, indexed by the current refinement level.
constexpr std::uint32_t kRefineLevels[] = {0, 30, 60, 150};

std::shared_ptr<const schema::Equipment_Information> informationFor(std::uint32_t classId) {
    return EquipmentInfoManager::instance()->informationForClassId(classId);
}

std::uint32_t suitSkill(const schema::Equipment_Information& information) {
    if (information.suit_class_id() == 0) return 0;
    const auto suit = EquipmentInfoManager::instance()->suitForClassId(information.suit_class_id());
    return suit ? suit->skill_class_no() : 0;
}

/// Reads a number of seconds from the game's configuration. Returns an empty optional and logs the reason if the value
/// isn't a number.
std::optional<std::uint32_t> configuredSeconds(const char* key) {
    const std::string text = MiscConfig::instance()->globalConfigValueForKey(key);
    if (const auto seconds = engine::numberFrom<std::uint32_t>(text)) return seconds;
    LOG_INFO("exception:%s", ("no number: \"" + text + "\"").c_str());
    return std::nullopt;
}

}  // namespace

EquipmentData::EquipmentData(const schema::Equipment& equipment)
    : Record(equipment, informationFor(equipment.equipment_class_id()), "equipment", equipment.equipment_class_id(),
             __PRETTY_FUNCTION__) {}

EquipmentData::Modifier EquipmentData::baseModifier() const {
    const auto type = EquipmentInfoManager::baseModifierForInformation(information());
    return {type, utility::getStatusValue(modifier(), type)};
}

std::vector<EquipmentData::Modifier> EquipmentData::suitModifiers() const {
    using namespace pb::entity::common;
    const auto& specification = information().modifier_specification();
    const std::pair<StatusType, int> entries[] = {
        {HEALTH, specification.health()}, {MANA, specification.mana()},
        {ATTACK, specification.attack()}, {DEFENSE, specification.defense()},
        {SPEED, specification.speed()},   {INTELLIGENCE, specification.intelligence()},
    };
    std::vector<Modifier> result;
    for (const auto& [type, property] : entries)
        if (property == schema::Equipment_PropertySpecification_SetValid)
            result.emplace_back(type, utility::getStatusValue(modifier(), type));
    return result;
}

EquipmentData::SuitParts EquipmentData::suitParts() const {
    return EquipmentInfoManager::suitPartsForInformation(information());
}

std::uint32_t EquipmentData::suitSkillClassId() const { return suitSkill(information()); }

bool EquipmentData::maxLevelReached() const { return message().level() >= MiscConfig::instance()->maxEquipmentLevel(); }

std::uint32_t EquipmentData::coinRequiredForEnhance() const {
    if (maxLevelReached()) return 0;
    const auto cost = asset_mgr::EnhanceConsumptionInfoManager::instance()->consumptionPtrForQuality(
        information().quality(), message().level());
    return cost ? std::uint32_t(cost->gold_consumption()) : 0;
}

bool EquipmentData::haveEnoughCoinForEnhance() const {
    return PlayerData::instance().itemQuantityForClassId(kCoin) >= coinRequiredForEnhance();
}

std::uint32_t EquipmentData::durationForEnhance() const {
    const auto base = configuredSeconds("Equipment.Forge_BaseCDSeconds");
    if (!base || message().level() <= 1) return base.value_or(0);
    const auto increase = configuredSeconds("Equipment.NextLevelTimeIncreaseToCoolDown");
    return *base + (message().level() - 1) * increase.value_or(0);
}

bool EquipmentData::canBeRefined() const {
    return information().quality() > pb::entity::common::B && !maxRefineLevelReached();
}

std::uint32_t EquipmentData::levelRequiredForRefine() const {
    return kRefineLevels[std::min<std::size_t>(message().refine_level(), std::size(kRefineLevels) - 1)];
}

std::uint32_t EquipmentData::tearsRequiredForRefine() const {
    if (information().quality() <= pb::entity::common::B) return 0;
    const auto refine = asset_mgr::RefineInfoManager::instance()->informationForQuality(
        information().quality(), information().specific(), message().refine_level() + 1);
    return refine ? refine->refine_count() : 0;
}

bool EquipmentData::haveEnoughTearsForRefine() const {
    return PlayerData::instance().itemQuantityForClassId(kRefineTear) >= tearsRequiredForRefine();
}

Status EquipmentData::modifierFromRefiningForLevel(int refineLevel) const {
    if (information().quality() <= pb::entity::common::B || refineLevel < 1 || refineLevel > 3) return {};
    const auto refine = asset_mgr::RefineInfoManager::instance()->informationForQuality(
        information().quality(), information().specific(), std::uint32_t(refineLevel));
    return refine ? refine->refine_modifier() : Status();
}

Status EquipmentData::modifierFromRefining() const {
    return modifierFromRefiningForLevel(int(message().refine_level()));
}

int EquipmentData::modifierValueFromRefiningForLevel(int refineLevel) const {
    if (refineLevel == 0) return 0;
    const Status refined = modifierFromRefiningForLevel(refineLevel);
    const int value = utility::getStatusValue(refined, utility::getValidStatusType(refined));
    const int level = int(message().level());
    return level <= 10 ? value : value * (level / 10 + 1);
}

int EquipmentData::modifierValueFromRefining() const {
    return modifierValueFromRefiningForLevel(int(message().refine_level()));
}

std::uint32_t EquipmentData::priceForSell() const {
    const schema::Equipment_Information& row = information();
    float price = 4000.0f * (1.0f + 0.02f * float(message().level()));
    price *= 1.0f + 4.0f * float(int(row.quality()) - 1);
    price *= 1.0f + 0.05f * float(message().refine_level());
    price *= 1.0f + 0.05f * float(3 - int(row.category()));
    price *= row.suit_class_id() != 0 ? 1.1f : 1.0f;
    return price > 0 ? std::uint32_t(price) : 0;
}

std::shared_ptr<HeroData> EquipmentData::heroEquipped() const {
    return PlayerData::instance().formation().heroForEquipmentId(key());
}

engine::SpriteFrame* EquipmentData::avatar(unsigned category) const {
    return protobuf_helper::equipmentAvatarForAvatarId(information().avatar_class_id(), category);
}

EquipmentFragmentData::EquipmentFragmentData(const schema::EquipFragment& fragment)
    : Record(fragment, informationFor(fragment.equipment_class_id()), "equipment fragment",
             fragment.equipment_class_id(), __PRETTY_FUNCTION__) {}

EquipmentFragmentData::EquipmentFragmentData(std::uint32_t equipmentClassId, std::uint32_t quantity)
    : EquipmentFragmentData([&] {
          schema::EquipFragment fragment;
          fragment.set_equipment_class_id(equipmentClassId);
          fragment.set_quantity(quantity);
          return fragment;
      }()) {}

EquipmentData::SuitParts EquipmentFragmentData::suitParts() const {
    return EquipmentInfoManager::suitPartsForInformation(information());
}

std::uint32_t EquipmentFragmentData::suitSkillClassId() const { return suitSkill(information()); }

engine::SpriteFrame* EquipmentFragmentData::avatar(unsigned category) const {
    return protobuf_helper::equipmentAvatarForAvatarId(information().avatar_class_id(), category);
}

}  // namespace qorv::user_data
