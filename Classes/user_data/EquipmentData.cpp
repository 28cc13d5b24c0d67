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
constexpr std::uint32_t kPlayerLevelsForRefining[] = {0, 30, 60, 150};

std::shared_ptr<const schema::Equipment_Information> findInformation(std::uint32_t classId) {
    return EquipmentInfoManager::instance()->informationForClassId(classId);
}

std::uint32_t suitSkillClassIdOf(const schema::Equipment_Information& information) {
    if (information.suit_class_id() == 0) return 0;
    const auto suit = EquipmentInfoManager::instance()->suitForClassId(information.suit_class_id());
    return suit ? suit->skill_class_no() : 0;
}

/// Reads a duration in seconds from the game's configuration. If the value isn't a number, logs an error and returns
/// `std::nullopt`.
std::optional<std::uint32_t> findConfiguredSeconds(const char* key) {
    const std::string text = MiscConfig::instance()->globalConfigValueForKey(key);
    if (const auto seconds = engine::parseNumber<std::uint32_t>(text)) return seconds;
    LOG_INFO("exception:%s", ("no number: \"" + text + "\"").c_str());
    return std::nullopt;
}

/// Returns whether the quality is one of the two best. Equipment of lower quality can't be refined.
bool hasRefinableQuality(const schema::Equipment_Information& information) {
    return information.quality() > pb::entity::common::B;
}

}  // namespace

EquipmentData::EquipmentData(const schema::Equipment& equipment)
    : Record(equipment, findInformation(equipment.equipment_class_id()), "equipment", equipment.equipment_class_id(),
             __PRETTY_FUNCTION__) {}

EquipmentData::Modifier EquipmentData::baseModifier() const {
    const auto type = EquipmentInfoManager::baseModifierForInformation(information());
    return {type, utility::getStatusValue(modifier(), type)};
}

std::vector<EquipmentData::Modifier> EquipmentData::suitModifiers() const {
    using namespace pb::entity::common;
    const auto& specification = information().modifier_specification();
    const std::pair<StatusType, int> attributes[] = {
        {HEALTH, specification.health()}, {MANA, specification.mana()},
        {ATTACK, specification.attack()}, {DEFENSE, specification.defense()},
        {SPEED, specification.speed()},   {INTELLIGENCE, specification.intelligence()},
    };
    std::vector<Modifier> modifiers;
    for (const auto& [type, property] : attributes) {
        const bool isSuitModifier = property == schema::Equipment_PropertySpecification_SetValid;
        if (isSuitModifier) modifiers.emplace_back(type, utility::getStatusValue(modifier(), type));
    }
    return modifiers;
}

EquipmentData::SuitParts EquipmentData::suitParts() const {
    return EquipmentInfoManager::suitPartsForInformation(information());
}

std::uint32_t EquipmentData::suitSkillClassId() const { return suitSkillClassIdOf(information()); }

bool EquipmentData::maxLevelReached() const { return message().level() >= MiscConfig::instance()->maxEquipmentLevel(); }

std::uint32_t EquipmentData::coinRequiredForEnhance() const {
    if (maxLevelReached()) return 0;
    const auto consumption = asset_mgr::EnhanceConsumptionInfoManager::instance()->consumptionPtrForQuality(
        information().quality(), message().level());
    return consumption ? std::uint32_t(consumption->gold_consumption()) : 0;
}

bool EquipmentData::haveEnoughCoinForEnhance() const {
    return PlayerData::instance().itemQuantityForClassId(kCoin) >= coinRequiredForEnhance();
}

std::uint32_t EquipmentData::durationForEnhance() const {
    const auto baseSeconds = findConfiguredSeconds("Equipment.Forge_BaseCDSeconds");
    if (!baseSeconds || message().level() <= 1) return baseSeconds.value_or(0);
    const auto secondsPerLevel = findConfiguredSeconds("Equipment.NextLevelTimeIncreaseToCoolDown");
    return *baseSeconds + (message().level() - 1) * secondsPerLevel.value_or(0);
}

