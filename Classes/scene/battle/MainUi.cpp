/*
 * Connects the replay's events to the two halves of the battle screen. `MainUi` inherits the same
 * `SideView` members twice, through `LeftSide` and `RightSide`, and each handler first finds the
 * half that an event concerns. Events for the centre or for a hero that isn't in the team find no
 * half, and are then either ignored or shown in the centre. The handlers also keep the class
 * advantage display in step with the heroes currently facing each other. `setReplay` sets up both
 * teams, and the hero lookups depend on them.
 */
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
Binding<MainUi>::Member sideMember(const char* name, Owned<T> SideView::*member) {
    // `MainUi` contains two `SideView` bases, so a pointer to a `SideView` member can't be
    // converted to one of `MainUi` directly. Converting it to `Base` first states which of the two
    // is meant.
    return {name, static_cast<Owned<T> Base::*>(member)};
}

}  // namespace

void MainUi::bind(Binding<MainUi>& binding) {
    // Both sides have the same layout nodes. The names differ only in their prefix, for example `leftQueue_` and
    // `rightQueue_`.
#define SIDE_MEMBERS(Base, prefix)                                        \
    {sideMember<Base>(prefix "MainGauge_", &SideView::mainGauge),         \
     sideMember<Base>(prefix "FuryGauge_", &SideView::furyGauge),         \
     sideMember<Base>(prefix "QualityIcon_", &SideView::qualityIcon),     \
     sideMember<Base>(prefix "Queue_", &SideView::queue),                 \
     sideMember<Base>(prefix "HeroAvatar1_", &SideView::heroAvatar1),     \
     sideMember<Base>(prefix "HeroAvatar2_", &SideView::heroAvatar2),     \
     sideMember<Base>(prefix "HeroName_", &SideView::heroName),           \
     sideMember<Base>(prefix "VisualEffect1_", &SideView::visualEffect1), \
     sideMember<Base>(prefix "VisualEffect2_", &SideView::visualEffect2), \
     sideMember<Base>(prefix "VisualEffect3_", &SideView::visualEffect3), \
     sideMember<Base>(prefix "FixedVisualEffect_", &SideView::fixedVisualEffect)}
    // The macro joins the prefix and the rest by concatenating string literals, so "left" and
    // "Queue_" become "leftQueue_". A new member of `SideView` needs just one more line in the
    // macro to be bound on both sides.
    binding.members(SIDE_MEMBERS(LeftSide, "left")).members(SIDE_MEMBERS(RightSide, "right"));
#undef SIDE_MEMBERS
    binding.members({LAYOUT_MEMBER(scene_), LAYOUT_MEMBER(accelerateButton_), LAYOUT_MEMBER(quitButton_),
                     LAYOUT_MEMBER(centerVisualEffect_), LAYOUT_MEMBER(restrainLabel_)});
    // Both buttons share one callback and are told apart by the value passed to it. `Scene::init`
    // sets that callback and compares the value with the same constants.
    binding.buttonHandlers(&MainUi::buttonCallback,
                           {{"onAccelerateButtonClicked", kAccelerate}, {"onQuitButtonClicked", kQuit}});
    binding.widgetClasses<RestrainLabel, control::QualityIcon, LeftMainGaugeControl, RightMainGaugeControl,
                          FuryGaugeControl, control::NameLabel, LeftQueueControl, RightQueueControl, HeroAvatarControl,
                          control::Buttons<TouchPriority::kSceneButtons>>();
}

void MainUi::onLayoutLoaded() {
    initWidget(restrainLabel_);
    // Both bases have a method with this name, so each call has to be qualified; neither half is
    // set up otherwise.
    LeftSide::onLayoutLoaded();
    RightSide::onLayoutLoaded();
}

void MainUi::setReplay(const pb::entity::game::battle_data::Replay& replay) {
    constexpr unsigned kPictureCategory = 0;  // scene pictures have only one size
    scene_->setFrame(
        utility::Singleton<asset_mgr::SceneAvatarManager>::instance().avatarForId(replay.scene_id(), kPictureCategory));
    LeftSide::setTeam(replay.left_hand_side());
    RightSide::setTeam(replay.right_hand_side());
}

SideView* MainUi::findSideView(Side side) {
    // The cast selects the left or the right base. Returning `this` directly wouldn't compile, as
    // the conversion to `SideView` is ambiguous.
    if (side == Side::kLeft) return static_cast<LeftSide*>(this);
    if (side == Side::kRight) return static_cast<RightSide*>(this);
    // The centre has no team. Callers must expect null and either skip the event or use the
    // centre's own node.
    return nullptr;
}

SideView* MainUi::findSideViewOfHero(Side side, std::int64_t heroIndex) {
    SideView* const sideView = findSideView(side);
    // Checks the index as well as the side, so the handlers can pass it on to the half without
    // checking it again.
    return sideView && sideView->hasMember(heroIndex) ? sideView : nullptr;
}

void MainUi::onHeroActivated(Side side, int heroIndex) {
    SideView* const sideView = findSideViewOfHero(side, heroIndex);
    if (!sideView) return;
    restrainLabel_->setVocation(side, sideView->vocationOf(heroIndex));
    sideView->activateHero(heroIndex);
}

