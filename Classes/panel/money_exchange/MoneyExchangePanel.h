// Buys coins for diamonds, at a rate that changes with the exchanges of the day.
#pragma once
#include "control/popup_panel/DefaultPanel.h"
#include "engine/Text.h"
#include "panel/item_received/Rewards.h"
#include "panel/message_box/MessageBoxContainer.h"

namespace qorv::panel::item_received {
class ItemReceivedPanel;
}

namespace qorv::panel::money_exchange {

/// Of the popup: `kCancel`, or `kCharge` for an owner who then opens the top-up scene.
enum PanelCloseReason { kCancel, kExchange, kCharge };

class MoneyExchangeUi : public control::popup_panel::PopupView<MoneyExchangeUi> {
public:
    static constexpr auto kClass = "panel::money_exchange::MoneyExchangeUi";
    static constexpr auto kLayout = "interface/%s/money_exchange/money_exchange_ui";
    static void bind(Binding<MoneyExchangeUi>& b) {
        b.members({BOUND(diamondLabel_), BOUND(coinLabel_), BOUND(timesLabel_), BOUND(okButton_), BOUND(cancelButton_),
                   BOUND(currentCoinLabel_)});
        b.handlers({{"onOkButtonClicked", &MoneyExchangeUi::choose}});
        b.codes(&MoneyExchangeUi::closeWithReason, {{"onCancelButtonClicked", kCancel}});
        b.embeds<control::Buttons<kPopupControls>>();
    }
    /// `kExchange`, or `kCharge` when there are too few diamonds. Nothing can be pressed then until the next `refresh`.
    std::function<void(int choice)> okCallback;

    void onEnter() override;
    /// The purse, and the next exchange.
    void refresh();

private:
    void choose();
    void setButtonsEnabled(bool enabled);

    bool enoughDiamond_ = false;
    Owned<engine::TextLabel> diamondLabel_;
    Owned<engine::TextLabel> coinLabel_;
    Owned<engine::TextLabel> timesLabel_;
    Owned<engine::TextLabel> currentCoinLabel_;
    Owned<engine::Button> okButton_;
    Owned<engine::Button> cancelButton_;
};

/// Stays open for the next exchange.
class MoneyExchangePanel : public control::popup_panel::DefaultPanel<MoneyExchangeUi, kPopups>,
                           public message_box::MessageBoxContainer {
public:
    /// After each exchange, once the player has seen his coins.
    std::function<void()> exchangedCallback;

    MoneyExchangePanel();
    ~MoneyExchangePanel() override;
    bool init() override;

private:
    void onChosen(int choice);
    void invokeGoldExchange();
    void showLoots(const item_received::Loots& loots);
    void onItemReceivedPanelClosed();

    Owned<item_received::ItemReceivedPanel> itemReceivedPanel_;
};

}  // namespace qorv::panel::money_exchange