bool EquipmentData::canBeRefined() const { return hasRefinableQuality(information()) && !maxRefineLevelReached(); }

std::uint32_t EquipmentData::levelRequiredForRefine() const {
    const std::size_t lastIndex = std::size(kPlayerLevelsForRefining) - 1;
    return kPlayerLevelsForRefining[std::min<std::size_t>(message().refine_level(), lastIndex)];
}

std::uint32_t EquipmentData::tearsRequiredForRefine() const {
    if (!hasRefinableQuality(information())) return 0;
    const std::uint32_t nextRefineLevel = message().refine_level() + 1;
    const auto row = asset_mgr::RefineInfoManager::instance()->informationForQuality(
        information().quality(), information().specific(), nextRefineLevel);
    return row ? row->refine_count() : 0;
}

bool EquipmentData::haveEnoughTearsForRefine() const {
    return PlayerData::instance().itemQuantityForClassId(kRefineTear) >= tearsRequiredForRefine();
}

Status EquipmentData::modifierFromRefiningForLevel(int refineLevel) const {
    const bool isValidLevel = refineLevel >= 1 && refineLevel <= 3;
    if (!hasRefinableQuality(information()) || !isValidLevel) return {};
    const auto row = asset_mgr::RefineInfoManager::instance()->informationForQuality(
        information().quality(), information().specific(), std::uint32_t(refineLevel));
    return row ? row->refine_modifier() : Status();
}

Status EquipmentData::modifierFromRefining() const {
    return modifierFromRefiningForLevel(int(message().refine_level()));
}

int EquipmentData::modifierValueFromRefiningForLevel(int refineLevel) const {
    if (refineLevel == 0) return 0;
    const Status refineModifier = modifierFromRefiningForLevel(refineLevel);
    const int baseValue = utility::getStatusValue(refineModifier, utility::getValidStatusType(refineModifier));
    // The factor increases about every ten equipment levels. Its irregular steps (2 at level 11, but 3 at level 20) are
    // intentional: the formula must match the server's.
    const int equipmentLevel = int(message().level());
    const int levelFactor = equipmentLevel <= 10 ? 1 : equipmentLevel / 10 + 1;
    return baseValue * levelFactor;
}

int EquipmentData::modifierValueFromRefining() const {
    return modifierValueFromRefiningForLevel(int(message().refine_level()));
}

/// Returns the price to show before a sale. Must use the same formula as the server, which pays the player.
std::uint32_t EquipmentData::priceForSell() const {
    const schema::Equipment_Information& row = information();
    constexpr float kBasePrice = 4000;
    const float levelFactor = 1.0f + 0.02f * float(message().level());
    const float qualityFactor = 1.0f + 4.0f * float(int(row.quality()) - 1);
    const float refineFactor = 1.0f + 0.05f * float(message().refine_level());
    const float categoryFactor = 1.0f + 0.05f * float(3 - int(row.category()));  // weapons +10%, armour +5%
    const float suitFactor = row.suit_class_id() != 0 ? 1.1f : 1.0f;
    const float price = kBasePrice * levelFactor * qualityFactor * refineFactor * categoryFactor * suitFactor;
    return price > 0 ? std::uint32_t(price) : 0;
}

std::shared_ptr<HeroData> EquipmentData::heroEquipped() const {
    return PlayerData::instance().formation().heroForEquipmentId(key());
}

engine::SpriteFrame* EquipmentData::avatar(unsigned category) const {
    return protobuf_helper::equipmentAvatarForAvatarId(information().avatar_class_id(), category);
}

EquipmentFragmentData::EquipmentFragmentData(const schema::EquipFragment& fragment)
    : Record(fragment, findInformation(fragment.equipment_class_id()), "equipment fragment",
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

std::uint32_t EquipmentFragmentData::suitSkillClassId() const { return suitSkillClassIdOf(information()); }

engine::SpriteFrame* EquipmentFragmentData::avatar(unsigned category) const {
    return protobuf_helper::equipmentAvatarForAvatarId(information().avatar_class_id(), category);
}

}  // namespace qorv::user_data
