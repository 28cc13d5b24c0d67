// Display data for anything that the player can own or win: name, picture, quality and so on.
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

/// Shows `picture` in the sprite `icon`, at the scale that is stored with the picture. A null picture clears the
/// sprite.
void showPicture(engine::Sprite* icon, const asset_mgr::AvatarWithScaling& picture);

/// Display data for a hero, item or reward.
struct DisplayData {
    asset_mgr::AvatarWithScaling picture = {};
    std::string title = {};  // shown before the name; only heroes have a title
    std::string name = {};
    /// Description of an item or skill. For souls, which summon or ascend a particular hero, the name of this hero.
    /// Otherwise empty.
    std::string description = {};
    int quality = 0;  // from 1 (D) to 5 (S); 0 for items, which have no quality
    unsigned count = 1;
    bool isFragment = false;  // whether the picture must be shown in a `FragmentIcon`
};

/// Picture variant for each kind of reward, for example the small or the large icon.
struct PictureCategories {
    unsigned hero = asset_mgr::HeroAvatar::kList;  // also used for souls
    unsigned equipment = 0;
    unsigned item = 0;
    unsigned skill = 0;
};

/// Returns the display data for a reward. Returns `std::nullopt` if the game's tables don't contain the reward, or if
/// rewards of its kind have no picture.
std::optional<DisplayData> findDisplayData(const pb::entity::common::Looted& reward,
                                           const PictureCategories& categories = {});

// These functions return the display data for a row of the game's tables. `category` selects the picture variant, for
// example small or large. To show one of the player's own heroes or items, pass its table row:
// `displayDataOf(hero->information(), ...)`.
DisplayData displayDataOf(const pb::entity::game::user_data::Hero_Information& row, unsigned category);
DisplayData displayDataOf(const pb::entity::game::user_data::Equipment_Information& row, unsigned category);
DisplayData displayDataOf(const pb::entity::game::user_data::Item_Information& row, unsigned category);
DisplayData displayDataOf(const pb::entity::game::user_data::Skill_Information& row, unsigned category);
/// Returns the display data for a skill, with its small picture. If the game's tables don't contain the skill, the name
/// is "---".
DisplayData displayDataOfSkill(std::uint32_t skillClassId);
/// Returns the display data for an item's fragments. `itemData` is the display data of the item itself.
DisplayData fragmentDisplayData(DisplayData itemData);

}  // namespace qorv::control
