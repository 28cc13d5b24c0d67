// Popup for a player who has run out of energy or morale. Offers to restore it with an item or with diamonds, or to go
// to a part of the game that doesn't need it. The popup only reports the player's choice as its close reason; the
// calling code must carry it out.
#pragma once
#include <cstdint>

#include "control/popup_panel/DefaultPanel.h"
#include "engine/Sprite.h"
#include "engine/Text.h"
#include "panel/message_box/PopupWithMessageBoxes.h"

namespace qorv::panel::recover {

enum RecoverType { kEnergy, kMorale };
enum PanelCloseReason { kExit, kGoElsewhere, kPayDiamonds, kUseItem };

class RecoverUi : public message_box::PopupWithMessageBoxes<RecoverUi> {
public:
    static constexpr auto kClass = "panel::recover::RecoverUi";
    static constexpr auto kLayout = "interface/%s/recover_panel/recover_ui";
    static void bind(Binding<RecoverUi>& binding) {
        binding.members({LAYOUT_MEMBER(actionButton_), LAYOUT_MEMBER(recoverButton_), LAYOUT_MEMBER(priceLabel_),
                         LAYOUT_MEMBER(statusLabel_), LAYOUT_MEMBER(vipStatusLabel_), LAYOUT_MEMBER(titleLabel_),
                         LAYOUT_MEMBER(icon_)});
        binding.handlers(
            {{"onActionButtonClicked", &RecoverUi::goElsewhere}, {"onRecoverButtonClicked", &RecoverUi::recover}});
        binding.buttonHandlers(&RecoverUi::closeWithReason, {{"onExitButtonClicked", kExit}});
        binding.widgetClasses<control::Buttons<TouchPriority::kPopupControls>>();
    }
    void setType(RecoverType type) { type_ = type; }
    void onEnter() override;

private:
    const char* enterTimeline() const override;
    const char* exitTimeline() const override;
    void refresh(float = 0);
    void showPrice();
    void goElsewhere();
    void recover();

    RecoverType type_ = kEnergy;
    std::uint32_t itemQuantity_ = 0;
    Owned<engine::Button> actionButton_;
    Owned<engine::Button> recoverButton_;
    Owned<engine::TextLabel> priceLabel_;
    Owned<engine::TextLabel> statusLabel_;
    Owned<engine::TextLabel> vipStatusLabel_;
    Owned<engine::TextLabel> titleLabel_;
    Owned<engine::Sprite> icon_;
};

class RecoverPanel : public control::popup_panel::DefaultPanel<RecoverUi, TouchPriority::kPopups> {
public:
    using DefaultPanel::init;
    bool init(RecoverType type);
};

}  // namespace qorv::panel::recover
