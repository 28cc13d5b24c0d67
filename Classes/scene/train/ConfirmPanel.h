// Popup that shows the result of a training session and asks whether the player accepts it.
#pragma once
#include "control/NumberLabels.h"
#include "control/popup_panel/DefaultPanel.h"
#include "scene/train/Attributes.h"

namespace qorv::pb::entity::game::user_data {
class HeroDevelopOutputData;
}

namespace qorv::scene::train {

enum ConfirmPanelCloseReason { kCancelled, kAccepted };

class ConfirmUi : public control::popup_panel::PopupView<ConfirmUi> {
public:
    using Result = pb::entity::game::user_data::HeroDevelopOutputData;

    static constexpr auto kClass = "panel::train::ConfirmUi";
    static constexpr auto kLayout = "interface/%s/train_scene/confirm_ui";
    static void bind(Binding<ConfirmUi>& binding) {
        binding.members({LAYOUT_MEMBER(label1_), LAYOUT_MEMBER(label2_), LAYOUT_MEMBER(label3_), LAYOUT_MEMBER(label4_),
                         LAYOUT_MEMBER(label5_), LAYOUT_MEMBER(label6_)});
        binding.buttonHandlers(&ConfirmUi::closeWithReason,
                               {{"onAcceptButtonClicked", kAccepted}, {"onCancelButtonClicked", kCancelled}});
        binding.widgetClasses<control::ValueChangingLabel, control::Buttons<TouchPriority::kPopupControls>>();
    }
    /// Shows the hero's current attributes, except mana, and how the training changes them.
    void setResultForHero(const Result& result, const HeroStatus& status);

private:
    void setStatusLabel(pb::entity::common::StatusType type, std::uint32_t currentValue, const Result& result);

    // Labels in the order of the attribute types.
    Owned<control::ValueChangingLabel> label1_, label2_, label3_, label4_, label5_, label6_;
};
using ConfirmPanel = control::popup_panel::DefaultPanel<ConfirmUi, TouchPriority::kPopups>;

}  // namespace qorv::scene::train
