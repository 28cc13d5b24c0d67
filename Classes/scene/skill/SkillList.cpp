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

std::pair<unsigned, int> levelAndQualityOf(const SkillDataPtr& skill) {
    return {skill->message().level(), skill->information().quality()};
}
bool isHigher(const SkillDataPtr& a, const SkillDataPtr& b) { return levelAndQualityOf(a) > levelAndQualityOf(b); }
bool isLower(const SkillDataPtr& a, const SkillDataPtr& b) { return levelAndQualityOf(a) < levelAndQualityOf(b); }

}  // namespace

// --- Row

void SkillListItemLayer::onLayoutLoaded() {
    initWearer();
    initWidget(levelLabel_, control::LevelLabel::kNormal, user_data::kMaxSkillLevel);
}

void SkillListItemLayer::setSkill(const SkillData& skill) {
    const auto& skillRow = skill.information();
    constexpr unsigned kSmallPicture = 0;
    control::showPicture(icon_.get(), control::displayDataOf(skillRow, kSmallPicture).picture);
    nameLabel_->setText(skillRow.name());
    qualityIcon_->setQuality(skillRow.quality());
    setLabel(manaLabel_.get(), skillRow.mana_cost());
    levelLabel_->setLevel(skill.message().level());
    const bool isForAllVocations = skillRow.vocation() == pb::entity::common::COMMON;
    vocationIcon_->setVisible(!isForAllVocations);
    vocationIcon_->setVocation(skillRow.vocation());
    effectLabel_->setText(skill.effectDescription());
    refreshUpgradeButton(skill.canUpgrade());
    showWearer(skill.heroEquipped().get());
}

void SkillListItemLayer::setItemState(Item::State state) {
    const bool isHighlighted = state != Item::kNormal;
    playTimelineOf(background_.get(), isHighlighted ? "selected" : "normal");
    levelLabel_->setHighlight(isHighlighted);
}

void SkillListItemLayer::setItemMode(control::tableview::OperationMode mode) {
    isClickable_ = mode == control::tableview::kClickable;
    refreshUpgradeButton(/*canUpgrade=*/true);  // `setSkill` is called next and hides the button if necessary
}

void SkillListItemLayer::refreshUpgradeButton(bool canUpgrade) {
    const bool isButtonVisible = isClickable_ && canUpgrade;
    synthetizeButton_->setVisible(isButtonVisible);
    synthetizeButtonLabel_->setVisible(isButtonVisible);
}

// --- List

void SkillListView::listAllSkills() {
    Skills skills = PlayerData::instance().acquiredSkills();
    std::stable_sort(skills.begin(), skills.end(), isHigher);
    setSkills(std::move(skills));
}

void SkillListView::listSkillForEquip(const user_data::HeroData& hero, SkillSlot slot) {
    Skills skills = hero.availableSkillsForSlot(slot);
    std::stable_sort(skills.begin(), skills.end(), isHigher);
    setSkills(std::move(skills));
}

void SkillListView::listSkillForSynthetize(const SkillData& skillToUpgrade, const Skills& selectedSkills) {
    Skills skills = skillToUpgrade.availableSkillsForUpgradeMaterial(selectedSkills);
    std::stable_sort(skills.begin(), skills.end(), isLower);
    skills.insert(skills.begin(), selectedSkills.begin(), selectedSkills.end());
    setSkills(std::move(skills));
    for (unsigned index = 0; index < selectedSkills.size(); ++index) select(index);
}

void SkillListView::setSkills(Skills skills) { setRows(std::make_shared<const Skills>(std::move(skills))); }

SkillDataPtr SkillListView::skillWithIndex(unsigned index) const {
    return index < rowCount() ? rows()->at(index) : nullptr;
}

unsigned SkillListView::firstUpgradableIndex() const {
    unsigned index = 0;
    while (index < rowCount() && !skillWithIndex(index)->canUpgrade()) ++index;
    return index;
}

engine::Node* SkillListView::firstUpgradeButton() const {
    const SkillListItemLayer* const row = visibleRow(firstUpgradableIndex());
    return row ? row->upgradeButton() : nullptr;
}

/// Tells the player that no more skills can be selected. The message box covers the whole screen, but is a child of
/// this smaller list, so it must be moved to the screen's origin.
void SkillListView::maxSelectionReached() {
    auto* const messageBox = showNotification(utility::localizedString("MAX_SELECTION_REACHED"));
    const engine::Point screenOrigin;
    if (messageBox) messageBox->setPosition(toNodeSpace(screenOrigin));
}

}  // namespace qorv::scene::skill
