#include "scene/battle_v2/BattleField.h"

#include <algorithm>

#include "Entity/Game/BattleData/Action.pb.h"
#include "asset_mgr/HeroTables.h"
#include "control/DisplayData.h"
#include "control/SpriteReplacements.h"
#include "scene/battle/Fighter.h"

namespace qorv::scene::battle_v2 {

using asset_mgr::HeroAvatar;
using battle::fighterForClassId;

// --- HeroIcon

void HeroIcon::onLayoutLoaded() {
    playTimeline("normal");
    bar_ = uniqued_from_object(control::replaceByProgressBar(hpProgressSprite_.get()));
    bar_->setPercentage(100);
}

void HeroIcon::setHeroClassId(std::uint32_t classId) {
    const auto fighter = fighterForClassId(classId);
    if (!fighter) return;
    control::showPicture(icon_.get(), utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(
                                          fighter->avatarClassId, HeroAvatar::kList));
    const int frameQuality = fighter->isMonster ? fighter->rank : fighter->quality;
    frame_->playTimeline(control::timelineForQuality(frameQuality));
}

void HeroIcon::onHealthChanged(std::uint32_t health, std::uint32_t maxHealth) {
    const float percent = maxHealth > 0 ? float(health) / float(maxHealth) * 100 : 0;
    if (percent < bar_->percentage()) onHit();
    bar_->setPercentage(percent);
}

// --- BattleField

void BattleField::onLayoutLoaded() {
    initWidget(heroName_);
    for (HeroIcon* const icon : icons()) {
        icon->onLayoutLoaded();
        icon->setVisible(false);
    }
    refreshForActivatedIndex(kNoActiveHero);
}

std::array<HeroIcon*, 5> BattleField::icons() const {
    return {heroIcon1_.get(), heroIcon2_.get(), heroIcon3_.get(), heroIcon4_.get(), heroIcon5_.get()};
}

HeroIcon* BattleField::icon(std::uint32_t index) const {
    const auto allIcons = icons();
    const bool hasIcon = index < allIcons.size() && index < std::uint32_t(team_.members_size());
    return hasIcon ? allIcons[index] : nullptr;
}

void BattleField::setTeam(const pb::entity::game::battle_data::Team& team) {
    team_ = team;
    refreshForActivatedIndex(kNoActiveHero);
    activeIndex_ = kNoActiveHero;
    for (std::uint32_t index = 0; HeroIcon* const heroIcon : icons()) {
        const bool hasHero = icon(index) != nullptr;
        heroIcon->setVisible(hasHero);
        if (hasHero) heroIcon->setHeroClassId(team_.members(int(index)).hero_class_id());
        ++index;
    }
}

void BattleField::refreshForActivatedIndex(std::uint32_t index) {
    if (index == kNoActiveHero) {
        // Keep `activeIndex_`, so that `onMotion` can still animate the icon of a hero who has just died.
        heroName_->setName("");
        qualityIcon_->setVisible(false);
        return;
    }
    if (!icon(index)) return;
    if (const auto fighter = fighterForClassId(team_.members(int(index)).hero_class_id())) {
        heroName_->setName(fighter->title, fighter->name, fighter->quality);
        qualityIcon_->setVisible(!fighter->isMonster);
        if (!fighter->isMonster) qualityIcon_->setQuality(fighter->quality);
    }
    activeIndex_ = index;
}

void BattleField::onHeroDead(std::uint32_t index) {
    HeroIcon* const deadHeroIcon = icon(index);
    if (!deadHeroIcon) return;
    if (index == activeIndex_) refreshForActivatedIndex(kNoActiveHero);
    deadHeroIcon->onDead();
}

void BattleField::onMotion(int type) {
    enum MotionType { kHit = 1, kAttack = 2 };
    HeroIcon* const activeHeroIcon = icon(activeIndex_);
    if (!activeHeroIcon) return;
    if (type == kHit) activeHeroIcon->onHit();
    if (type == kAttack) activeHeroIcon->onAttack();
}

void BattleField::onStatusChanged(std::uint32_t index, int attribute, int delta) {
    using Status = pb::entity::game::battle_data::Action::ModifyHeroStatusData;
    if (icon(index) && attribute == Status::HP) onHealthChanged(index, delta);
}

void BattleField::onHealthChanged(std::uint32_t index, int delta) {
    if (delta == 0) return;
    auto& member = *team_.mutable_members(int(index));
    const std::int64_t newHealth = std::int64_t(member.health()) + delta;
    member.set_health(std::uint32_t(std::clamp<std::int64_t>(newHealth, 0, member.max_health())));
    icon(index)->onHealthChanged(member.health(), member.max_health());
}

void BattleField::addPopupLabel(engine::Node* label, int index) {
    const HeroIcon* const heroIcon = index >= 0 ? icon(std::uint32_t(index)) : nullptr;
    if (!heroIcon) return;
    label->setPosition(heroIcon->position());
    addChild(label);
}

}  // namespace qorv::scene::battle_v2
