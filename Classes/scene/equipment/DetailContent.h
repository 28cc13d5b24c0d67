// Content of the popups for equipment and equipment fragments: attributes, the equipment set, and the hero classes that
// can use the equipment.
#pragma once
#include "control/Decorations.h"
#include "control/VocationIcons.h"
#include "user_data/EquipmentData.h"

namespace qorv::scene::equipment {

/// Icon and name of one piece in an equipment set. Pieces that the player doesn't own are marked.
class EquipmentIconLabel : public LayoutWidget<EquipmentIconLabel, engine::Sprite> {
public:
    static constexpr auto kClass = "scene::equipment::EquipmentIconLabel";
    static void bind(Binding<EquipmentIconLabel>& binding) {
        binding.members({LAYOUT_MEMBER(icon_), LAYOUT_MEMBER(incompleteIcon_), LAYOUT_MEMBER(label_)});
    }
    /// `row` is null if the game's tables don't contain the piece.
    void setEquipmentInformation(const pb::entity::game::user_data::Equipment_Information* row);

private:
    Owned<engine::Sprite> icon_;
    Owned<engine::Sprite> incompleteIcon_;
    Owned<engine::TextLabel> label_;
};

/// Scrollable page with the details of a piece of equipment or of its fragments. Its height varies, so callers must
/// update the scroll view after each change.
class DetailContentPanel : public LayoutWidget<DetailContentPanel, engine::Layer>, public control::VocationIcons {
public:
    static constexpr auto kClass = "scene::equipment::DetailContentPanel";
    static void bind(Binding<DetailContentPanel>& binding) {
        binding.members({LAYOUT_MEMBER(infoRow_), LAYOUT_MEMBER(vocationRow_), LAYOUT_MEMBER(suitRow_),
                         LAYOUT_MEMBER(baseModifierTitleLabel_), LAYOUT_MEMBER(baseModifierValueLabel_),
                         LAYOUT_MEMBER(refineModifierTitleLabel_), LAYOUT_MEMBER(refineModifierValueLabel_),
                         LAYOUT_MEMBER(suitTitleLabel_), LAYOUT_MEMBER(suitValueLabel_), LAYOUT_MEMBER(suitPartLabel1_),
                         LAYOUT_MEMBER(suitPartLabel2_), LAYOUT_MEMBER(suitSkillIcon_),
                         LAYOUT_MEMBER(descriptionLabel_)});
        bindVocationIcons(binding, {"soldierIcon_", "mageIcon_", "assassinIcon_", "barbarianIcon_", "hunterIcon_"});
        binding.widgetClasses<EquipmentIconLabel, control::IconLabel>();
    }
    void onLayoutLoaded() { highlightVocation(0); }

    void setEquipment(const user_data::EquipmentData& equipment);
    void setFragment(const user_data::EquipmentFragmentData& fragment);

private:
    template <class Data>
    void showCommonProperties(const Data& equipmentOrFragment);
    void setRowVisible(engine::Node& row, bool visible);

    Owned<engine::Node> infoRow_, suitRow_;
    Owned<engine::Node> vocationRow_;  // the bottom part of `infoRow_`
    Owned<engine::TextLabel> baseModifierTitleLabel_, baseModifierValueLabel_;
    Owned<engine::TextLabel> refineModifierTitleLabel_, refineModifierValueLabel_;
    Owned<engine::TextLabel> suitTitleLabel_, suitValueLabel_;
    Owned<EquipmentIconLabel> suitPartLabel1_, suitPartLabel2_;
    Owned<control::IconLabel> suitSkillIcon_;
    Owned<engine::TextLabel> descriptionLabel_;
};

}  // namespace qorv::scene::equipment
