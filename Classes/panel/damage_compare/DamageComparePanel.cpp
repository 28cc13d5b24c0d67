#include "panel/damage_compare/DamageComparePanel.h"

#include "Entity/Game/BattleData/Replay.pb.h"
#include "asset_mgr/Avatars.h"
#include "control/DisplayData.h"
#include "control/SpriteReplacements.h"
#include "scene/battle/Fighter.h"
#include "user_data/ReplayData.h"
#include "utility/Labels.h"

namespace qorv::panel::damage_compare {

using pb::entity::game::battle_data::Result_HeroDamage;
using user_data::ReplayData;

LAYOUT_CLASS_OF("damage_item_l", HeroListItem<kLeft>);
LAYOUT_CLASS_OF("damage_item_r", HeroListItem<kRight>);
LAYOUT_CLASS(LeftHeroListView);
LAYOUT_CLASS(RightHeroListView);
LAYOUT_CLASS(DamageCompareUi);

// --- HeroListItemLayer

void HeroListItemLayer::onLayoutLoaded() {
    initWidget(surmountRating_);
    initWidget(nameLabel_);
    initWidget(number_, 0);
    damageBar_ = control::replaceByProgressBar(progressBar_.get());
}

void HeroListItemLayer::setHeroDamageForIndex(const Result_HeroDamage& damage, unsigned index, unsigned teamSize,
                                              std::uint32_t maxDamage) {
    number_->setNumber(index);
    surmountRating_->setRating(damage.surmount_level());
    // Despite its name, `avatar_class_id` contains the class ID of the hero or monster.
    const auto fighter = scene::battle::fighterForClassId(damage.avatar_class_id());
    const std::uint32_t avatarId = fighter ? fighter->avatarClassId : 0;
    auto& avatars = utility::Singleton<asset_mgr::HeroAvatarManager>::instance();
    control::showPicture(icon_.get(), avatars.avatarForId(avatarId, asset_mgr::HeroAvatar::kList));
    const bool isHero = damage.has_quality();  // monsters have no title and no quality
    if (isHero)
        nameLabel_->setName(damage.title(), damage.name(), damage.quality());
    else
        nameLabel_->setName(damage.name());
    // The first hero of a team is its pioneer, the last one its leader.
    pioneerNode_->setVisible(index == 0);
    leaderNode_->setVisible(index + 1 == teamSize);
    const float damageRatio = maxDamage > 0 ? float(damage.damage_cause()) / float(maxDamage) : 0;
    damageBar_->setPercentage(damageRatio * 100);
    setLabel(damageValueLabel_.get(), damage.damage_cause());
}

// --- HeroListView

namespace {

const ReplayData::Damages& damagesOf(const ReplayData& replay, ViewSide side) {
    const auto& result = replay.replay->result();
    return side == kLeft ? result.attacker_damage() : result.defender_damage();
}

}  // namespace

template <ViewSide kSide>
void HeroListView<kSide>::setReplayData(std::shared_ptr<const ReplayData> replay) {
    replay_ = std::move(replay);
    maxDamage_ = replay_->maximumDamage();
    LOG_INFO("Number of damages:%u", rowCount());
    this->reloadData();
}

template <ViewSide kSide>
unsigned HeroListView<kSide>::rowCount() const {
    return replay_ ? unsigned(damagesOf(*replay_, kSide).size()) : 0;
}

template <ViewSide kSide>
void HeroListView<kSide>::showRow(HeroListItem<kSide>& row, unsigned index) {
    row.setHeroDamageForIndex(damagesOf(*replay_, kSide)[int(index)], index, rowCount(), maxDamage_);
}

// --- DamageCompareUi

void DamageCompareUi::bind(Binding<DamageCompareUi>& binding) {
    binding.members({LAYOUT_MEMBER(leftHeroListView_), LAYOUT_MEMBER(rightHeroListView_)});
    binding.buttonHandlersWithoutSound(&DamageCompareUi::closeWithReason, {{"onExitButtonClicked", kAnyReason}});
    binding.widgetClasses<LeftHeroListView, RightHeroListView, control::Buttons<TouchPriority::kPopupControls>>();
}

void DamageCompareUi::onLayoutLoaded() {
    initWidget(leftHeroListView_);
    initWidget(rightHeroListView_);
    leftHeroListView_->setOperationMode(control::tableview::kList);
    rightHeroListView_->setOperationMode(control::tableview::kList);
}

void DamageCompareUi::setReplayData(const std::shared_ptr<const ReplayData>& replay) {
    leftHeroListView_->setReplayData(replay);
    rightHeroListView_->setReplayData(replay);
}

bool DamageComparePanel::init(const std::shared_ptr<const ReplayData>& replay) {
    if (!DefaultPanel::init()) return false;
    view()->setReplayData(replay);
    return true;
}

}  // namespace qorv::panel::damage_compare
