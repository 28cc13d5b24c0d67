#include "user_data/HeroData.h"

#include "Entity/Game/Common/Diff.pb.h"
#include "Entity/Game/UserData/HeroSurmount.pb.h"
#include "Entity/Game/UserData/HeroUpgrade.pb.h"
#include "asset_mgr/CostTables.h"
#include "asset_mgr/HeroTables.h"
#include "asset_mgr/MiscConfig.h"
#include "user_data/EquipmentData.h"
#include "user_data/HeroGrowth.h"
#include "user_data/PlayerData.h"
#include "user_data/SkillData.h"
#include "user_data/protobuf_helper.h"
#include "utility/Logger.h"

namespace qorv::user_data {
namespace {

PlayerData& player() { return PlayerData::instance(); }

std::shared_ptr<const schema::Hero_Information> findInformation(std::uint32_t classId) {
    return asset_mgr::HeroInfoManager::instance()->informationForClassId(classId);
}

/// Returns the row for a level in an experience table. Returns null for level 0 and for levels above the last row.
const schema::HeroUpgrade_Upgrade* findLevelRow(const schema::HeroUpgrade_Information& table, std::uint32_t level) {
    return level >= 1 && level <= std::uint32_t(table.upgrade_size()) ? &table.upgrade(int(level) - 1) : nullptr;
}

/// Returns the experience table for the hero's quality, or null if there is none.
const schema::HeroUpgrade_Information* findExperienceTable(const schema::Hero_Information& hero) {
    return asset_mgr::HeroUpgradeInfoManager::instance()->informationForQualityDetail(hero.quality_detail());
}

using Status = schema::Hero_Status;
using StatusChange = pb::entity::common::HeroStatus;

struct Attribute {
    std::uint32_t (Status::*value)() const;
    void (Status::*setValue)(std::uint32_t);
    std::int32_t (StatusChange::*change)() const;
};
constexpr Attribute kAttributes[] = {
    {&Status::health, &Status::set_health, &StatusChange::health},
    {&Status::mana, &Status::set_mana, &StatusChange::mana},
    {&Status::attack, &Status::set_attack, &StatusChange::attack},
    {&Status::defense, &Status::set_defense, &StatusChange::defense},
    {&Status::speed, &Status::set_speed, &StatusChange::speed},
    {&Status::intelligence, &Status::set_intelligence, &StatusChange::intelligence},
    {&Status::max_health, &Status::set_max_health, &StatusChange::max_health},
    {&Status::max_mana, &Status::set_max_mana, &StatusChange::max_mana},
};

}  // namespace

std::uint32_t soulsForSurmount(int quality) {
    const auto* row = asset_mgr::SurmountInfoManager::instance()->informationForQuality(quality);
    return row ? row->soul_count() : 0;
}

HeroData::HeroData(const schema::Hero& hero)
    : Record(hero, findInformation(hero.hero_class_id()), "hero", hero.hero_class_id(), __PRETTY_FUNCTION__) {}

std::uint64_t HeroData::experienceForNextLevel() const {
    const std::uint32_t level = message().level();
    if (level == 0) {
        LOG_INFO("Level must not be zero!");
        LOG_FAILED_ASSERTION();
    }
    if (level >= asset_mgr::MiscConfig::instance()->maxHeroLevel()) return 0;
    const auto* experienceTable = findExperienceTable(information());
    if (!experienceTable) {
        LOG_WARNING("Can't get upgrade information for quality detail(%d) with level:%u",
                    information().quality_detail(), level);
        return 0;
    }
    const auto* row = findLevelRow(*experienceTable, level);
    return row ? row->level_experience() : 0;
}

std::uint64_t HeroData::totalExperience() const {
    const std::uint64_t experienceInLevel = message().experience();
    if (message().level() <= 1) return experienceInLevel;
    const auto* experienceTable = findExperienceTable(information());
    if (!experienceTable) {
        LOG_WARNING("Can't find upgrade information with quality detail:%d", information().quality_detail());
        return experienceInLevel;
    }
    const auto* row = findLevelRow(*experienceTable, message().level());
    const std::uint64_t experienceOfEarlierLevels = row ? row->experience() : 0;
    return experienceOfEarlierLevels + experienceInLevel;
}

bool HeroData::maxLevelReached() const {
    return message().level() >= asset_mgr::MiscConfig::instance()->availableMaxHeroLevel();
}

std::uint32_t HeroData::levelForExperienceGained(std::uint64_t experience) const {
    HeroGrowth growth(*this);
    growth.addExperience(experience);
    return growth.level();
}

bool HeroData::maxSurmountLevelReached() const {
    return message().surmount_level() >= asset_mgr::MiscConfig::instance()->maxHeroSurmountLevel();
}

std::uint32_t HeroData::soulRequiredForSurmount() const { return soulsForSurmount(information().quality()); }

bool HeroData::isAffectionActivated(std::uint32_t affectionId) const {
    return protobuf_helper::isAffectionActivated(message(), affectionId);
}

std::uint32_t HeroData::talentSkillClassId() const {
    const std::uint32_t talentSkillId = message().talent_skill_id();
    if (talentSkillId != 0) {
        for (const auto* skills : {&player().hiddenSkills(), &player().acquiredSkills()})
            if (const auto skill = records::find(*skills, talentSkillId)) return skill->message().skill_class_id();
    }
    return information().talent_skill_class_id();
}

std::shared_ptr<SkillData> HeroData::hiddenSkillForId(std::uint32_t skillId) const {
    auto skill = player().skillForSkillId(player().hiddenSkills(), skillId);
    if (!skill) LOG_WARNING("Can't find skill with id:%u", skillId);
    return skill;
}

std::shared_ptr<SkillData> HeroData::acquiredSkillForId(std::uint32_t skillId) const {
    auto skill = player().skillForSkillId(player().acquiredSkills(), skillId);
    if (!skill) LOG_WARNING("Can't find skill with id:%u", skillId);
    return skill;
}

std::shared_ptr<SkillData> HeroData::skillForSlot(SkillSlot slot) const {
    switch (slot) {
        case kTalentSlot:
            return hiddenSkillForId(message().talent_skill_id());
        case kSecondSlot:
            return acquiredSkillForId(message().second_skill_id());
        case kThirdSlot:
            return acquiredSkillForId(message().third_skill_id());
        case kSuitSlot:
            return hiddenSkillForId(message().equipment_set_skill_id());
    }
    return nullptr;
}

std::vector<std::uint32_t> HeroData::skillClassIdsInOtherSlots(SkillSlot slot) const {
    std::vector<SkillSlot> otherSlots{kTalentSlot};
    if (slot == kSecondSlot) otherSlots.push_back(kThirdSlot);
    if (slot == kThirdSlot) otherSlots.push_back(kSecondSlot);
    std::vector<std::uint32_t> classIds;
    for (const SkillSlot otherSlot : otherSlots)
        if (const auto skill = skillForSlot(otherSlot)) classIds.push_back(skill->message().skill_class_id());
    return classIds;
}

bool HeroData::canEquip(const SkillData& skill, const std::vector<std::uint32_t>& classIdsInOtherSlots) const {
    const bool isEquipped = skill.key() == message().second_skill_id() || skill.key() == message().third_skill_id();
    if (isEquipped) return false;
    // A hero can't have two skills of the same class.
    const bool hasSkillOfSameClass = std::find(classIdsInOtherSlots.begin(), classIdsInOtherSlots.end(),
                                               skill.message().skill_class_id()) != classIdsInOtherSlots.end();
    return !hasSkillOfSameClass;
}

bool HeroData::canSkillEquipForSlot(const std::shared_ptr<SkillData>& skill, SkillSlot slot) const {
    return skill && canEquip(*skill, skillClassIdsInOtherSlots(slot));
}

RecordList<SkillData> HeroData::availableSkillsForSlot(SkillSlot slot) const {
    const auto classIdsInOtherSlots = skillClassIdsInOtherSlots(slot);
    RecordList<SkillData> availableSkills;
    for (const auto& skill : player().acquiredSkills())
        if (canEquip(*skill, classIdsInOtherSlots)) availableSkills.push_back(skill);
    return availableSkills;
}

std::shared_ptr<EquipmentData> HeroData::equipmentForId(std::uint32_t equipmentId) const {
    auto equipment = player().equipmentForId(equipmentId);
    if (!equipment) LOG_WARNING("Can't find equipment with id:%u", equipmentId);
    return equipment;
}

std::shared_ptr<EquipmentData> HeroData::equipmentWithCategory(int category) const {
    switch (category) {
        case schema::Equipment_Category_WEAPON:
            return equipmentForId(message().equipped_weapon_id());
        case schema::Equipment_Category_ARMOR:
            return equipmentForId(message().equipped_armor_id());
        case schema::Equipment_Category_ACCESSORY:
            return equipmentForId(message().equipped_accessory_id());
        default:
            return nullptr;
    }
}

bool HeroData::canEquip(const EquipmentData& equipment) const {
    const auto vocation = equipment.information().vocation();
    return vocation == pb::entity::common::COMMON || vocation == information().vocation();
}

asset_mgr::AvatarWithScaling HeroData::avatar(unsigned category) const {
    return protobuf_helper::heroAvatarForAvatarId(information().avatar_class_id(), category);
}

void HeroData::updateWithHero(const schema::Hero& newValues) {
    schema::Hero& hero = message();
    hero.set_level(newValues.level());
    *hero.mutable_status() = newValues.status();
    attributeRemainders_ = {};  // discard what was cut off from the old values
    *hero.mutable_active_affection_id() = newValues.active_affection_id();
    hero.set_experience(newValues.experience());
    // The following fields are optional. If one is missing from the message, the hero keeps its current value.
    if (newValues.has_equipped_weapon_id()) hero.set_equipped_weapon_id(newValues.equipped_weapon_id());
    if (newValues.has_equipped_armor_id()) hero.set_equipped_armor_id(newValues.equipped_armor_id());
    if (newValues.has_equipped_accessory_id()) hero.set_equipped_accessory_id(newValues.equipped_accessory_id());
    if (newValues.has_talent_skill_id()) hero.set_talent_skill_id(newValues.talent_skill_id());
    if (newValues.has_equipment_set_skill_id()) hero.set_equipment_set_skill_id(newValues.equipment_set_skill_id());
    if (newValues.has_second_skill_id()) hero.set_second_skill_id(newValues.second_skill_id());
    if (newValues.has_third_skill_id()) hero.set_third_skill_id(newValues.third_skill_id());
    if (newValues.has_surmount_level()) hero.set_surmount_level(newValues.surmount_level());
}

void HeroData::addToAttributes(const StatusChange& changes) {
    static_assert(std::size(kAttributes) == std::tuple_size_v<decltype(attributeRemainders_)>);
    Status& status = *message().mutable_status();
    for (std::size_t i = 0; i < attributeRemainders_.size(); ++i) {
        const auto& [value, setValue, change] = kAttributes[i];
        const std::int64_t sum = (status.*value)() + attributeRemainders_[i] + (changes.*change)();
        (status.*setValue)(std::uint32_t(std::clamp<std::int64_t>(sum, 0, UINT32_MAX)));
        attributeRemainders_[i] = sum - (status.*value)();  // the part cut off by clamping
    }
}

void HeroData::updateWithUpdateDiff(const pb::entity::game::common::Diff_HeroUpdateDiff& diff) {
    addToAttributes(diff.status());  // attributes are sent as deltas, most other fields as new values
    schema::Hero& hero = message();
    if (diff.has_potential()) hero.mutable_status()->set_potential(diff.potential());
    if (diff.has_equipped_weapon_id()) hero.set_equipped_weapon_id(diff.equipped_weapon_id());
    if (diff.has_equipped_armor_id()) hero.set_equipped_armor_id(diff.equipped_armor_id());
    if (diff.has_equipped_accessory_id()) hero.set_equipped_accessory_id(diff.equipped_accessory_id());
    if (diff.has_talent_skill_id()) hero.set_talent_skill_id(diff.talent_skill_id());
    if (diff.has_equipment_set_skill_id()) hero.set_equipment_set_skill_id(diff.equipment_set_skill_id());
    if (diff.has_second_skill_id()) hero.set_second_skill_id(diff.second_skill_id());
    if (diff.has_third_skill_id()) hero.set_third_skill_id(diff.third_skill_id());
    if (diff.has_level()) hero.set_level(diff.level());
    if (diff.has_experience()) hero.set_experience(diff.experience());
    if (diff.has_surmount_level()) hero.set_surmount_level(diff.surmount_level());

    auto& affections = *hero.mutable_active_affection_id();
    const auto isRemoved = [&removedIds = diff.affection_ids_to_remove()](std::uint32_t id) {
        return std::find(removedIds.begin(), removedIds.end(), id) != removedIds.end();
    };
    affections.erase(std::remove_if(affections.begin(), affections.end(), isRemoved), affections.end());
    affections.MergeFrom(diff.affection_ids_to_add());
}

HeroSoulData::HeroSoulData(const schema::HeroSoul& soul)
    : Record(soul, findInformation(soul.hero_class_id()), "soul", soul.hero_class_id(), __PRETTY_FUNCTION__) {}

std::uint32_t HeroSoulData::soulRequiredForSurmount() const { return soulsForSurmount(information().quality()); }

std::shared_ptr<HeroData> HeroSoulData::hero() const {
    for (const auto& hero : player().heroes())
        if (hero->message().hero_class_id() == key()) return hero;
    return nullptr;
}

bool HeroSoulData::summonable() const { return !hero() && message().quantity() >= information().fragment_count(); }

bool HeroSoulData::surmountable() const {
    const auto hero = this->hero();
    return hero && !hero->maxSurmountLevelReached() && message().quantity() >= soulRequiredForSurmount();
}

asset_mgr::AvatarWithScaling HeroSoulData::avatar(unsigned category) const {
    return protobuf_helper::heroAvatarForAvatarId(information().avatar_class_id(), category);
}

}  // namespace qorv::user_data
