// Implements the tables whose records are looked up by class ID: heroes, affections, equipment, skills and items.
#include "Entity/Game/UserData/Equipment.pb.h"
#include "Entity/Game/UserData/Hero.pb.h"
#include "Entity/Game/UserData/HeroAffection.pb.h"
#include "Entity/Game/UserData/Item.pb.h"
#include "Entity/Game/UserData/Skill.pb.h"
#include "asset_mgr/EquipmentInfoManager.h"
#include "asset_mgr/HeroTables.h"
#include "asset_mgr/ItemInfoManager.h"
#include "asset_mgr/SimpleProtobufHolder.inl"
#include "asset_mgr/SkillInfoManager.h"
#include "utility/Logger.h"

namespace qorv::asset_mgr {

using namespace pb::entity::game::user_data;
using pb::entity::common::StatusType;

namespace {

/// Returns the record with this class ID. If there is none, logs a warning that names the calling function, and returns
/// null.
template <class Record>
std::shared_ptr<const Record> findOrWarn(const SortedRecords<Record>& records, std::uint32_t classId,
                                         const char* callingFunction) {
    auto record = records.find(classId);
    // The caller's name is passed in because `__PRETTY_FUNCTION__` would name this shared helper
    // if it were used here, and the log wouldn't show which table was searched.
    if (!record)
        utility::writeLog(engine::LogLevel::kWarning, "[WARNING][%s]:can't find information for id:%u", callingFunction,
                          classId);
    return record;
}

}  // namespace

// The `load` functions in this file return true even if the table's file is missing, and leave the table empty. If they
// returned false, each access would try to load the missing file again.

bool HeroInfoManager::load(const std::string& path) {
    Hero_All allRecords;
    loadTable(path, allRecords);
    // The parsed message is a local variable that ends with this function, so the table must take
    // over its records. The member pointer selects the field that serves as the class ID.
    heroes_.moveFrom(*allRecords.mutable_heroes(), &Information::hero_class_id);
    LOG_INFO("Number of heroes:%zu", heroes_.size());
    return true;
}

std::shared_ptr<const HeroInfoManager::Information> HeroInfoManager::informationForClassId(
    std::uint32_t classId) const {
    return findOrWarn(heroes_, classId, __PRETTY_FUNCTION__);
}

bool HeroAffections::load(const std::string& path) {
    HeroAffection_All allRecords;
    loadTable(path, allRecords);
    // The key is the affection's own ID. The hero classes that benefit are listed inside each
    // record, and `affectionForHeroClassId` searches them.
    affections_.moveFrom(*allRecords.mutable_affections(), &Information::affection_class_id);
    LOG_INFO("Number of affections:%zu", affections_.size());
    return true;
}

std::shared_ptr<const HeroAffections::Information> HeroAffections::informationForClassId(std::uint32_t classId) const {
    return findOrWarn(affections_, classId, __PRETTY_FUNCTION__);
}

const HeroAffections::Affection* HeroAffections::affectionForHeroClassId(
    const std::shared_ptr<const Information>& information, std::uint32_t heroClassId) const {
    // Null is accepted, so the result of `informationForClassId` can be passed on unchecked. The
    // returned pointer refers to an entry inside `information`, so the caller must keep that
    // record alive while using it.
    return information ? findRecord(information->affection_list(), &Affection::hero_class_id, heroClassId) : nullptr;
}

bool SkillInfoManager::load(const std::string& path) {
    Skill_All allRecords;
    loadTable(path, allRecords);
    skills_.moveFrom(*allRecords.mutable_skills(), &Information::skill_class_id);
    LOG_INFO("Number of skills:%zu", skills_.size());
    return true;
}

std::shared_ptr<const SkillInfoManager::Information> SkillInfoManager::informationForClassId(
    std::uint32_t classId) const {
    return findOrWarn(skills_, classId, __PRETTY_FUNCTION__);
}

bool ItemInfoManager::load(const std::string& path) {
    Item_All allRecords;
    loadTable(path, allRecords);
    items_.moveFrom(*allRecords.mutable_items(), &Information::item_class_id);
    LOG_INFO("Number of items:%zu", items_.size());
    return true;
}

std::shared_ptr<const ItemInfoManager::Information> ItemInfoManager::informationForClassId(
    std::uint32_t classId) const {
    return findOrWarn(items_, classId, __PRETTY_FUNCTION__);
}

bool EquipmentInfoManager::load(const std::string& path) {
    Equipment_All allRecords;
    // One file holds both the equipment and the suits, so if it is missing, both tables end up
    // empty. The failure is only logged, and loading continues.
    if (!loadTable(path, allRecords)) LOG_INFO("Can't load equipment package");
    equipments_.moveFrom(*allRecords.mutable_equipments(), &Information::equipment_class_id);
    suits_.moveFrom(*allRecords.mutable_suits(), &Suit::suit_class_id);
    LOG_INFO("Number of equipments:%zu", equipments_.size());
    return true;
}

EquipmentInfoManager::InformationPointer EquipmentInfoManager::informationForClassId(std::uint32_t classId) const {
    return findOrWarn(equipments_, classId, __PRETTY_FUNCTION__);
}

std::shared_ptr<const EquipmentInfoManager::Suit> EquipmentInfoManager::suitForClassId(std::uint32_t classId) const {
    auto suit = suits_.find(classId);
    if (!suit) LOG_WARNING("can't find suit for id:%u", classId);
    return suit;
}

// The first valid attribute in this order wins: if both attack and speed are valid, the result is
// ATTACK. INTELLIGENCE is never tested, so equipment with no valid attribute gets it as well.
StatusType EquipmentInfoManager::baseModifierForInformation(const Information& information) {
    const auto& specification = information.modifier_specification();
    constexpr auto kValid = Equipment_PropertySpecification_Valid;
    if (specification.health() == kValid) return StatusType::HEALTH;
    if (specification.mana() == kValid) return StatusType::MANA;
    if (specification.attack() == kValid) return StatusType::ATTACK;
    if (specification.defense() == kValid) return StatusType::DEFENSE;
    if (specification.speed() == kValid) return StatusType::SPEED;
    return StatusType::INTELLIGENCE;
}

std::pair<EquipmentInfoManager::InformationPointer, EquipmentInfoManager::InformationPointer>
EquipmentInfoManager::suitPartsForInformation(const Information& information) {
    // A suit ID of 0 means that the equipment has no suit. Returning early keeps `suitForClassId`
    // from logging a warning for this normal case.
    if (information.suit_class_id() == 0) return {};
    // This function is static, so it gets the loaded table through `instance()`.
    const EquipmentInfoManager& table = *instance();
    const auto suit = table.suitForClassId(information.suit_class_id());
    if (!suit) {
        utility::writeLog(engine::LogLevel::kInfo, "Cant find suit information!");
        return {};
    }
    // Each piece is looked up separately, so one pointer of the pair can be null while the other
    // is valid. `informationForClassId` logs the missing one.
    const auto findParts = [&](std::uint32_t firstClassId, std::uint32_t secondClassId) {
        return std::pair(table.informationForClassId(firstClassId), table.informationForClassId(secondClassId));
    };
    // The equipment's own category is left out, and the other two keep the order weapon, armour,
    // accessory. For a piece of armour, the first pointer is the weapon and the second the
    // accessory.
    switch (information.category()) {
        case Equipment_Category_WEAPON:
            return findParts(suit->armor_class_id(), suit->accessory_class_id());
        case Equipment_Category_ARMOR:
            return findParts(suit->weapon_class_id(), suit->accessory_class_id());
        case Equipment_Category_ACCESSORY:
            return findParts(suit->weapon_class_id(), suit->armor_class_id());
        // Any other category has no place in a suit, so both pointers are null even though the
        // suit was found.
        default:
            return {};
    }
}

}  // namespace qorv::asset_mgr
