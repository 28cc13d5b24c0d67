#include "control/HeroHeading.h"

#include "asset_mgr/MiscConfig.h"
#include "user_data/HeroData.h"

namespace qorv::control {

void HeroHeading::initHeading(LevelLabel::Style style) {
    if (nameLabel_) nameLabel_->onLayoutLoaded();
    if (levelLabel_) levelLabel_->onLayoutLoaded(style, asset_mgr::MiscConfig::instance()->maxHeroLevel());
    if (surmountRating_) surmountRating_->onLayoutLoaded();
}

void HeroHeading::showHeading(const user_data::HeroData& hero, unsigned pictureCategory) {
    showHeading(hero.information(), pictureCategory);
    showLevelAndStars(hero.message().level(), hero.message().surmount_level());
}

void HeroHeading::showHeading(const pb::entity::game::user_data::Hero_Information& row, unsigned pictureCategory) {
    showHeading(displayDataOf(row, pictureCategory), row.vocation());
    if (qualityIcon_) qualityIcon_->setQuality(row.quality());
}

void HeroHeading::showHeading(const DisplayData& displayData, int vocation) {
    showPicture(icon_.get(), displayData.picture);
    if (nameLabel_) nameLabel_->setName(displayData.title, displayData.name, displayData.quality);
    if (!vocationIcon_) return;
    const bool hasVocation = vocation != 0;
    vocationIcon_->setVisible(hasVocation);
    if (hasVocation) vocationIcon_->setVocation(vocation);
}

void HeroHeading::showLevelAndStars(unsigned level, unsigned surmountLevel) {
    if (levelLabel_) levelLabel_->setLevel(level);
    if (surmountRating_) surmountRating_->setRating(surmountLevel);
}

}  // namespace qorv::control
