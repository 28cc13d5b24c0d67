#include "scene/battle/MainUi.h"

#include "Entity/Game/BattleData/Replay.pb.h"
#include "control/TouchPriority.h"
#include "utility/Logger.h"

namespace qorv::scene::battle {

using pb::entity::game::battle_data::Action_AddVisualEffectData;
using pb::entity::game::battle_data::Action_ModifyHeroStatusData;
using pb::entity::game::battle_data::Action_ModifyTeamStatusData;

LAYOUT_CLASS(MainUi);

namespace {

/// Binds the layout node `name` to a member that `MainUi` inherits from `SideView` through `Base`. `Base` is `LeftSide`
/// or `RightSide`.
template <class Base, class T>
Binding<MainUi>::Member row(const char* name, Owned<T> SideView::*member) {
    return {name, static_cast<Owned<T> Base::*>(member)};
}

}  // namespace

void MainUi::bind(Binding<MainUi>& b) {
#define MEMBERS_OF(Base, side)                                   \
    {row<Base>(side "MainGauge_", &SideView::mainGauge),         \
     row<Base>(side "FuryGauge_", &SideView::furyGauge),         \
     row<Base>(side "QualityIcon_", &SideView::qualityIcon),     \
     row<Base>(side "Queue_", &SideView::queue),                 \
     row<Base>(side "HeroAvatar1_", &SideView::heroAvatar1),     \
     row<Base>(side "HeroAvatar2_", &SideView::heroAvatar2),     \
     row<Base>(side "HeroName_", &SideView::heroName),           \
     row<Base>(side "VisualEffect1_", &SideView::visualEffect1), \
     row<Base>(side "VisualEffect2_", &SideView::visualEffect2), \
     row<Base>(side "VisualEffect3_", &SideView::visualEffect3), \
     row<Base>(side "FixedVisualEffect_", &SideView::fixedVisualEffect)}
    b.members(MEMBERS_OF(LeftSide, "left")).members(MEMBERS_OF(RightSide, "right"));
#undef MEMBERS_OF
    b.members({BOUND(scene_), BOUND(accelerateButton_), BOUND(quitButton_), BOUND(centerVisualEffect_),
               BOUND(restrainLabel_)});
    b.codes(&MainUi::buttonCallback, {{"onAccelerateButtonClicked", kAccelerate}, {"onQuitButtonClicked", kQuit}});
    b.embeds<RestrainLabel, control::QualityIcon, LeftMainGaugeControl, RightMainGaugeControl, FuryGaugeControl,
             control::NameLabel, LeftQueueControl, RightQueueControl, HeroAvatarControl,
             control::Buttons<kSceneButtons>>();
}

void MainUi::onLayoutLoaded() {
    initWidget(restrainLabel_);
    LeftSide::onLayoutLoaded();
    RightSide::onLayoutLoaded();
}

void MainUi::setReplay(const pb::entity::game::battle_data::Replay& replay) {
    scene_->setFrame(utility::Singleton<asset_mgr::SceneAvatarManager>::instance().avatarForId(replay.scene_id(), 0));
    LeftSide::setTeam(replay.left_hand_side());
    RightSide::setTeam(replay.right_hand_side());
}

SideView* MainUi::viewOf(Side side) {
    if (side == Side::kLeft) return static_cast<LeftSide*>(this);
    if (side == Side::kRight) return static_cast<RightSide*>(this);
    return nullptr;
}

SideView* MainUi::viewOf(Side side, std::int64_t index) {
    SideView* const view = viewOf(side);
    return view && view->has(index) ? view : nullptr;
}

void MainUi::onHeroActivated(Side side, int index) {
    SideView* const view = viewOf(side, index);
    if (!view) return;
    restrainLabel_->setVocation(side, view->vocationOf(index));
    view->activate(index);
}

void MainUi::onHeroDied(Side side, int index) {
    SideView* const view = viewOf(side, index);
    if (!view) return;
    if (view->isActive(index)) restrainLabel_->setVocation(side, 0);
    view->die(index);
}

void MainUi::onHeroDefendIn(Side side, int index) {
    SideView* const view = viewOf(side, index);
    if (!view || !view->isActive(index)) return;
    restrainLabel_->setVocation(side, view->vocationOf(index));
    view->defendIn(index);
}

void MainUi::onHeroDefendOut(Side side, int index) {
    SideView* const view = viewOf(side, index);
    if (view && view->isActive(index)) view->currentAvatar().playTimeline("defend_out");
}

void MainUi::onHeroAttackIn(Side side, int index) {
    SideView* const view = viewOf(side, index);
    if (!view) return;
    restrainLabel_->setVocation(side, view->vocationOf(index));
    view->attackIn(index);
}

void MainUi::onHeroAttackOut(Side side, int index) {
    SideView* const view = viewOf(side, index);
    if (!view) return;
    view->attackOut(index);
    restrainLabel_->setVocation(side, view->activeVocation());
}

void MainUi::onHeroStatusChanged(Side side, std::uint32_t target, int item, int delta) {
    SideView* const view = viewOf(side, target);
    if (!view) return;
    const int index = int(target);
    if (item == Action_ModifyHeroStatusData::HP) view->changeHealth(index, delta);
    if (item == Action_ModifyHeroStatusData::MP) view->changeMana(index, delta);
    if (item == Action_ModifyHeroStatusData::MAX_HP) view->changeMaxHealth(index, delta);
    if (item == Action_ModifyHeroStatusData::MAX_MP) view->changeMaxMana(index, delta);
}

void MainUi::onTeamStatusChanged(Side side, int item, int delta) {
    SideView* const view = viewOf(side);
    if (view && item == Action_ModifyTeamStatusData::FURY) view->changeFury(delta);
}

void MainUi::addAnimation(Side side, engine::Node* animation) {
    const SideView* const view = viewOf(side);
    engine::Node& place = view ? *view->visualEffect1 : *centerVisualEffect_;
    place.addChild(animation);
}

void MainUi::addMotion(Side side, int motion) {
    SideView* const view = viewOf(side);
    if (!view) return;
    if (motion == Action_AddVisualEffectData::SHAKE_BACK) return view->currentAvatar().playTimeline("shake_back");
    if (motion == Action_AddVisualEffectData::SHAKE_FRONT) return view->currentAvatar().playTimeline("shake_front");
    if (motion == Action_AddVisualEffectData::FLASH) return view->currentAvatar().playTimeline("flash");
    LOG_INFO("Unknown motion:%d", motion);
}

void MainUi::addPopupLabel(Side side, std::uint32_t target, PopupLabel* label, bool fixed) {
    if (side == Side::kCenter) return centerVisualEffect_->addChild(label);
    if (SideView* const view = viewOf(side, target)) view->addPopupLabel(int(target), label, fixed);
}

void MainUi::addSkillNameLabel(SkillNameLabel* label) { addChild(label); }

}  // namespace qorv::scene::battle