void MainUi::onHeroDied(Side side, int heroIndex) {
    SideView* const sideView = findSideViewOfHero(side, heroIndex);
    if (!sideView) return;
    constexpr int kNoVocation = 0;
    // Only the death of the active hero empties this side of the advantage display; another
    // member's death leaves it unchanged. The question is asked before `showHeroDeath`, so it
    // refers to the state before the death.
    if (sideView->isActive(heroIndex)) restrainLabel_->setVocation(side, kNoVocation);
    sideView->showHeroDeath(heroIndex);
}

void MainUi::onHeroDefendIn(Side side, int heroIndex) {
    SideView* const sideView = findSideViewOfHero(side, heroIndex);
    // Only the active hero can defend. Events for other members are dropped, both here and in
    // `onHeroDefendOut`.
    if (!sideView || !sideView->isActive(heroIndex)) return;
    restrainLabel_->setVocation(side, sideView->vocationOf(heroIndex));
    sideView->startDefence(heroIndex);
}

void MainUi::onHeroDefendOut(Side side, int heroIndex) {
    SideView* const sideView = findSideViewOfHero(side, heroIndex);
    if (sideView && sideView->isActive(heroIndex)) sideView->currentAvatar().playTimeline("defend_out");
}

void MainUi::onHeroAttackIn(Side side, int heroIndex) {
    SideView* const sideView = findSideViewOfHero(side, heroIndex);
    if (!sideView) return;
    // Unlike a defender, an attacker doesn't have to be the active hero, so the display switches
    // to the attacker's class for the duration of the attack.
    restrainLabel_->setVocation(side, sideView->vocationOf(heroIndex));
    sideView->joinAttack(heroIndex);
}

void MainUi::onHeroAttackOut(Side side, int heroIndex) {
    SideView* const sideView = findSideViewOfHero(side, heroIndex);
    if (!sideView) return;
    sideView->leaveAttack(heroIndex);
    // Goes back to the class of the active hero, which may differ from the one that just attacked.
    // This undoes the change made in `onHeroAttackIn`.
    restrainLabel_->setVocation(side, sideView->activeVocation());
}

void MainUi::onHeroStatusChanged(Side side, std::uint32_t heroIndex, int attribute, int delta) {
    SideView* const sideView = findSideViewOfHero(side, heroIndex);
    if (!sideView) return;
    const int index = int(heroIndex);
    // `delta` is a change and not a new value, so handling an event twice would count it twice.
    // Attributes other than these four have no effect here.
    if (attribute == Action_ModifyHeroStatusData::HP) sideView->changeHealth(index, delta);
    if (attribute == Action_ModifyHeroStatusData::MP) sideView->changeMana(index, delta);
    if (attribute == Action_ModifyHeroStatusData::MAX_HP) sideView->changeMaxHealth(index, delta);
    if (attribute == Action_ModifyHeroStatusData::MAX_MP) sideView->changeMaxMana(index, delta);
}

void MainUi::onTeamStatusChanged(Side side, int attribute, int delta) {
    SideView* const sideView = findSideView(side);
    // Fury belongs to the team as a whole, so no hero index is needed and only the side is looked
    // up.
    if (sideView && attribute == Action_ModifyTeamStatusData::FURY) sideView->changeFury(delta);
}

void MainUi::addAnimation(Side side, engine::Node* animation) {
    const SideView* const sideView = findSideView(side);
    // Without a half, which is the case for the centre, the animation goes to the node in the
    // middle of the screen.
    engine::Node& effectNode = sideView ? *sideView->visualEffect1 : *centerVisualEffect_;
    effectNode.addChild(animation);
}

void MainUi::addMotion(Side side, int motion) {
    SideView* const sideView = findSideView(side);
    if (!sideView) return;
    // Motions carry no hero index. They move whichever avatar is the current one on that side.
    HeroAvatarControl& avatar = sideView->currentAvatar();
    if (motion == Action_AddVisualEffectData::SHAKE_BACK) return avatar.playTimeline("shake_back");
    if (motion == Action_AddVisualEffectData::SHAKE_FRONT) return avatar.playTimeline("shake_front");
    if (motion == Action_AddVisualEffectData::FLASH) return avatar.playTimeline("flash");
    LOG_INFO("Unknown motion:%d", motion);
}

void MainUi::addPopupLabel(Side side, std::uint32_t heroIndex, PopupLabel* label, bool atFixedPosition) {
    // Handled before the lookup, which would find no half for the centre and drop the label.
    if (side == Side::kCenter) return centerVisualEffect_->addChild(label);
    SideView* const sideView = findSideViewOfHero(side, heroIndex);
    // A label for a hero who isn't in the team is never added to the scene, so its timeline
    // doesn't start.
    if (sideView) sideView->addPopupLabel(int(heroIndex), label, atFixedPosition);
}

// Added to the whole user interface and not to one half, since the label chooses its side through
// its own timeline.
void MainUi::addSkillNameLabel(SkillNameLabel* label) { addChild(label); }

}  // namespace qorv::scene::battle
