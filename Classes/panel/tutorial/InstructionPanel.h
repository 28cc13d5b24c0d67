// Popup that introduces a newly unlocked feature, with a picture and a particle effect.
#pragma once
#include "control/popup_panel/DefaultPanel.h"
#include "engine/Particles.h"
#include "engine/Sprite.h"

namespace qorv::panel::tutorial {

class InstructionUi : public control::popup_panel::PopupView<InstructionUi> {
public:
    enum CloseReason { kConfirmed = 10 };

    static constexpr auto kClass = "panel::tutorial::InstructionUi";
    static constexpr auto kLayout = "interface/%s/tutorial_panel/instruction_ui";
    static void bind(Binding<InstructionUi>& binding) {
        binding.members({LAYOUT_MEMBER(scene_), LAYOUT_MEMBER(particleSystem_)});
        binding.handlers({{"onConfirmButtonClicked", &InstructionUi::close}});
        binding.widgetClasses<control::Buttons<TouchPriority::kPopupControls>>();
    }
    /// Shows the picture for `feature`, which is a value of the enum `Feature`. If there is none, the layout's default
    /// picture stays visible.
    void setFeature(int feature);
    void onEnter() override;
    void onEnterTransitionFinished() override;

private:
    void close();
    Owned<engine::Sprite> scene_;
    Owned<engine::Particles> particleSystem_;
};

class InstructionPanel : public control::popup_panel::DefaultPanel<InstructionUi, TouchPriority::kPopups> {
public:
    using DefaultPanel::init;
    bool init(int feature);
};

}  // namespace qorv::panel::tutorial
