#include "scene/battle/SideView.h"

#include <algorithm>
#include <iterator>

#include "Entity/Game/BattleData/Team.pb.h"
#include "scene/battle/Fighter.h"
#include "utility/Logger.h"

namespace qorv::scene::battle {

using asset_mgr::HeroAvatar;

LAYOUT_CLASS(HeroAvatarControl, "idle", "move_in", "move_out", "shake_front", "shake_back", "flash", "defend_in",
             "defend_out", "attack_out");

namespace {
asset_mgr::AvatarWithScaling avatarOf(std::uint32_t avatarClassId, HeroAvatar::Category category) {
    return utility::Singleton<asset_mgr::HeroAvatarManager>::instance().avatarForId(avatarClassId, category);
}
}  // namespace

void HeroAvatarControl::setAvatarClassId(std::uint32_t id) {
    const auto [frame, scale] = avatarOf(id, HeroAvatar::kInformation);
    for (engine::Sprite* const sprite : {avatar_.get(), effect_.get(), mask_.get()}) {
        sprite->setFrame(frame.get());
        sprite->setScale(scale);
    }
}

void SideView::onLayoutLoaded() {
    initWidget(mainGauge);
    initWidget(furyGauge);
    initWidget(queue);
    initWidget(heroAvatar1);
    initWidget(heroAvatar2);
    initWidget(heroName);
    qualityIcon->setVisible(false);
}

void SideView::setTeam(const pb::entity::game::battle_data::Team& team) {
    members_.clear();
    for (const auto& member : team.members()) {
        const auto index = int(members_.size());
        members_.push_back(
            {member.hero_class_id(), member.health(), member.max_health(), member.mana(), member.max_mana()});
        const auto fighter = fighterForClassId(member.hero_class_id());
        if (!fighter) continue;
        avatarOf(fighter->avatarClassId, HeroAvatar::kInformation);  // preload the hero's large picture
        QueueIcon* const icon = queue->icon(index);
        if (!icon) continue;
        icon->setHero(avatarOf(fighter->avatarClassId, HeroAvatar::kTiny));
        icon->showHealth(percentOf(member.health(), member.max_health()));
    }
    fury_ = team.fury();
    maxFury_ = team.max_fury();
    furyGauge->jumpTo(percentOf(fury_, maxFury_));
}

int SideView::vocationOf(int index) const {
    const auto fighter = fighterForClassId(members_[std::size_t(index)].classId);
    return fighter ? fighter->vocation : 0;
}

// --- Active heroes

void SideView::activateHero(int index) {
    LOG_INFO("Activate hero class_id:%u", memberAt(index).classId);
    // If another hero is still active, reuse that hero's `HeroAvatarControl`. Otherwise, use the next free one.
    const bool needsAvatar = activeIndex_ == kNoActiveHero;
    if (needsAvatar) usedAvatarCount_ = std::min(usedAvatarCount_ + 1, kMaxAvatars);
    activeIndex_ = index;
    showHeroOnCurrentAvatar(index);
    currentAvatar().playTimeline("move_in");
    queue->onActivated(index);
    const TeamMember& member = memberAt(index);
    mainGauge->health.animateTo(percentOf(member.health, member.maxHealth));
    mainGauge->mana.animateTo(percentOf(member.mana, member.maxMana));
}

void SideView::showHeroDeath(int index) {
    if (index == activeIndex_) {
        currentAvatar().playTimeline("move_out");
        activeIndex_ = kNoActiveHero;
        usedAvatarCount_ = std::max(usedAvatarCount_ - 1, 0);
        heroName->setName("");
        qualityIcon->setVisible(false);
    }
    queue->setState(index, QueueIcon::kDead);
}

void SideView::startDefence(int index) {
    showHeroOnCurrentAvatar(index);
    currentAvatar().playTimeline("defend_in");
}

void SideView::joinAttack(int index) {
    // Show the joining hero on the second avatar, so that the active hero stays visible on the first one.
    usedAvatarCount_ = std::min(usedAvatarCount_ + 1, kMaxAvatars);
    showHeroOnCurrentAvatar(index);
    currentAvatar().playTimeline("move_in");
    queue->setState(index, QueueIcon::kAttackIn);
}

void SideView::leaveAttack(int index) {
    currentAvatar().playTimeline("attack_out");
    queue->setState(index, QueueIcon::kAttackOut);
    usedAvatarCount_ = std::max(usedAvatarCount_ - 1, 0);
    if (activeIndex_ != kNoActiveHero) showNameAndQuality(activeIndex_);
}

void SideView::showNameAndQuality(int index) {
    const auto fighter = fighterForClassId(memberAt(index).classId);
    if (!fighter) return;
    qualityIcon->setVisible(!fighter->isMonster);
    if (!fighter->isMonster) qualityIcon->setQuality(fighter->quality);
    heroName->setName(fighter->title, fighter->name, fighter->quality);
}

void SideView::showHeroOnCurrentAvatar(int index) {
    showNameAndQuality(index);
    if (const auto fighter = fighterForClassId(memberAt(index).classId))
        currentAvatar().setAvatarClassId(fighter->avatarClassId);
}

// --- Health, mana and fury

void SideView::changeHealth(int index, int delta) {
    TeamMember& member = memberAt(index);
    // Only cap increases: health can already exceed its maximum, and a hit must not reduce it by more than `delta`.
    if (delta < 0) member.health = std::max<std::int64_t>(member.health + delta, 0);
    if (delta > 0) member.health = std::min(member.health + delta, member.maxHealth);
    const float percent = percentOf(member.health, member.maxHealth);
    if (QueueIcon* const icon = queue->icon(index)) icon->setHealth(percent);
    if (index == activeIndex_) mainGauge->health.jumpTo(percent);
}

void SideView::changeMana(int index, int delta) {
    TeamMember& member = memberAt(index);
    member.mana += delta;
    if (index == activeIndex_) mainGauge->mana.animateTo(percentOf(member.mana, member.maxMana));
}

void SideView::changeMaxHealth(int index, int delta) {
    TeamMember& member = memberAt(index);
    member.maxHealth += delta;
    if (index == activeIndex_) mainGauge->health.animateTo(percentOf(member.health, member.maxHealth));
}

void SideView::changeMaxMana(int index, int delta) {
    TeamMember& member = memberAt(index);
    member.maxMana += delta;
    if (index == activeIndex_) mainGauge->mana.animateTo(percentOf(member.mana, member.maxMana));
}

void SideView::changeFury(int delta) {
    fury_ += delta;
    furyGauge->animateTo(percentOf(fury_, maxFury_));
}

// --- Popup labels

void SideView::addPopupLabel(int index, PopupLabel* label, bool atFixedPosition) {
    if (index != activeIndex_) return queue->addPopupLabel(index, label);
    engine::Node& effectNode = atFixedPosition ? *fixedVisualEffect : nextEffectNode();
    effectNode.addChild(label);
}

engine::Node& SideView::nextEffectNode() {
    engine::Node* const effectNodes[] = {visualEffect1.get(), visualEffect2.get(), visualEffect3.get()};
    return *effectNodes[nextEffectIndex_++ % std::size(effectNodes)];
}

}  // namespace qorv::scene::battle
