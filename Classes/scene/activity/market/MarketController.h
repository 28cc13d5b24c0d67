#pragma once
#include "panel/money_exchange/MoneyExchangePanel.h"
#include "scene/activity/market/ItemDetailPanel.h"
#include "scene/activity/market/MarketList.h"

namespace qorv::pb::entity::game::activity {
class MarketActivity;
}

namespace qorv::scene::activity::market {

/// Controller for one market. It shows product details, handles purchases, and restocks the market at the player's
/// request. Its popups and message boxes are its children, so add it in front of the view. Call `setMarket` with each
/// market received from the server. Without a market, all actions are ignored.
class MarketController : public engine::Node, public panel::message_box::MessageBoxContainer {
public:
    MarketController() : MessageBoxContainer(this) {}

    /// Called after the player buys a product or restocks the market. `activity` contains the new data for the market's
    /// badge in the activity hub.
    std::function<void(const pb::entity::game::activity::MarketActivity& activity)> marketChangedCallback;
    /// Called after each successful purchase, right after `marketChangedCallback`.
    std::function<void()> purchasedCallback;
    /// Called when the player's currencies may have changed.
    std::function<void()> currenciesChangedCallback;
    /// Called if the player doesn't have enough arena points, jasper or jade. If this callback isn't set, the
    /// controller shows a message instead; for arena points, the message offers to open the arena.
    std::function<void(int currencyType)> insufficientCurrencyCallback;

    void setMarket(const Market& market) { market_ = std::make_shared<const Market>(market); }
    /// Returns null if no market is set.
    const std::shared_ptr<const Market>& market() const { return market_; }
    /// Clears the market and its product list, and closes all popups. Call this when the screen closes, so that the
    /// next visit starts with an empty list even if the server doesn't respond.
    void close(ListView& productList);

    /// Handles a tap on a row of the product list. `rowAction` is a `ProductRowCode`.
    void onItemClicked(unsigned index, int rowAction);
    /// Asks the player whether to restock the market for a fee. The number of restocks per day is limited.
    void offerMarketReset();

    /// Whether a message box, or the popup that exchanges diamonds for coins, is open.
    bool isPurchasing() const;

private:
    void showDetailForProduct(const MarketProduct& product);
    /// Buys the product if the player confirms the purchase.
    void purchase(const MarketProduct& product);
    void invokeMarketPurchase(std::uint32_t productId);
    void invokeMarketReset();
    /// Stores the updated market from the response to a purchase or restock, and calls the callbacks.
    template <class Output>
    void handleOutput(const Output& output);

    void showNoMoneyMessageBox(int currencyType);
    void showMoneyExchange();
    void offerVisitToArena();

    std::shared_ptr<const Market> market_;
    // Created on first use.
    Owned<ItemDetailPanel> itemDetailPanel_;
    Owned<panel::money_exchange::MoneyExchangePanel> moneyExchangePanel_;
};

}  // namespace qorv::scene::activity::market
