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
    frame_->playTimeline(control::timelineForQuality(fighter->isMonster ? fighter->rank : fighter->quality));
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
    refreshForActivatedIndex(kNobody);
}

std::array<HeroIcon*, 5> BattleField::icons() const {
    return {heroIcon1_.get(), heroIcon2_.get(), heroIcon3_.get(), heroIcon4_.get(), heroIcon5_.get()};
}

HeroIcon* BattleField::icon(std::uint32_t index) const {
    const auto all = icons();
    return index < all.size() && index < std::uint32_t(team_.members_size()) ? all[index] : nullptr;
}

void BattleField::setTeam(const pb::entity::game::battle_data::Team& team) {
    team_ = team;
    refreshForActivatedIndex(kNobody);
    activated_ = kNobody;
    for (std::uint32_t index = 0; HeroIcon* const place : icons()) {
        const bool used = icon(index) != nullptr;
        place->setVisible(used);
        if (used) place->setHeroClassId(team_.members(int(index)).hero_class_id());
        ++index;
    }
}

void BattleField::refreshForActivatedIndex(std::uint32_t index) {
    if (index == kNobody) {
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
    activated_ = index;
}

void BattleField::onHeroDead(std::uint32_t index) {
    HeroIcon* const dead = icon(index);
    if (!dead) return;
    if (index == activated_) refreshForActivatedIndex(kNobody);
    dead->onDead();
}

void BattleField::onMotion(int type) {
    enum { kHit = 1, kAttack = 2 };
    HeroIcon* const active = icon(activated_);
    if (!active) return;
    if (type == kHit) active->onHit();
    if (type == kAttack) active->onAttack();
}

void BattleField::onStatusChanged(std::uint32_t index, int item, int delta) {
    using Status = pb::entity::game::battle_data::Action::ModifyHeroStatusData;
    if (icon(index) && item == Status::HP) onHealthChanged(index, delta);
}

void BattleField::onHealthChanged(std::uint32_t index, int delta) {
    if (delta == 0) return;
    auto& member = *team_.mutable_members(int(index));
    const std::int64_t health = std::int64_t(member.health()) + delta;
    member.set_health(std::uint32_t(std::clamp<std::int64_t>(health, 0, member.max_health())));
    icon(index)->onHealthChanged(member.health(), member.max_health());
}

void BattleField::addPopupLabel(engine::Node* label, int index) {
    const HeroIcon* const below = index >= 0 ? icon(std::uint32_t(index)) : nullptr;
    if (!below) return;
    label->setPosition(below->position());
    addChild(label);
}

}  // namespace qorv::scene::battle_v2
