// Name, picture and other display data of anything that the player can own or win.
#pragma once
#include <optional>
#include <string>

#include "asset_mgr/Avatars.h"
#include "engine/Sprite.h"

namespace qorv::pb::entity::common {
class Looted;
}
namespace qorv::pb::entity::game::user_data {
class Equipment_Information;
class Hero_Information;
class Item_Information;
class Skill_Information;
}  // namespace qorv::pb::entity::game::user_data

namespace qorv::control {

/// Shows a picture at the scale that belongs to it. If there is no picture, the sprite is cleared.
void showPicture(engine::Sprite* icon, const asset_mgr::AvatarWithScaling& picture);

struct RewardLook {
    asset_mgr::AvatarWithScaling picture = {};
    std::string title = {};  // shown before the name of a hero
    std::string name = {};
    std::string description = {};  // only for items, skills and souls; for a soul, the hero's name
    int quality = 0;               // 0 if this kind of thing has no quality
    unsigned count = 1;
    bool isFragment = false;  // shown in a `FragmentIcon`
};

/// The artwork category to use for each kind of thing, for example the small or the large picture.
struct RewardArtwork {
    unsigned hero = asset_mgr::HeroAvatar::kList;  // also for souls
    unsigned equipment = 0;
    unsigned item = 0;
    unsigned skill = 0;
};

/// Returns nothing if the game's tables don't contain the reward, or if its kind has no pictures.
std::optional<RewardLook> rewardLook(const pb::entity::common::Looted& reward, const RewardArtwork& artwork = {});

// These functions take a row of the game's tables. The player's own records refer to such a row, too:
// `lookOf(hero->information(), ...)`.
RewardLook lookOf(const pb::entity::game::user_data::Hero_Information& row, unsigned category);
RewardLook lookOf(const pb::entity::game::user_data::Equipment_Information& row, unsigned category);
RewardLook lookOf(const pb::entity::game::user_data::Item_Information& row, unsigned category);
RewardLook lookOf(const pb::entity::game::user_data::Skill_Information& row, unsigned category);
/// Returns the look of a skill with its small picture. If the table doesn't contain the skill, the name is "---".
RewardLook lookOfSkill(std::uint32_t skillClassId);
/// Returns the look of a fragment of `whole`.
RewardLook fragmentOf(RewardLook whole);

}  // namespace qorv::control
