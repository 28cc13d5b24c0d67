#include "panel/ItemPurchase.h"

#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "TalkingDataSdk.h"
#include "asset_mgr/ShopTables.h"
#include "net/contract/Shop.h"
#include "panel/ServerCall.h"
#include "user_data/PlayerData.h"
#include "utility/Localization.h"

namespace qorv::panel {

using asset_mgr::ShopItemInfoManager;
using quantity_input::QuantityInputUi;
using utility::localizedString;

void ItemPurchase::offer(std::uint32_t itemClassId) {
    const auto* const item = ShopItemInfoManager::instance()->informationForClassId(itemClassId);
    if (!item) {
        showNotification(localizedString("NO_GOODS"));
        return;
    }
    auto* const box = showQuestionMessageBox(
        utility::formatText("PATTERN_BUY_ITEM", item->item_name(), ShopItemInfoManager::priceOf(*item)));
    if (!box) return;
    box->setButtons("BUY", "CANCEL", [this, itemClassId](Buttons button) {
        if (button == kOk) askForQuantity(itemClassId);
    });
}

void ItemPurchase::askForQuantity(std::uint32_t itemClassId) {
    const auto* const item = ShopItemInfoManager::instance()->informationForClassId(itemClassId);
    if (!item) return;
    const std::uint32_t price = ShopItemInfoManager::priceOf(*item);
    const std::uint32_t availableAmount =
        user_data::PlayerData::instance().amountForCurrencyType(item->currency_type());
    // Report missing diamonds even if the price is in another currency, because the player can buy the other currencies
    // with diamonds.
    if (availableAmount < price) return showNoEnoughMoneyMessageBox(pb::entity::common::DIAMOND);
    if (!quantityInputPanel_)
        quantityInputPanel_ = uniqued_from_object(createNode<quantity_input::QuantityInputPanel>());
    if (!quantityInputPanel_) return;
    const std::uint32_t maxQuantity = price != 0 ? availableAmount / price : QuantityInputUi::kUnlimited;
    quantityInputPanel_->setPanel(item->item_name(), item->currency_type(), price, maxQuantity, QuantityInputUi::kBuy);
    quantityInputPanel_->closedCallback = [this, itemClassId](int reason) {
        if (reason == QuantityInputUi::kOk) invokePurchase(itemClassId, quantityInputPanel_->view()->quantity);
    };
    addChild(quantityInputPanel_.get());
}

void ItemPurchase::invokePurchase(std::uint32_t itemClassId, std::uint32_t count) {
    using net::remote_api::contract::game::shop_data::Purchase;
    const auto onPurchased = [this, itemClassId, count](const Purchase&) {
        safeCallFunction(purchasedCallback);
        showNotification(localizedString("PURCHASE_SUCCESSED"));
        TalkingDataSdk::instance().purchaseItemFinished(itemClassId, count);
    };
    constexpr bool kInstantConsume = false;  // add the item to the backpack instead of using it immediately
    callServer<Purchase>(this, "PURCHASE_ITEM", onPurchased, {}, itemClassId, count, kInstantConsume);
}

}  // namespace qorv::panel
