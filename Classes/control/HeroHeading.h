#pragma once
#include "control/DisplayData.h"
#include "control/Icons.h"
#include "control/NumberLabels.h"

namespace qorv::user_data {
class HeroData;
}

namespace qorv::control {

/// Mixin for rows, popups and cards that show a hero: picture, coloured name, quality, hero class, level and stars. All
/// of these widgets are optional: a layout contains only those that it needs.
class HeroHeading {
protected:
    template <class Self>
    static void bindHeading(Binding<Self>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(qualityIcon_),
                                 LAYOUT_MEMBER(vocationIcon_), LAYOUT_MEMBER(levelLabel_),
                                 LAYOUT_MEMBER(surmountRating_)});
        binding.template widgetClasses<NameLabel, QualityIcon, VocationIcon, LevelLabel, StarNumberRating>();
    }
    void initHeading(LevelLabel::Style style = LevelLabel::kNormal);

    /// Shows one of the player's heroes. `pictureCategory` selects the picture variant; it is a value of
    /// `asset_mgr::HeroAvatar::Category`.
    void showHeading(const user_data::HeroData& hero, unsigned pictureCategory);
    /// Shows a hero from the game's tables. Leaves the level and the stars as they are, because the tables don't
    /// contain them. Call `showLevelAndStars` to set them.
    void showHeading(const pb::entity::game::user_data::Hero_Information& row, unsigned pictureCategory);
    /// Shows any character, for example a monster. `vocation` is the hero class. If it is 0, the hero class icon is
    /// hidden.
    void showHeading(const DisplayData& displayData, int vocation);
    /// Shows the hero's level, and the ascension level (`surmountLevel`) as stars.
    void showLevelAndStars(unsigned level, unsigned surmountLevel);

    Owned<engine::Sprite> icon_;
    Owned<NameLabel> nameLabel_;
    Owned<QualityIcon> qualityIcon_;
    Owned<VocationIcon> vocationIcon_;
    Owned<LevelLabel> levelLabel_;
    Owned<StarNumberRating> surmountRating_;
};

}  // namespace qorv::control
