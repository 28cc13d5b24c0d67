#include "scene/equipment/DetailContent.h"

#include "control/DisplayData.h"
#include "control/Icons.h"
#include "user_data/PlayerData.h"
#include "utility/Labels.h"
#include "utility/StatusValues.h"

namespace qorv::scene::equipment {

using pb::entity::game::user_data::Equipment_Information;
using user_data::EquipmentData;

LAYOUT_CLASS(EquipmentIconLabel);
LAYOUT_CLASS(DetailContentPanel, "equipment", "fragment");

namespace {

void showModifier(engine::TextLabel* titleLabel, engine::TextLabel* valueLabel,
                  const EquipmentData::Modifier& modifier) {
    const auto& [attribute, value] = modifier;
    titleLabel->setText(utility::getStatusTitle(attribute));
    setLabel(valueLabel, value, "+");
}

void showNoModifier(engine::TextLabel* titleLabel, engine::TextLabel* valueLabel) {
    titleLabel->setText("---");
    valueLabel->setText("---");
}

}  // namespace

void EquipmentIconLabel::setEquipmentInformation(const Equipment_Information* row) {
    constexpr unsigned kSmallPicture = 0;
    control::showPicture(icon_.get(),
                         row ? control::displayDataOf(*row, kSmallPicture).picture : asset_mgr::AvatarWithScaling());
    label_->setText(row ? row->name() : "");
    const auto& player = user_data::PlayerData::instance();
    const bool isMissing = row && player.numberOfEquipmentsForClassId(row->equipment_class_id()) == 0;
    incompleteIcon_->setVisible(isMissing);
}

void DetailContentPanel::setEquipment(const EquipmentData& equipment) {
    playTimeline("equipment");
    const EquipmentData::Modifier baseModifier = equipment.baseModifier();
    showModifier(baseModifierTitleLabel_.get(), baseModifierValueLabel_.get(), baseModifier);

    const auto refinedAttribute = utility::getValidStatusType(equipment.modifierFromRefining());
    const int refinedValue = utility::getStatusValue(equipment.modifier(), refinedAttribute);
    // If refining improves the base attribute, don't show the improvement separately: the value of the base attribute
    // already includes it.
    if (refinedAttribute != baseModifier.first && refinedValue > 0)
        showModifier(refineModifierTitleLabel_.get(), refineModifierValueLabel_.get(),
                     {refinedAttribute, refinedValue});
    else
        showNoModifier(refineModifierTitleLabel_.get(), refineModifierValueLabel_.get());

    // The page only has room for one of the equipment set's modifiers.
    const std::vector<EquipmentData::Modifier> suitModifiers = equipment.suitModifiers();
    if (equipment.message().is_suit_active() && !suitModifiers.empty())
        showModifier(suitTitleLabel_.get(), suitValueLabel_.get(), suitModifiers.front());
    else
        showNoModifier(suitTitleLabel_.get(), suitValueLabel_.get());
    showCommonProperties(equipment);
}

void DetailContentPanel::setFragment(const user_data::EquipmentFragmentData& fragment) {
    playTimeline("fragment");
    showCommonProperties(fragment);
}

/// Shows the properties that a piece of equipment shares with its fragments.
template <class Data>
void DetailContentPanel::showCommonProperties(const Data& equipmentOrFragment) {
    const auto& row = equipmentOrFragment.information();
    descriptionLabel_->setText(row.description());
    highlightVocation(row.vocation());
    const bool isForOneVocation = control::timelineForVocation(row.vocation()) != nullptr;
    setRowVisible(*vocationRow_, isForOneVocation);
    setRowVisible(*suitRow_, row.suit_class_id() != 0);
    if (row.suit_class_id() == 0) return;
    const auto [firstPart, secondPart] = equipmentOrFragment.suitParts();
    suitPartLabel1_->setEquipmentInformation(firstPart.get());
    suitPartLabel2_->setEquipmentInformation(secondPart.get());
    const control::DisplayData suitSkill = control::displayDataOfSkill(equipmentOrFragment.suitSkillClassId());
    suitSkillIcon_->show(suitSkill.picture.first.get(), suitSkill.name);
}

/// Shows or hides the row for the hero classes or for the equipment set. If the row is hidden, everything above it
/// moves down to close the gap.
void DetailContentPanel::setRowVisible(engine::Node& row, bool visible) {
    if (row.isVisible() == visible) return;
    row.setVisible(visible);
    const float heightIncrease = visible ? row.contentSize().height : -row.contentSize().height;
    infoRow_->setPosition(infoRow_->position() + engine::Point{0, heightIncrease});
    setContentSize({contentSize().width, contentSize().height + heightIncrease});
}

}  // namespace qorv::scene::equipment
