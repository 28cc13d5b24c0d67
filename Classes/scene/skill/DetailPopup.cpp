#include "scene/skill/DetailPopup.h"

#include "Entity/Game/EventData/Feature.pb.h"
#include "panel/OpenFeature.h"
#include "scene/battle/EffectAnimations.h"
#include "user_data/PlayerData.h"

namespace qorv::scene::skill {

using user_data::PlayerData;
using user_data::SkillData;
using user_data::SkillFragmentData;
using Row = pb::entity::game::user_data::Skill_Information;

LAYOUT_CLASS(DetailContentPanel, "default", "fragment");
LAYOUT_CLASS(DetailUi, "enter_skill", "enter_fragment", "exit_skill", "exit_fragment");

// --- Page

void DetailContentPanel::setSkill(const SkillData& skill) {
    playTimeline("default");
    effectLabel_->setText(skill.effectDescription());
    showRow(skill.information());
}

void DetailContentPanel::setFragment(const SkillFragmentData& fragment) {
    playTimeline("fragment");
    showRow(fragment.information());
}

void DetailContentPanel::showRow(const Row& row) {
    descriptionLabel_->setText(row.description());
    highlightVocation(row.vocation());
    const bool suitsOneVocation = control::timelineForVocation(row.vocation()) != nullptr;
    vocationRow_->setVisible(suitsOneVocation);
}

// --- Popup

DetailUi::DetailUi() = default;
DetailUi::~DetailUi() = default;

void DetailUi::onLayoutLoaded() { initPossession(user_data::kMaxSkillLevel); }

void DetailUi::setSkill(const std::shared_ptr<SkillData>& skill, SkillSlot slot) {
    isFragment_ = false;
    skill_ = skill;
    slot_ = slot;
    showRow(skill->information());
    showLevel(skill->message().level());
    if (slot != SkillSlot()) setModifiable(slot == kSecondSlot || slot == kThirdSlot);
    synthetizeButton_->setVisible(slot != SkillSlot() ? slot != kSuitSlot : skill->canUpgrade());
    setEffect(skill->animationId());
    showPage(&DetailContentPanel::setSkill, *skill);
}

void DetailUi::setFragment(const std::shared_ptr<SkillFragmentData>& fragment) {
    isFragment_ = true;
    showRow(fragment->information());
    setEffect(fragment->animationId());
    showPage(&DetailContentPanel::setFragment, *fragment);
}

void DetailUi::showRow(const Row& row) {
    const auto stack = PlayerData::instance().skillFragmentForClassId(row.skill_class_id());
    showClass(row, row.skill_class_id(), row.is_suit(), stack ? stack->message().quantity() : 0);
    suitIcon()->setState(control::SuitIcon::kHighlight);
}

std::shared_ptr<SkillData> DetailUi::skill() const {
    const auto held = skill_.lock();
    const auto& player = PlayerData::instance();
    const auto isHeld = [&](const auto& list) { return player.skillForSkillId(list, held->key()) == held; };
    if (held && (isHeld(player.acquiredSkills()) || isHeld(player.hiddenSkills()))) return held;
    LOG_WARNING("can't lock weak_ptr for skill");
    return nullptr;
}

// --- Battle animation

void DetailUi::onEnter() {
    PossessionPopup::onEnter();
    rest();
}

void DetailUi::onExit() {
    // This call ends the animation, which schedules the next run. So `unschedule` must come last.
    PossessionPopup::onExit();
    effectNode_->removeAllChildren();
    unschedule(&DetailUi::scheduledAddSkillEffect);
}

void DetailUi::setEffect(std::uint32_t animationId) {
    if (animationId == animationId_) return;
    animationId_ = animationId;
    effectNode_->removeAllChildren();
    effect_ = uniqued_from_object(createNode<battle::AnimationNode>(animationId, battle::Side::kLeft));
    if (effect_) effect_->finishedCallback = [this](auto*) { rest(); };
    if (isRunning()) rest();
}

void DetailUi::rest() {
    constexpr float kSeconds = 1;
    scheduleOnce(&DetailUi::scheduledAddSkillEffect, kSeconds);
}

void DetailUi::scheduledAddSkillEffect(float) {
    if (effect_) effectNode_->addChild(effect_.get());
}

// --- Buttons

void DetailUi::onSynthetizeButtonClicked() {
    if (skill() && panel::isFeatureOpen(*this, pb::entity::game::event_data::SKILL_UPGRADE)) closeWithReason(kUpgrade);
}

void DetailUi::onAssembleButtonClicked() {
    assemble(PlayerData::instance().skillFragmentForClassId(classId()), kAssemble, "NOT_ENOUGH_SKILL_FRAGMENT");
}

void DetailUi::onSourceButtonClicked() {
    if (classId() != 0) showSource(panel::material_source::kSkill, classId());
}

}  // namespace qorv::scene::skill
