// Popup in which the player buys coins with diamonds. The rate depends on the number of exchanges that the player has
// already made today.
#pragma once
#include "control/popup_panel/DefaultPanel.h"
#include "engine/Text.h"
#include "panel/item_received/Rewards.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::panel::item_received {
class ItemReceivedPanel;
}

namespace qorv::panel::money_exchange {

/// The player's choice. `kCancel` and `kCharge` are also the close reasons of the popup. After `kCharge`, the calling
/// code should open the top-up scene. `kExchange` doesn't close the popup.
enum PanelCloseReason { kCancel, kExchange, kCharge };

class MoneyExchangeUi : public control::popup_panel::PopupView<MoneyExchangeUi> {
public:
    static constexpr auto kClass = "panel::money_exchange::MoneyExchangeUi";
    static constexpr auto kLayout = "interface/%s/money_exchange/money_exchange_ui";
    static void bind(Binding<MoneyExchangeUi>& binding) {
        binding.members({LAYOUT_MEMBER(diamondLabel_), LAYOUT_MEMBER(coinLabel_), LAYOUT_MEMBER(timesLabel_),
                         LAYOUT_MEMBER(okButton_), LAYOUT_MEMBER(cancelButton_), LAYOUT_MEMBER(currentCoinLabel_)});
        binding.handlers({{"onOkButtonClicked", &MoneyExchangeUi::onOkButtonClicked}});
        binding.buttonHandlers(&MoneyExchangeUi::closeWithReason, {{"onCancelButtonClicked", kCancel}});
        binding.widgetClasses<control::Buttons<TouchPriority::kPopupControls>>();
    }
    /// Called when the player taps the OK button. `choice` is `kExchange`, or `kCharge` if the player doesn't have
    /// enough diamonds. The buttons are disabled until the next call to `refresh`.
    std::function<void(int choice)> okCallback;

    void onEnter() override;
    /// Shows the player's coins and the rate for the next exchange, and enables the buttons.
    void refresh();

private:
    void showRate(float = 0);
    void onOkButtonClicked();
    void setButtonsEnabled(bool enabled);

    bool hasEnoughDiamonds_ = false;
    Owned<engine::TextLabel> diamondLabel_;
    Owned<engine::TextLabel> coinLabel_;
    Owned<engine::TextLabel> timesLabel_;
    Owned<engine::TextLabel> currentCoinLabel_;
    Owned<engine::Button> okButton_;
    Owned<engine::Button> cancelButton_;
};

/// Panel that exchanges diamonds for coins. It stays open after an exchange, so that the player can repeat it.
class MoneyExchangePanel : public control::popup_panel::DefaultPanel<MoneyExchangeUi, TouchPriority::kPopups>,
                           public message_box::MessageBoxContainer {
public:
    /// Called after each exchange, when the player closes the popup that shows the received coins.
    std::function<void()> exchangedCallback;

    MoneyExchangePanel();
    ~MoneyExchangePanel() override;
    bool init() override;

private:
    void onOkChoice(int choice);
    void invokeGoldExchange();
    void showLoots(const item_received::Loots& loots);
    void onItemReceivedPanelClosed();

    Owned<item_received::ItemReceivedPanel> itemReceivedPanel_;
};

}  // namespace qorv::panel::money_exchange
