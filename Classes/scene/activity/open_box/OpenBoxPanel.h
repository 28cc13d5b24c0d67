// The treasure chests activity (limited-time event): the player opens chests with keys, and can buy both.
#pragma once
#include "control/CurrencyLabels.h"
#include "panel/ItemPurchase.h"
#include "panel/opening_box/OpeningBoxPanel.h"
#include "scene/activity/HubPanel.h"
#include "scene/activity/open_box/InstructionPanel.h"
#include "scene/activity/open_box/TreasureBox.h"

namespace qorv::scene::activity::open_box {

class OpenBoxUi : public control::popup_panel::PopupView<OpenBoxUi>, public control::CurrencyLabels {
public:
    static constexpr auto kClass = "scene::activity::open_box::OpenBoxUi";
    static constexpr auto kLayout = "interface/%s/activity_scene/open_box/open_box_ui";
    static void bind(Binding<OpenBoxUi>& binding) {
        binding.members({LAYOUT_MEMBER(box1_), LAYOUT_MEMBER(box2_), LAYOUT_MEMBER(box3_), LAYOUT_MEMBER(box4_)});
        binding.buttonHandlers(&OpenBoxUi::closeWithReason, {{"onExitButtonClicked", 0}});
        binding.handlers({{"onInstructionButtonClicked", &OpenBoxUi::reportInstructionClick}});
        binding.widgetClasses<TreasureBox, control::Buttons<TouchPriority::kActivityButtons>>();
        bindCurrencyLabels(binding);
    }
    std::function<void()> instructionButtonCallback;

    void onLayoutLoaded();
    void refresh();
    /// Returns the chests in the order of `TreasureBoxType`, from wooden to golden.
    std::array<TreasureBox*, 4> boxes() const { return {box1_.get(), box2_.get(), box3_.get(), box4_.get()}; }

private:
    void reportInstructionClick() { safeCallFunction(instructionButtonCallback); }

    Owned<TreasureBox> box1_, box2_, box3_, box4_;
};

class OpenBoxPanel : public HubPanel<OpenBoxUi> {
public:
    bool init() override;
    void refresh() override { view()->refresh(); }

private:
    void onBoxButtonClicked(TreasureBoxType type, TreasureBoxButton button);
    void open(TreasureBoxType type, std::uint32_t count);

    Owned<panel::ItemPurchase> itemPurchase_;
    Owned<panel::opening_box::OpeningBoxPanel> openingBoxPanel_;
    Owned<InstructionPanel> instructionPanel_;
};

}  // namespace qorv::scene::activity::open_box
