// Who a hero is, wherever he is shown: his picture, his title and name in the colour of his quality, his vocation, and
// how far he has come.
#pragma once
#include "control/Icons.h"
#include "control/NumberLabels.h"
#include "control/RewardLook.h"

namespace qorv::user_data {
class HeroData;
}

namespace qorv::control {

/// A further base of rows, popups and cards. Their layout places what of it they show, under these names.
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

    /// With his picture of that category of `HeroAvatar`.
    void showHeading(const user_data::HeroData& hero, unsigned picture);
    /// A class of heroes, which has neither level nor stars.
    void showHeading(const pb::entity::game::user_data::Hero_Information& row, unsigned picture);
    /// Anybody; a vocation of 0 shows none.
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
