// Helper functions for the protobuf messages of players, heroes, equipment and skills.
#pragma once
#include "Entity/Game/UserData/Player.pb.h"
#include "asset_mgr/Avatars.h"

namespace qorv::pb::entity::game::user_data {
class Equipment_Information;
class Hero_Information;
class Skill_Information;
}  // namespace qorv::pb::entity::game::user_data

namespace qorv::user_data::protobuf_helper {

namespace schema = pb::entity::game::user_data;

// These functions return null if the player doesn't have the hero, equipment or skill.
const schema::Hero* heroForId(const schema::Player& player, std::uint32_t heroId);
const schema::Hero* heroForFormationIndex(const schema::Player& player, std::uint32_t index);
const schema::Equipment* equipmentForId(const schema::Player& player, std::uint32_t equipmentId);
const schema::Skill* hiddenSkillForId(const schema::Player& player, std::uint32_t skillId);
const schema::Skill* acquiredSkillForId(const schema::Player& player, std::uint32_t skillId);

bool isAffectionActivated(const schema::Hero& hero, std::uint32_t affectionId);
std::shared_ptr<const schema::Hero_Information> heroInfoForHeroProtobuf(const schema::Hero& hero);
std::shared_ptr<const schema::Equipment_Information> equipmentInfoForEquipmentProtobuf(
    const schema::Equipment& equipment);
std::shared_ptr<const schema::Skill_Information> skillInfoForSkillProtobuf(const schema::Skill& skill);
asset_mgr::AvatarWithScaling heroAvatarForAvatarId(std::uint32_t avatarId, unsigned category);
engine::SpriteFrame* equipmentAvatarForAvatarId(std::uint32_t avatarId, unsigned category);
engine::SpriteFrame* skillAvatarForAvatarId(std::uint32_t avatarId, unsigned category);

}  // namespace qorv::user_data::protobuf_helper
