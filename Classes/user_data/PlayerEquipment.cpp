// Implements the `PlayerData` functions for equipment, skills and fragments.
#include "asset_mgr/EquipmentInfoManager.h"
#include "user_data/EquipmentData.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "user_data/SkillData.h"
#include "utility/Logger.h"

namespace qorv::user_data {

PlayerData::EquipmentDataPtr PlayerData::equipmentForId(std::uint32_t equipmentId) const {
    if (equipmentId == 0) return nullptr;
    for (const auto& [category, list] : equipments_)
        if (auto equipment = records::find(list, equipmentId)) return equipment;
    LOG_WARNING("Can't find equipment with id:%u", equipmentId);
    return nullptr;
}

PlayerData::EquipmentFragmentDataPtr PlayerData::equipmentFragmentForClassId(std::uint32_t classId) const {
    if (classId == 0) return nullptr;
    auto fragment = records::find(equipmentFragments_, classId);
    if (!fragment) LOG_WARNING("can't find equipment fragment data for id:%u", classId);
    return fragment;
}

std::uint32_t PlayerData::numberOfEquipments() const {
    std::size_t count = 0;
    for (const auto& [category, list] : equipments_) count += list.size();
    return std::uint32_t(count);
}

std::uint32_t PlayerData::numberOfEquipmentsForClassId(std::uint32_t classId) const {
    if (classId == 0) return 0;
    const auto information = asset_mgr::EquipmentInfoManager::instance()->informationForClassId(classId);
    const auto list = information ? equipments_.find(information->category()) : equipments_.end();
    if (list == equipments_.end()) return 0;
    return std::uint32_t(std::count_if(
        list->second.begin(), list->second.end(),
        [&](const EquipmentDataPtr& equipment) { return equipment->message().equipment_class_id() == classId; }));
}

bool PlayerData::haveEquipmentForCategory(int category) const {
    if (category == 0) return numberOfEquipments() != 0;
    const auto list = equipments_.find(category);
    return list != equipments_.end() && !list->second.empty();
}

RecordList<EquipmentData> PlayerData::equipmentsForCategory(int category) const {
    RecordList<EquipmentData> equipments;
    for (const auto& [listCategory, list] : equipments_)
        if (category == 0 || listCategory == category) equipments.insert(equipments.end(), list.begin(), list.end());
    return equipments;
}

RecordList<EquipmentData> PlayerData::idleEquipmentsForCategory(int category) const {
    RecordList<EquipmentData> idleEquipments = equipmentsForCategory(category);
    std::erase_if(idleEquipments,
                  [](const EquipmentDataPtr& equipment) { return equipment->heroEquipped() != nullptr; });
    return idleEquipments;
}

void PlayerData::insertEquipment(EquipmentDataPtr equipment) {
    const std::uint32_t id = equipment->key();
    // Remove an old record with the same ID. Search all categories, because the new record may have a different
    // category.
    for (auto& [category, list] : equipments_)
        if (records::remove(list, id)) LOG_WARNING("equipment exists! id:%u", id);
    auto& list = equipments_[equipment->information().category()];
    records::insertOrReplace(list, std::move(equipment));
}

PlayerData::SkillDataPtr PlayerData::skillForSkillId(const RecordList<SkillData>& list, std::uint32_t skillId) const {
    if (skillId == 0) return nullptr;
    auto skill = records::find(list, skillId);
    if (!skill) LOG_WARNING("can't find skill for id:%u", skillId);
    return skill;
}

PlayerData::SkillFragmentDataPtr PlayerData::skillFragmentForClassId(std::uint32_t classId) const {
    if (classId == 0) return nullptr;
    auto fragment = records::find(skillFragments_, classId);
    if (!fragment) LOG_WARNING("can't find skill fragment data for id:%u", classId);
    return fragment;
}

}  // namespace qorv::user_data
