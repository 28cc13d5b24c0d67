/*
 * Fills the two detail popups and handles their buttons. Each popup keeps only a weak pointer to
 * its record, because the player can lose the hero or the souls while the popup is open. The
 * button handlers here therefore fetch the record again and do nothing if it is gone. Training and
 * XP transfer aren't started here: the popup closes with a reason that names the choice.
 */
#include "scene/hero/DetailPopups.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "panel/FeatureCheck.h"
#include "user_data/HeroData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::hero {

using panel::message_box::MessageBoxContainer;
using user_data::HeroData;
using user_data::HeroSoulData;
using user_data::PlayerData;
using user_data::RecordList;

LAYOUT_CLASS(HeroDetailUi);
LAYOUT_CLASS(SoulDetailUi);

namespace {

/// Returns the record if the player still owns it, and null otherwise. The weak pointer alone isn't sufficient, because
/// a visible list can keep the record alive.
template <class Data>
std::shared_ptr<Data> lockIfOwned(const std::weak_ptr<Data>& weakRecord, const RecordList<Data>& ownedRecords) {
    auto record = weakRecord.lock();
    // Compares the objects and not just the keys, so a record that was replaced by a new one with
    // the same key counts as no longer owned. The null check must come first, as `key` needs a
    // record.
    const bool isOwned = record && user_data::records::find(ownedRecords, record->key()) == record;
    return isOwned ? record : nullptr;
}

}  // namespace

bool checkTrainingUnlocked(MessageBoxContainer& messageBoxes) {
    return panel::checkFeatureUnlocked(messageBoxes, pb::entity::game::event_data::HERO_DEVELOP);
}

bool checkCanInherit(MessageBoxContainer& messageBoxes, const HeroData& hero) {
    // Checked before the level, so a player without the feature gets that message even for a hero
    // at the maximum level.
    if (!panel::checkFeatureUnlocked(messageBoxes, pb::entity::game::event_data::HERO_INHERIT)) return false;
    if (!hero.maxLevelReached()) return true;
    messageBoxes.showNotification(utility::localizedString("MAX_LEVEL_REACHED"));
    return false;
}

// --- Hero popup

void HeroDetailUi::setHero(const std::shared_ptr<HeroData>& hero) {
    hero_ = hero;
    // Measured before `showHeading` replaces the name. If the width grows from 80 to 110, the
    // experience moves 30 to the right; a later name of width 80 moves it back by 30.
    const float oldNameWidth = nameLabel_->contentSize().width;
    showHeading(*hero, asset_mgr::HeroAvatar::kFullPicture);
    const float nameWidthIncrease = nameLabel_->contentSize().width - oldNameWidth;
    // Keep the hero's experience next to the name.
    experienceNode_->setPosition(experienceNode_->position() + engine::Point{nameWidthIncrease, 0});
    setLabelForFraction(experienceLabel_.get(), hero->message().experience(), hero->experienceForNextLevel());
    // `checkCanInherit` tests the level again on a tap, which covers a hero that reaches the
    // maximum after this call.
    inheritButton_->setVisible(!hero->maxLevelReached());
    showPage(&DetailContentPanel::setHero, *hero);
}

std::shared_ptr<HeroData> HeroDetailUi::hero() const {
    auto hero = lockIfOwned(hero_, PlayerData::instance().heroes());
    if (!hero) LOG_WARNING("can't lock weak_ptr for hero");
    return hero;
}

void HeroDetailUi::onTrainButtonClicked() {
    const bool isHeroOwned = hero() != nullptr;
    // Ownership is tested first, so no message about locked training appears for a hero that is
    // gone.
    if (isHeroOwned && checkTrainingUnlocked(*this)) closeWithReason(kTrain);
}

void HeroDetailUi::onInheritButtonClicked() {
    // The shared pointer keeps the hero alive during the check, even if the player's list drops
    // it.
    const auto ownedHero = hero();
    if (ownedHero && checkCanInherit(*this, *ownedHero)) closeWithReason(kInherit);
}

void HeroDetailUi::onSourceButtonClicked() {
    const auto ownedHero = hero();
    if (ownedHero) showSource(panel::material_source::kHero, ownedHero->message().hero_class_id());
}

// --- Soul popup

void SoulDetailUi::setHeroSoul(const std::shared_ptr<HeroSoulData>& soul) {
    soul_ = soul;
    showHeading(soul->information(), asset_mgr::HeroAvatar::kFullPicture);
    summonButton_->setVisible(soul->summonable());
    surmountButton_->setVisible(soul->surmountable());
    showPage(&DetailContentPanel::setHeroSoul, *soul);
}

std::shared_ptr<HeroSoulData> SoulDetailUi::heroSoul() const {
    auto soul = lockIfOwned(soul_, PlayerData::instance().heroSouls());
    if (!soul) LOG_WARNING("can't lock weak_ptr for hero soul");
    return soul;
}

void SoulDetailUi::onSourceButtonClicked() {
    // Souls are identified by their key here, whereas the hero popup passes the hero's class ID.
    if (const auto soul = heroSoul()) showSource(panel::material_source::kHeroSoul, soul->key());
}

}  // namespace qorv::scene::hero
