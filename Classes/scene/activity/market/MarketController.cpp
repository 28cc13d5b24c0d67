#include "scene/activity/market/MarketController.h"

#include <algorithm>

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
bool canAfford(int currencyType, std::uint32_t price) {
    return PlayerData::instance().amountForCurrencyType(currencyType) >= price;
}

}  // namespace

void MarketController::close(ListView& productList) {
    market_.reset();
    productList.refresh(nullptr);
    removeAllChildren();
}

void MarketController::onItemClicked(unsigned index, int rowAction) {
    if (!market_ || index >= unsigned(market_->products_size())) return;
    const auto market = market_;  // keeps the product alive if `market_` is replaced
    if (rowAction == kShowProduct) showDetailForProduct(market->products(int(index)));
    if (rowAction == kPurchaseProduct) purchase(market->products(int(index)));
}

void MarketController::showDetailForProduct(const MarketProduct& product) {
    if (product.looted_type() == ITEM) {
        if (!itemDetailPanel_) itemDetailPanel_ = uniqued_from_object(createNode<ItemDetailPanel>());
        if (!itemDetailPanel_) return;
        itemDetailPanel_->view()->setItemClassId(product.item_class_id());
        return addChild(itemDetailPanel_.get());
    }
    Looted reward;
    reward.set_looted_type(product.looted_type());
    reward.set_item_class_id(product.item_class_id());
    panel::gallery::showDetail(this, reward);
}

// --- Purchases

void MarketController::purchase(const MarketProduct& product) {
    if (product.is_sold_out()) {
        showNotification(localizedString("MARKET_PRODUCT_SOLDOUT"));
        return;
    }
    const bool canPay = canAfford(product.currency_type(), priceOf(product));
    if (!canPay) return showNoMoneyMessageBox(product.currency_type());
    auto* const messageBox = showPurchaseConfirmMessageBox();
    if (!messageBox) return;
    const auto picture =
        asset_mgr::AvatarUtilities::avatarWithTypeForList(product.looted_type(), product.avatar_class_id());
    messageBox->setDisplayParam(
        {.lootType = product.looted_type(),
         .name = product.name(),
         .stock = PlayerData::instance().quantityWithTypeForClassId(product.looted_type(), product.item_class_id()),
         .icon = picture.first.get(),
         .purchaseCount = product.quantity(),
         .price = priceOf(product),
         .quality = product.quality(),
         .currencyType = product.currency_type()});
    messageBox->setButtons("CONFIRM", "CANCEL", [this, productId = product.product_id()](Buttons button) {
        if (button == kOk) invokeMarketPurchase(productId);
    });
}

bool MarketController::isPurchasing() const {
    return std::any_of(children().begin(), children().end(), [this](engine::Node* child) {
        return dynamic_cast<panel::message_box::MessageBox*>(child) || child == moneyExchangePanel_.get();
    });
}

void MarketController::invokeMarketPurchase(std::uint32_t productId) {
    if (!market_) return;
    const auto handleResponse = [this](const contract::MarketPurchase& response) {
        handleOutput(response.result());
        safeCallFunction(purchasedCallback);
    };
    panel::callServer<contract::MarketPurchase>(this, "PURCHASE_ITEM", handleResponse, {}, market_->type(), productId);
}

template <class Output>
void MarketController::handleOutput(const Output& output) {
    setMarket(output.market());
    safeCallFunction(currenciesChangedCallback);
    safeCallFunction(marketChangedCallback, output.activity());
}

// --- Restocking

void MarketController::offerMarketReset() {
    if (!market_) return;
    const bool canReset = market_->reset_times() < market_->reset_times_max();
    if (!canReset) {
        constexpr const char* kNoCancelButton = nullptr;
        auto* const messageBox = showConfirmMessageBox(localizedString("OUT_OF_RESET_MARKET_TIMES"));
        if (messageBox) messageBox->setButtons("CONFIRM", kNoCancelButton, nullptr);
        return;
    }
    const int currencyType = market_->reset_cost_currency();
    const std::uint32_t price = market_->reset_cost();
    auto* const messageBox = showQuestionMessageBox(formatText(
        "CONFIRM_RESET_MARKET", price, localizedString(kCurrencyNames[currencyType]), market_->reset_times()));
    if (!messageBox) return;
    messageBox->setButtons("CONFIRM", "CANCEL", [this, currencyType, price](Buttons button) {
        if (button != kOk) return;
        if (canAfford(currencyType, price))
            invokeMarketReset();
        else
            showNoMoneyMessageBox(currencyType);
    });
}

void MarketController::invokeMarketReset() {
    if (!market_) return;
    const auto handleResponse = [this](const contract::MarketReset& response) { handleOutput(response.result()); };
    panel::callServer<contract::MarketReset>(this, "REFRESHING", handleResponse, {}, market_->type());
}

// --- Insufficient currency

void MarketController::showNoMoneyMessageBox(int currencyType) {
    if (currencyType == COIN) return showMoneyExchange();
    if (currencyType == DIAMOND) return showNoEnoughMoneyMessageBox(currencyType);
    if (insufficientCurrencyCallback) return insufficientCurrencyCallback(currencyType);
    if (currencyType == ArenaScore) offerVisitToArena();
    if (currencyType == Jasper) showNotification(localizedString("NO_ENOUGH_JASPER"));
    if (currencyType == Jade) showNotification(localizedString("NO_ENOUGH_JADE"));
}

void MarketController::showMoneyExchange() {
    if (!moneyExchangePanel_) {
        moneyExchangePanel_ = uniqued_from_object(createNode<panel::money_exchange::MoneyExchangePanel>());
        if (!moneyExchangePanel_) return;
        moneyExchangePanel_->exchangedCallback = [this] { safeCallFunction(currenciesChangedCallback); };
        moneyExchangePanel_->closedCallback = [](int reason) {
            if (reason == panel::money_exchange::kCharge) routes::pushChargeScene();
        };
    }
    addChild(moneyExchangePanel_.get());
}

void MarketController::offerVisitToArena() {
    auto* const messageBox = showQuestionMessageBox(localizedString("NO_ENOUGH_SCORE_2"));
    if (!messageBox) return;
    messageBox->setButtons("GOTO", "CANCEL", [](Buttons button) {
        if (button == kOk) routes::toArena();
    });
}

}  // namespace qorv::scene::activity::market
