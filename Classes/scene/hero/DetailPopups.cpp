#include "scene/hero/DetailPopups.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "panel/OpenFeature.h"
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
/// a list on screen can keep the record alive.
template <class Data>
std::shared_ptr<Data> ifOwned(const std::weak_ptr<Data>& record, const RecordList<Data>& all) {
    auto held = record.lock();
    return held && user_data::records::find(all, held->key()) == held ? held : nullptr;
}

}  // namespace

bool mayTrain(MessageBoxContainer& boxes) {
    return panel::isFeatureOpen(boxes, pb::entity::game::event_data::HERO_DEVELOP);
}

bool mayInherit(MessageBoxContainer& boxes, const HeroData& hero) {
    if (!panel::isFeatureOpen(boxes, pb::entity::game::event_data::HERO_INHERIT)) return false;
    if (!hero.maxLevelReached()) return true;
    boxes.showNotification(utility::localizedString("MAX_LEVEL_REACHED"));
    return false;
}

// --- Hero popup

void HeroDetailUi::setHero(const std::shared_ptr<HeroData>& hero) {
    hero_ = hero;
    const float width = nameLabel_->contentSize().width;
    showHeading(*hero, asset_mgr::HeroAvatar::kWhole);
    experienceNode_->setPosition(experienceNode_->position() +
                                 engine::Point{nameLabel_->contentSize().width - width, 0});
    setLabelForFraction(experienceLabel_.get(), hero->message().experience(), hero->experienceForNextLevel());
    inheritButton_->setVisible(!hero->maxLevelReached());
    showPage(&DetailContentPanel::setHero, *hero);
}

std::shared_ptr<HeroData> HeroDetailUi::hero() const {
    auto hero = ifOwned(hero_, PlayerData::instance().heroes());
    if (!hero) LOG_WARNING("can't lock weak_ptr for hero");
    return hero;
}

void HeroDetailUi::onTrainButtonClicked() {
    if (hero() && mayTrain(*this)) closeWithReason(kTrain);
}

void HeroDetailUi::onInheritButtonClicked() {
    if (const auto owned = hero(); owned && mayInherit(*this, *owned)) closeWithReason(kInherit);
}

void HeroDetailUi::onSourceButtonClicked() {
    if (const auto owned = hero()) showSource(panel::material_source::kHero, owned->message().hero_class_id());
}

// --- Soul popup

void SoulDetailUi::setHeroSoul(const std::shared_ptr<HeroSoulData>& soul) {
    soul_ = soul;
    showHeading(soul->information(), asset_mgr::HeroAvatar::kWhole);
    summonButton_->setVisible(soul->summonable());
    surmountButton_->setVisible(soul->surmountable());
    showPage(&DetailContentPanel::setHeroSoul, *soul);
}

std::shared_ptr<HeroSoulData> SoulDetailUi::heroSoul() const {
    auto soul = ifOwned(soul_, PlayerData::instance().heroSouls());
    if (!soul) LOG_WARNING("can't lock weak_ptr for hero soul");
    return soul;
}

void SoulDetailUi::onSourceButtonClicked() {
    if (const auto soul = heroSoul()) showSource(panel::material_source::kHeroSoul, soul->key());
}

}  // namespace qorv::scene::hero
