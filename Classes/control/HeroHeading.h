// The widgets that identify a hero on all screens: picture, title and name in the colour of the quality, vocation,
// level and stars.
#pragma once
#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "control/RewardLook.h"

namespace qorv::user_data {
class HeroData;
}

namespace qorv::control {

/// Mixin for rows, popups and cards that show a hero. All widgets are optional: a layout contains only those that it
/// needs.
class HeroHeading {
protected:
    template <class Self>
    static void bindHeading(Binding<Self>& b) {
        b.optionalMembers({{"icon_", &HeroHeading::icon_},
                           {"nameLabel_", &HeroHeading::nameLabel_},
                           {"qualityIcon_", &HeroHeading::qualityIcon_},
                           {"vocationIcon_", &HeroHeading::vocationIcon_},
                           {"levelLabel_", &HeroHeading::levelLabel_},
                           {"surmountRating_", &HeroHeading::surmountRating_}});
        b.template embeds<NameLabel, QualityIcon, VocationIcon, LevelLabel, StarNumberRating>();
    }
    void finishHeading(LevelLabel::Style style = LevelLabel::kNormal);

    /// Shows one of the player's heroes. `picture` is a category of `HeroAvatar`.
    void showHeading(const user_data::HeroData& hero, unsigned picture);
    /// Shows a hero class. Doesn't change the level and the stars, because a class has none.
    void showHeading(const pb::entity::game::user_data::Hero_Information& row, unsigned picture);
    /// Shows any character, for example a monster. A `vocation` of 0 hides the vocation icon.
    void showHeading(const RewardLook& look, int vocation);
    void showGrowth(unsigned level, unsigned surmountLevel);

    Owned<engine::Sprite> icon_;
    Owned<NameLabel> nameLabel_;
    Owned<QualityIcon> qualityIcon_;
    Owned<VocationIcon> vocationIcon_;
    Owned<LevelLabel> levelLabel_;
    Owned<StarNumberRating> surmountRating_;
};

}  // namespace qorv::control
