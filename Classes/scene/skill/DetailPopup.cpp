#include "scene/skill/DetailPopup.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "panel/FeatureCheck.h"
#include "scene/battle/EffectAnimations.h"
#include "user_data/PlayerData.h"

namespace qorv::scene::skill {

using user_data::PlayerData;
using user_data::SkillData;
using user_data::SkillFragmentData;
using SkillRow = pb::entity::game::user_data::Skill_Information;  // entry of the game's skill table

LAYOUT_CLASS(DetailContentPanel, "default", "fragment");
LAYOUT_CLASS(DetailUi, "enter_skill", "enter_fragment", "exit_skill", "exit_fragment");

// --- Page

void DetailContentPanel::setSkill(const SkillData& skill) {
    playTimeline("default");
    effectLabel_->setText(skill.effectDescription());
    showDescriptionAndVocation(skill.information());
}

void DetailContentPanel::setFragment(const SkillFragmentData& fragment) {
    playTimeline("fragment");
    showDescriptionAndVocation(fragment.information());
}

void DetailContentPanel::showDescriptionAndVocation(const SkillRow& skillRow) {
    descriptionLabel_->setText(skillRow.description());
    highlightVocation(skillRow.vocation());
    const bool isForOneVocation = control::timelineForVocation(skillRow.vocation()) != nullptr;
    vocationRow_->setVisible(isForOneVocation);
}

// --- Popup

DetailUi::DetailUi() = default;
DetailUi::~DetailUi() = default;

void DetailUi::onLayoutLoaded() { initPossession(user_data::kMaxSkillLevel); }

void DetailUi::setSkill(const std::shared_ptr<SkillData>& skill, SkillSlot slot) {
    isFragment_ = false;
    skill_ = skill;
    slot_ = slot;
    showHeading(skill->information());
    showLevel(skill->message().level());
    const bool isInSlot = slot != SkillSlot();
    // The other two slots contain the hero's talent and the skill of the equipment set, which the player can't replace.
    const bool canReplaceSkill = slot == kSecondSlot || slot == kThirdSlot;
    if (isInSlot) setModifiable(canReplaceSkill);
    // If a hero uses the skill, show the upgrade button even at the maximum level, except for the skill of an equipment
    // set, which can never be upgraded.
    const bool hasUpgradeButton = isInSlot ? slot != kSuitSlot : skill->canUpgrade();
    synthetizeButton_->setVisible(hasUpgradeButton);
    setEffectAnimation(skill->animationId());
    showPage(&DetailContentPanel::setSkill, *skill);
}

void DetailUi::setFragment(const std::shared_ptr<SkillFragmentData>& fragment) {
    isFragment_ = true;
    showHeading(fragment->information());
    setEffectAnimation(fragment->animationId());
    showPage(&DetailContentPanel::setFragment, *fragment);
}

void DetailUi::showHeading(const SkillRow& skillRow) {
    const auto fragments = PlayerData::instance().skillFragmentForClassId(skillRow.skill_class_id());
    const std::uint32_t fragmentCount = fragments ? fragments->message().quantity() : 0;
    showCommonData(skillRow, skillRow.skill_class_id(), skillRow.is_suit(), fragmentCount);
    suitIcon()->setState(control::SuitIcon::kHighlight);
}

std::shared_ptr<SkillData> DetailUi::skill() const {
    // Also check the player's data, because a visible list can keep the skill alive after an upgrade has consumed it.
    const auto skill = skill_.lock();
    const auto& player = PlayerData::instance();
    const auto isInList = [&](const auto& list) { return player.skillForSkillId(list, skill->key()) == skill; };
    const bool isOwned = skill && (isInList(player.acquiredSkills()) || isInList(player.hiddenSkills()));
    if (isOwned) return skill;
    LOG_WARNING("can't lock weak_ptr for skill");
    return nullptr;
}

// --- Battle animation

void DetailUi::onEnter() {
    PossessionPopup::onEnter();
    scheduleNextEffect();
}

void DetailUi::onExit() {
    // Call `unschedule` last, because `onExit` ends the animation, which schedules its next repetition.
    PossessionPopup::onExit();
    effectNode_->removeAllChildren();
    unschedule(&DetailUi::scheduledAddSkillEffect);
}

void DetailUi::setEffectAnimation(std::uint32_t animationId) {
    if (animationId == animationId_) return;
    animationId_ = animationId;
    effectNode_->removeAllChildren();
    effect_ = uniqued_from_object(createNode<battle::AnimationNode>(animationId, battle::Side::kLeft));
    if (effect_) effect_->finishedCallback = [this](auto*) { scheduleNextEffect(); };
    if (isOnScreen()) scheduleNextEffect();
}

void DetailUi::scheduleNextEffect() {
    constexpr float kPauseSeconds = 1;
    scheduleOnce(&DetailUi::scheduledAddSkillEffect, kPauseSeconds);
}

void DetailUi::scheduledAddSkillEffect(float) {
    if (effect_) effectNode_->addChild(effect_.get());
}

// --- Buttons

void DetailUi::onSynthetizeButtonClicked() {
    const bool isSkillOwned = skill() != nullptr;
    if (isSkillOwned && panel::checkFeatureUnlocked(*this, pb::entity::game::event_data::SKILL_UPGRADE))
        closeWithReason(kUpgrade);
}

void DetailUi::onAssembleButtonClicked() {
    closeToAssemble(PlayerData::instance().skillFragmentForClassId(classId()), kAssemble, "NOT_ENOUGH_SKILL_FRAGMENT");
}

void DetailUi::onSourceButtonClicked() {
    if (classId() != 0) showSource(panel::material_source::kSkill, classId());
}

}  // namespace qorv::scene::skill
