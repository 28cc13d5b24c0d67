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
    if (!item) return void(showNotification(localizedString("NO_GOODS")));
    auto* const box = showQuestionMessageBox(
        utility::formatText("PATTERN_BUY_ITEM", item->item_name(), ShopItemInfoManager::priceOf(*item)));
    if (!box) return;
    box->setAnswers("BUY", "CANCEL", [this, itemClassId](Buttons button) {
        if (button == kOk) askHowMany(itemClassId);
    });
}

void ItemPurchase::askHowMany(std::uint32_t itemClassId) {
    const auto* const item = ShopItemInfoManager::instance()->informationForClassId(itemClassId);
    if (!item) return;
    const std::uint32_t price = ShopItemInfoManager::priceOf(*item);
    const std::uint32_t owned = user_data::PlayerData::instance().amountForCurrencyType(item->currency_type());
    // Report missing diamonds even if the price is in another currency, because the player can buy the other currencies
    // with diamonds.
    if (owned < price) return showNoEnoughMoneyMessageBox(pb::entity::common::DIAMOND);
    if (!quantityInputPanel_)
        quantityInputPanel_ = uniqued_from_object(createNode<quantity_input::QuantityInputPanel>());
    if (!quantityInputPanel_) return;
    quantityInputPanel_->setPanel(item->item_name(), item->currency_type(), price, price != 0 ? owned / price : 0,
                                  QuantityInputUi::kBuy);
    quantityInputPanel_->closedCallback = [this, itemClassId](int reason) {
        if (reason == QuantityInputUi::kOk) invokePurchase(itemClassId, quantityInputPanel_->view()->quantity);
    };
    addChild(quantityInputPanel_.get());
}

void ItemPurchase::invokePurchase(std::uint32_t itemClassId, std::uint32_t count) {
    using net::remote_api::contract::game::shop_data::Purchase;
    const auto bought = [this, itemClassId, count](const Purchase&) {
        safeCallFunction(boughtCallback);
        showNotification(localizedString("PURCHASE_SUCCESSED"));
        TalkingDataSdk::instance().purchaseItemFinished(itemClassId, count);
    };
    callServer<Purchase>(this, "PURCHASE_ITEM", bought, {}, itemClassId, count, false);
}

}  // namespace qorv::panel
