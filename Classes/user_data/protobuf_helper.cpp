#include "user_data/protobuf_helper.h"

#include <algorithm>

#include "Entity/Game/UserData/Equipment.pb.h"
#include "Entity/Game/UserData/Hero.pb.h"
#include "Entity/Game/UserData/Skill.pb.h"
#include "Entity/Game/UserData/Storage.pb.h"
#include "asset_mgr/EquipmentInfoManager.h"
#include "asset_mgr/HeroTables.h"
#include "asset_mgr/SimpleProtobufHolder.inl"
#include "asset_mgr/SkillInfoManager.h"
#include "utility/Logger.h"

namespace qorv::user_data::protobuf_helper {

using asset_mgr::findRecord;
using utility::Singleton;

const schema::Hero* heroForId(const schema::Player& player, std::uint32_t heroId) {
    for (const auto* heroes : {&player.formation().heroes(), &player.storage().storage_hero().heroes()})
        if (const auto* hero = findRecord(*heroes, &schema::Hero::hero_id, heroId)) return hero;
    LOG_ERROR("Can't find hero by id:%u", heroId);
    return nullptr;
}

const schema::Hero* heroForFormationIndex(const schema::Player& player, std::uint32_t index) {
    const auto& queue = player.formation().queue();
    if (index >= std::uint32_t(queue.size()) || queue[int(index)] == 0) return nullptr;
    return heroForId(player, queue[int(index)]);
}

const schema::Equipment* equipmentForId(const schema::Player& player, std::uint32_t equipmentId) {
    return findRecord(player.storage().storage_equipment().equipments(), &schema::Equipment::equipment_id, equipmentId);
}

const schema::Skill* hiddenSkillForId(const schema::Player& player, std::uint32_t skillId) {
    return findRecord(player.storage().storage_skill().hidden_skills(), &schema::Skill::skill_id, skillId);
}

const schema::Skill* acquiredSkillForId(const schema::Player& player, std::uint32_t skillId) {
    return findRecord(player.storage().storage_skill().acquired_skills(), &schema::Skill::skill_id, skillId);
}

bool isAffectionActivated(const schema::Hero& hero, std::uint32_t affectionId) {
    const auto& active = hero.active_affection_id();
    return std::find(active.begin(), active.end(), affectionId) != active.end();
}

std::shared_ptr<const schema::Hero_Information> heroInfoForHeroProtobuf(const schema::Hero& hero) {
    return asset_mgr::HeroInfoManager::instance()->informationForClassId(hero.hero_class_id());
}

std::shared_ptr<const schema::Equipment_Information> equipmentInfoForEquipmentProtobuf(
    const schema::Equipment& equipment) {
    return asset_mgr::EquipmentInfoManager::instance()->informationForClassId(equipment.equipment_class_id());
}

std::shared_ptr<const schema::Skill_Information> skillInfoForSkillProtobuf(const schema::Skill& skill) {
    return asset_mgr::SkillInfoManager::instance()->informationForClassId(skill.skill_class_id());
}

asset_mgr::AvatarWithScaling heroAvatarForAvatarId(std::uint32_t avatarId, unsigned category) {
    return Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(avatarId, category);
}

engine::SpriteFrame* equipmentAvatarForAvatarId(std::uint32_t avatarId, unsigned category) {
    return Singleton<asset_mgr::EquipmentAvatarManager>::instance().avatarForId(avatarId, category);
}

engine::SpriteFrame* skillAvatarForAvatarId(std::uint32_t avatarId, unsigned category) {
    return Singleton<asset_mgr::SkillAvatarManager>::instance().avatarForId(avatarId, category);
}

}  // namespace qorv::user_data::protobuf_helper
