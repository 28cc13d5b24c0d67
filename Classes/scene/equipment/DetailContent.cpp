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

/// Shows an attribute with its value. If `isGiven` is false, shows dashes instead.
void showModifier(engine::TextLabel* title, engine::TextLabel* value, const EquipmentData::Modifier& modifier,
                  bool isGiven = true) {
    title->setText(isGiven ? utility::getStatusTitle(modifier.first) : "---");
    if (isGiven)
        setLabel(value, modifier.second, "+");
    else
        value->setText("---");
}

}  // namespace

void EquipmentIconLabel::setEquipmentInformation(const Equipment_Information* row) {
    control::showPicture(icon_.get(), row ? control::displayDataOf(*row, 0).picture : asset_mgr::AvatarWithScaling());
    label_->setText(row ? row->name() : "");
    const auto& player = user_data::PlayerData::instance();
    incompleteIcon_->setVisible(row && player.numberOfEquipmentsForClassId(row->equipment_class_id()) == 0);
}

void DetailContentPanel::setEquipment(const EquipmentData& equipment) {
    playTimeline("equipment");
    const auto base = equipment.baseModifier();
    showModifier(baseModifierTitleLabel_.get(), baseModifierValueLabel_.get(), base);

    const auto refined = utility::getValidStatusType(equipment.modifierFromRefining());
    const int value = utility::getStatusValue(equipment.modifier(), refined);
    showModifier(refineModifierTitleLabel_.get(), refineModifierValueLabel_.get(), {refined, value},
                 refined != base.first && value > 0);

    const auto ofSuit = equipment.suitModifiers();
    const bool isSuitActive = equipment.message().is_suit_active() && !ofSuit.empty();
    showModifier(suitTitleLabel_.get(), suitValueLabel_.get(), isSuitActive ? ofSuit.front() : base, isSuitActive);
    setClass(equipment);
}

void DetailContentPanel::setFragment(const user_data::EquipmentFragmentData& fragment) {
    playTimeline("fragment");
    setClass(fragment);
}

/// Shows the properties that a piece of equipment shares with its fragments.
template <class Data>
void DetailContentPanel::setClass(const Data& piece) {
    const auto& row = piece.information();
    descriptionLabel_->setText(row.description());
    highlightVocation(row.vocation());
    const bool isForOneVocation = control::timelineForVocation(row.vocation()) != nullptr;
    setRowVisible(*vocationRow_, isForOneVocation);
    setRowVisible(*suitRow_, row.suit_class_id() != 0);
    if (row.suit_class_id() == 0) return;
    const auto [first, second] = piece.suitParts();
    suitPartLabel1_->setEquipmentInformation(first.get());
    suitPartLabel2_->setEquipmentInformation(second.get());
    const control::DisplayData skill = control::displayDataOfSkill(piece.suitSkillClassId());
    suitSkillIcon_->show(skill.picture.first.get(), skill.name);
}

/// Shows or hides the row for the hero classes or for the equipment set. If the row is hidden, everything above it
/// moves down to close the gap.
void DetailContentPanel::setRowVisible(engine::Node& row, bool visible) {
    if (row.isVisible() == visible) return;
    row.setVisible(visible);
    const float rise = visible ? row.contentSize().height : -row.contentSize().height;
    infoRow_->setPosition(infoRow_->position() + engine::Point{0, rise});
    setContentSize({contentSize().width, contentSize().height + rise});
}

}  // namespace qorv::scene::equipment
