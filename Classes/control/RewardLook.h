// How a thing looks that the player owns or can win, whatever its kind, and how its picture is shown.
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

/// Shows artwork at its own scale. No picture leaves an empty place.
void showPicture(engine::Sprite* icon, const asset_mgr::AvatarWithScaling& picture);

struct RewardLook {
    asset_mgr::AvatarWithScaling picture = {};
    std::string title = {};  // before the name of a hero
    std::string name = {};
    std::string description = {};  // of items and skills; of a soul, whose it is
    int quality = 0;               // 0: its kind has none
    unsigned count = 1;
    bool isFragment = false;  // its picture goes into a `FragmentIcon`
};

/// Which category of its artwork a place shows of each kind.
struct RewardArtwork {
    unsigned hero = asset_mgr::HeroAvatar::kList;  // and his souls
    unsigned equipment = 0;
    unsigned item = 0;
    unsigned skill = 0;
};

/// Empty for what the tables lack, and for kinds without pictures.
std::optional<RewardLook> rewardLook(const pb::entity::common::Looted& reward, const RewardArtwork& artwork = {});

// From the row of the tables, which each record of the player has, too: `lookOf(hero->information(), ...)`.
RewardLook lookOf(const pb::entity::game::user_data::Hero_Information& row, unsigned category);
RewardLook lookOf(const pb::entity::game::user_data::Equipment_Information& row, unsigned category);
RewardLook lookOf(const pb::entity::game::user_data::Item_Information& row, unsigned category);
RewardLook lookOf(const pb::entity::game::user_data::Skill_Information& row, unsigned category);
/// A skill in a line of text: small, and "---" for one that the table lacks.
RewardLook lookOfSkill(std::uint32_t skillClassId);
/// The look of a fragment of the thing.
RewardLook fragmentOf(RewardLook whole);

}  // namespace qorv::control
