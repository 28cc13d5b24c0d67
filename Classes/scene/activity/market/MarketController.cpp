#include "scene/activity/market/MarketController.h"

#include "Entity/Game/MarketData/MarketPurchaseData.pb.h"
#include "Entity/Game/MarketData/MarketResetData.pb.h"
#include "Routes.h"
#include "net/contract/Shop.h"
#include "panel/ServerCall.h"
#include "panel/gallery/DetailPanels.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::scene::activity::market {

namespace contract = net::remote_api::contract::game::market;
using namespace pb::entity::common;
using user_data::PlayerData;
using utility::formatText;
using utility::localizedString;

namespace {

// Indexed by currency type.
constexpr const char* kCurrencyNames[] = {"COIN", "DIAMOND", "MONEY", "SCORE", "JASPER", "JADE"};

std::uint32_t priceOf(const MarketProduct& product) {
    return product.is_on_sale() ? product.on_sale_price() : product.price();
}
bool canPay(int currencyType, std::uint32_t price) {
    return PlayerData::instance().amountForCurrencyType(currencyType) >= price;
}

}  // namespace

void MarketController::close(ListView& goods) {
    market_.reset();
    goods.refresh(nullptr);
    removeAllChildren();
}

void MarketController::onItemClicked(unsigned index, int code) {
    if (!market_ || index >= unsigned(market_->products_size())) return;
    const auto market = market_;  // keeps the product alive if `market_` is replaced
    if (code == kShowProduct) showDetailForProduct(market->products(int(index)));
    if (code == kPurchaseProduct) purchase(market->products(int(index)));
}

void MarketController::showDetailForProduct(const MarketProduct& product) {
    if (product.looted_type() == ITEM) {
        if (!itemDetailPanel_) itemDetailPanel_ = uniqued_from_object(createNode<ItemDetailPanel>());
        if (!itemDetailPanel_) return;
        itemDetailPanel_->view()->setItemClassId(product.item_class_id());
        return addChild(itemDetailPanel_.get());
    }
    Looted thing;
    thing.set_looted_type(product.looted_type());
    thing.set_item_class_id(product.item_class_id());
    panel::gallery::showDetail(this, thing);
}

// --- Purchases

void MarketController::purchase(const MarketProduct& product) {
    if (product.is_sold_out()) return void(showNotification(localizedString("MARKET_PRODUCT_SOLDOUT")));
    const bool isRepeated =
        panel::wasResponseLost<contract::MarketPurchase>(this, market_->type(), product.product_id());
    if (!isRepeated && !canPay(product.currency_type(), priceOf(product)))
        return showNoMoneyMessageBox(product.currency_type());
    auto* const box = showPurchaseConfirmMessageBox();
    if (!box) return;
    const auto picture =
        asset_mgr::AvatarUtilities::avatarWithTypeForList(product.looted_type(), product.avatar_class_id());
    box->setDisplayParam(
        {.lootType = product.looted_type(),
         .name = product.name(),
         .stock = PlayerData::instance().quantityWithTypeForClassId(product.looted_type(), product.item_class_id()),
         .icon = picture.first.get(),
         .purchaseCount = product.quantity(),
         .price = priceOf(product),
         .quality = product.quality(),
         .currencyType = product.currency_type()});
    box->setAnswers("CONFIRM", "CANCEL", [this, productId = product.product_id()](Buttons button) {
        if (button == kOk) invokeMarketPurchase(productId);
    });
}

void MarketController::invokeMarketPurchase(std::uint32_t productId) {
    if (!market_) return;
    const auto bought = [this](const contract::MarketPurchase& answer) {
        take(answer.result());
        safeCallFunction(purchasedCallback);
    };
    panel::callServer<contract::MarketPurchase>(this, "PURCHASE_ITEM", bought, {}, market_->type(), productId);
}

template <class Output>
void MarketController::take(const Output& answer) {
    setMarket(answer.market());
    safeCallFunction(currencyCallback);
    safeCallFunction(changedCallback, answer.activity());
}

// --- Restocking

void MarketController::askForReset() {
    if (!market_) return;
    if (market_->reset_times() >= market_->reset_times_max()) {
        auto* const box = showConfirmMessageBox(localizedString("OUT_OF_RESET_MARKET_TIMES"));
        if (box) box->setAnswers("CONFIRM", nullptr, nullptr);
        return;
    }
    const int currency = market_->reset_cost_currency();
    const std::uint32_t cost = market_->reset_cost();
    auto* const box = showQuestionMessageBox(
        formatText("CONFIRM_RESET_MARKET", cost, localizedString(kCurrencyNames[currency]), market_->reset_times()));
    if (!box) return;
    box->setAnswers("CONFIRM", "CANCEL", [this, currency, cost](Buttons button) {
        if (button != kOk) return;
        if (canPay(currency, cost) || panel::wasResponseLost<contract::MarketReset>(this, market_->type()))
            invokeMarketReset();
        else
            showNoMoneyMessageBox(currency);
    });
}

void MarketController::invokeMarketReset() {
    if (!market_) return;
    const auto changed = [this](const contract::MarketReset& answer) { take(answer.result()); };
    panel::callServer<contract::MarketReset>(this, "REFRESHING", changed, {}, market_->type());
}

// --- Insufficient currency

void MarketController::showNoMoneyMessageBox(int currencyType) {
    if (currencyType == COIN) return showMoneyExchange();
    if (currencyType == DIAMOND) return showNoEnoughMoneyMessageBox(currencyType);
    if (refusalCallback) return refusalCallback(currencyType);
    if (currencyType == ArenaScore) askForArena();
    if (currencyType == Jasper) showNotification(localizedString("NO_ENOUGH_JASPER"));
    if (currencyType == Jade) showNotification(localizedString("NO_ENOUGH_JADE"));
}

void MarketController::showMoneyExchange() {
    if (!moneyExchangePanel_) {
        moneyExchangePanel_ = uniqued_from_object(createNode<panel::money_exchange::MoneyExchangePanel>());
        if (!moneyExchangePanel_) return;
        moneyExchangePanel_->exchangedCallback = [this] { safeCallFunction(currencyCallback); };
        moneyExchangePanel_->closedCallback = [this](int reason) {
            safeCallFunction(currencyCallback);
            if (reason == panel::money_exchange::kCharge) routes::pushCharge();
        };
    }
    addChild(moneyExchangePanel_.get());
}

void MarketController::askForArena() {
    auto* const box = showQuestionMessageBox(localizedString("NO_ENOUGH_SCORE_2"));
    if (!box) return;
    box->setAnswers("GOTO", "CANCEL", [](Buttons button) {
        if (button == kOk) routes::toArena();
    });
}

}  // namespace qorv::scene::activity::market
