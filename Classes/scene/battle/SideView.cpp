#include "scene/battle/SideView.h"

#include <algorithm>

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
    team_.clear();
    for (const auto& one : team.members()) {
        const int index = int(team_.size());
        team_.push_back({one.hero_class_id(), one.health(), one.max_health(), one.mana(), one.max_mana()});
        const auto fighter = fighterForClassId(one.hero_class_id());
        if (!fighter) continue;
        avatarOf(fighter->avatarClassId, HeroAvatar::kInformation);  // preload the hero's large picture
        QueueIcon* const icon = queue->icon(index);
        if (!icon) continue;
        icon->setHero(avatarOf(fighter->avatarClassId, HeroAvatar::kTiny));
        icon->showHealth(percentOf(one.health(), one.max_health()));
    }
    fury_ = team.fury();
    maxFury_ = team.max_fury();
    furyGauge->jumpTo(percentOf(fury_, maxFury_));
}

int SideView::vocationOf(int index) const {
    const auto fighter = fighterForClassId(team_[std::size_t(index)].classId);
    return fighter ? fighter->vocation : 0;
}

// --- Active heroes

void SideView::activate(int index) {
    LOG_INFO("Activate hero class_id:%u", member(index).classId);
    if (active_ == kNobody) avatars_ = std::min(avatars_ + 1, 2);
    active_ = index;
    showOnCurrentAvatar(index);
    currentAvatar().playTimeline("move_in");
    queue->onActivated(index);
    const Member& one = member(index);
    mainGauge->health.moveTo(percentOf(one.health, one.maxHealth));
    mainGauge->mana.moveTo(percentOf(one.mana, one.maxMana));
}

void SideView::die(int index) {
    if (index == active_) {
        currentAvatar().playTimeline("move_out");
        active_ = kNobody;
        avatars_ = std::max(avatars_ - 1, 0);
        heroName->setName("");
        qualityIcon->setVisible(false);
    }
    queue->setState(index, QueueIcon::kDead);
}

void SideView::defendIn(int index) {
    showOnCurrentAvatar(index);
    currentAvatar().playTimeline("defend_in");
}

void SideView::attackIn(int index) {
    avatars_ = std::min(avatars_ + 1, 2);
    showOnCurrentAvatar(index);
    currentAvatar().playTimeline("move_in");
    queue->setState(index, QueueIcon::kAttackIn);
}

void SideView::attackOut(int index) {
    currentAvatar().playTimeline("attack_out");
    queue->setState(index, QueueIcon::kAttackOut);
    avatars_ = std::max(avatars_ - 1, 0);
    if (active_ != kNobody) showName(active_);
}

void SideView::showName(int index) {
    const auto fighter = fighterForClassId(member(index).classId);
    if (!fighter) return;
    qualityIcon->setVisible(!fighter->isMonster);
    if (!fighter->isMonster) qualityIcon->setQuality(fighter->quality);
    heroName->setName(fighter->title, fighter->name, fighter->quality);
}

void SideView::showOnCurrentAvatar(int index) {
    showName(index);
    if (const auto fighter = fighterForClassId(member(index).classId))
        currentAvatar().setAvatarClassId(fighter->avatarClassId);
}

// --- Health, mana and fury

void SideView::changeHealth(int index, int delta) {
    Member& one = member(index);
    if (delta < 0) one.health = std::max<std::int64_t>(one.health + delta, 0);
    if (delta > 0) one.health = std::min(one.health + delta, one.maxHealth);
    const float percent = percentOf(one.health, one.maxHealth);
    if (QueueIcon* const icon = queue->icon(index)) icon->setHealth(percent);
    if (index == active_) mainGauge->health.jumpTo(percent);
}

void SideView::changeMana(int index, int delta) {
    Member& one = member(index);
    one.mana += delta;
    if (index == active_) mainGauge->mana.moveTo(percentOf(one.mana, one.maxMana));
}

void SideView::changeMaxHealth(int index, int delta) {
    Member& one = member(index);
    one.maxHealth += delta;
    if (index == active_) mainGauge->health.moveTo(percentOf(one.health, one.maxHealth));
}

void SideView::changeMaxMana(int index, int delta) {
    member(index).maxMana += delta;
    changeMana(index, 0);
}

void SideView::changeFury(int delta) {
    fury_ += delta;
    furyGauge->moveTo(percentOf(fury_, maxFury_));
}

// --- Popup labels

void SideView::addPopupLabel(int index, PopupLabel* label, bool fixed) {
    if (index != active_) return queue->addPopupLabel(index, label);
    engine::Node& place = fixed ? *fixedVisualEffect : nextVisualNode();
    place.addChild(label);
}

engine::Node& SideView::nextVisualNode() {
    engine::Node* const nodes[] = {visualEffect1.get(), visualEffect2.get(), visualEffect3.get()};
    return *nodes[nextEffect_++ % 3];
}

}  // namespace qorv::scene::battle
