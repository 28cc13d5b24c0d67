// Where the player deals with one market, whichever screen shows it: he looks at goods, buys them, and has them
// changed.
#pragma once
#include "panel/money_exchange/MoneyExchangePanel.h"
#include "scene/activity/market/ItemDetailPanel.h"
#include "scene/activity/market/MarketList.h"

namespace qorv::pb::entity::game::activity {
class MarketActivity;
}

namespace qorv::scene::activity::market {

/// A screen that sells adds one above its view, and hands it each market that it is told of. All cards, questions and
/// calls stand on it. While it holds no market, nothing can be bought or changed.
class MarketCounter : public engine::Node, public panel::message_box::MessageBoxContainer {
public:
    MarketCounter() : MessageBoxContainer(this) {}

    /// The goods have changed by a purchase or a reset; what the activity hub is to know comes with them.
    std::function<void(const pb::entity::game::activity::MarketActivity& activity)> changedCallback;
    /// After that, when it was a purchase.
    std::function<void()> purchasedCallback;
    /// The player has other coins or diamonds than before.
    std::function<void()> purseCallback;
    /// What to answer when the player lacks score, jasper or jade, where that is not the way to the arena and a word.
    std::function<void(int currencyType)> refusalCallback;

    void setMarket(const Market& market) { market_ = std::make_shared<const Market>(market); }
    /// Null: none.
    const std::shared_ptr<const Market>& market() const { return market_; }
    /// Lets go of the market, of all that stands on the counter, and of the goods in the owner's list: the next visit
    /// begins with none, also when the server does not answer.
    void close(ListView& goods);

    /// What a row of its list reports.
    void onItemClicked(unsigned index, int code);
    /// Offers other goods for a price, some times a day.
    void askForReset();

private:
    void showDetailForProduct(const MarketProduct& product);
    void purchase(const MarketProduct& product);
    void invokeMarketPurchase(std::uint32_t productId);
    void invokeMarketReset();
    template <class Output>
    void take(const Output& answer);

    void showNoMoneyMessageBox(int currencyType);
    void showMoneyExchange();
    void askForArena();

    std::shared_ptr<const Market> market_;
    Owned<ItemDetailPanel> itemDetailPanel_;  // made when they are first wanted
    Owned<panel::money_exchange::MoneyExchangePanel> moneyExchangePanel_;
};

}  // namespace qorv::scene::activity::market
