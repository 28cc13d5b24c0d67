#include "scene/skill/SkillList.h"

#include "control/DisplayData.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::scene::skill {

using control::tableview::Item;
using user_data::PlayerData;
using user_data::SkillData;

LAYOUT_CLASS(SkillListItemLayer);
LAYOUT_CLASS(SkillListView);

namespace {

std::pair<unsigned, int> rankOf(const SkillDataPtr& skill) {
    return {skill->message().level(), skill->information().quality()};
}
bool isHigher(const SkillDataPtr& a, const SkillDataPtr& b) { return rankOf(a) > rankOf(b); }
bool isLower(const SkillDataPtr& a, const SkillDataPtr& b) { return rankOf(a) < rankOf(b); }

}  // namespace

// --- Row

void SkillListItemLayer::onLayoutLoaded() {
    initWearer();
    initWidget(levelLabel_, control::LevelLabel::kNormal, user_data::kMaxSkillLevel);
}

void SkillListItemLayer::setSkill(const SkillData& skill) {
    const auto& row = skill.information();
    control::showPicture(icon_.get(), control::displayDataOf(row, 0).picture);
    nameLabel_->setText(row.name());
    qualityIcon_->setQuality(row.quality());
    setLabel(manaLabel_.get(), row.mana_cost());
    levelLabel_->setLevel(skill.message().level());
    vocationIcon_->setVisible(row.vocation() != pb::entity::common::COMMON);
    vocationIcon_->setVocation(row.vocation());
    effectLabel_->setText(skill.effectDescription());
    showUpgradeButton(skill.canUpgrade());
    showWearer(skill.heroEquipped().get());
}

void SkillListItemLayer::setItemState(Item::State state) {
    const bool isChosen = state != Item::kNormal;
    playTimelineOf(background_.get(), isChosen ? "selected" : "normal");
    levelLabel_->setHighlight(isChosen);
}

void SkillListItemLayer::setItemMode(control::tableview::OperationMode mode) {
    isClickable_ = mode == control::tableview::kClickable;
    showUpgradeButton(true);
}

void SkillListItemLayer::showUpgradeButton(bool canUpgrade) {
    synthetizeButton_->setVisible(isClickable_ && canUpgrade);
    synthetizeButtonLabel_->setVisible(isClickable_ && canUpgrade);
}

// --- List

void SkillListView::listAllSkills() {
    Skills skills = PlayerData::instance().acquiredSkills();
    std::stable_sort(skills.begin(), skills.end(), isHigher);
    list(std::move(skills));
}

void SkillListView::listSkillForEquip(const user_data::HeroData& hero, SkillSlot slot) {
    Skills skills = hero.availableSkillsForSlot(slot);
    std::stable_sort(skills.begin(), skills.end(), isHigher);
    list(std::move(skills));
}

void SkillListView::listSkillForSynthetize(const SkillData& skill, const Skills& chosen) {
    Skills skills = skill.availableSkillsForUpgradeMaterial(chosen);
    std::stable_sort(skills.begin(), skills.end(), isLower);
    skills.insert(skills.begin(), chosen.begin(), chosen.end());
    list(std::move(skills));
    for (unsigned index = 0; index < chosen.size(); ++index) select(index);
}

void SkillListView::list(Skills skills) { setRows(std::make_shared<const Skills>(std::move(skills))); }

SkillDataPtr SkillListView::skillWithIndex(unsigned index) const {
    return index < rowCount() ? rows()->at(index) : nullptr;
}

unsigned SkillListView::firstToUpgrade() const {
    unsigned index = 0;
    while (index < rowCount() && !skillWithIndex(index)->canUpgrade()) ++index;
    return index;
}

engine::Node* SkillListView::firstUpgradeButton() const {
    const SkillListItemLayer* const row = visibleRow(firstToUpgrade());
    return row ? row->upgradeButton() : nullptr;
}

/// Shows a message that no more skills can be selected. The message box covers the whole screen, but it is a child of
/// this smaller list. So it must be moved to the screen's origin.
void SkillListView::maxSelectionReached() {
    if (auto* const box = showNotification(utility::localizedString("MAX_SELECTION_REACHED")))
        box->setPosition(toNodeSpace(engine::Point()));
}

}  // namespace qorv::scene::skill
