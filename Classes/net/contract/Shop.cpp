#include "net/contract/Shop.h"

#include "Contract/Game/Market/MarketInfoInput.pb.h"
#include "Contract/Game/Market/MarketInfoOutput.pb.h"
#include "Contract/Game/Market/MarketPurchaseInput.pb.h"
#include "Contract/Game/Market/MarketPurchaseOutput.pb.h"
#include "Contract/Game/Market/MarketResetInput.pb.h"
#include "Contract/Game/Market/MarketResetOutput.pb.h"
#include "Contract/Game/Promotion/CodeRedeemInput.pb.h"
#include "Contract/Game/Promotion/CodeRedeemOutput.pb.h"
#include "Contract/Game/ShopData/ChargeOptionsInput.pb.h"
#include "Contract/Game/ShopData/ChargeOptionsOutput.pb.h"
#include "Contract/Game/ShopData/OrderCreateInput.pb.h"
#include "Contract/Game/ShopData/OrderCreateOutput.pb.h"
#include "Contract/Game/ShopData/PurchaseInput.pb.h"
#include "Contract/Game/ShopData/PurchaseOutput.pb.h"
#include "Entity/Game/MarketData/MarketInfoData.pb.h"
#include "Entity/Game/MarketData/MarketPurchaseData.pb.h"
#include "Entity/Game/MarketData/MarketResetData.pb.h"
#include "Entity/Game/Promotion/CodeRedeemData.pb.h"
#include "Entity/Game/ShopData/ChargeOptionsData.pb.h"
#include "Entity/Game/ShopData/OrderCreateData.pb.h"
#include "Entity/Game/ShopData/PurchaseData.pb.h"
#include "global_data/AccountManager.h"
#include "net/contract/Messages.h"

namespace qorv::net::remote_api::contract::game::shop_data {

using namespace pb::contract::game::shop_data;

Purchase::Purchase(Callback callback, std::uint32_t itemClassId, std::uint32_t count, bool instantConsume)
    : GameContract(kPurchase, kMessageTypes<PurchaseInput, PurchaseOutput>, std::move(callback)) {
    auto& data = *input<PurchaseInput>().mutable_data();
    data.set_item_class_id(itemClassId);
    data.set_count(count);
    data.set_instant_consume(instantConsume);
}

ChargeOptions::ChargeOptions(Callback callback)
    : GameQuery(kChargeOptions, kMessageTypes<ChargeOptionsInput, ChargeOptionsOutput>, std::move(callback)) {}
const entity::ChargeOptionsOutputData& ChargeOptions::result() const { return output<ChargeOptionsOutput>().data(); }
void ChargeOptions::updateInput() {
    input<ChargeOptionsInput>().mutable_data()->set_channel_id(global_data::AccountManager::instance().channelId());
}

CreateOrder::CreateOrder(Callback callback, std::uint32_t payId)
    : GameQuery(kCreateOrder, kMessageTypes<OrderCreateInput, OrderCreateOutput>, std::move(callback)) {
    input<OrderCreateInput>().mutable_data()->set_pay_id(payId);
}
const std::string& CreateOrder::orderNo() const { return output<OrderCreateOutput>().data().order_no(); }

bool CreateOrder::isOrderCreated() const { return output<OrderCreateOutput>().data().result_code() == 0; }

}  // namespace qorv::net::remote_api::contract::game::shop_data

namespace qorv::net::remote_api::contract::game::market {

using namespace pb::contract::game::market;

MarketInfo::MarketInfo(Callback callback, std::uint32_t activityId)
    : GameQuery(kMarketInfo, kMessageTypes<MarketInfoInput, MarketInfoOutput>, std::move(callback)) {
    input<MarketInfoInput>().mutable_data()->set_activity_id(activityId);
}
const entity::MarketInfoOutputData& MarketInfo::result() const { return output<MarketInfoOutput>().data(); }

MarketPurchase::MarketPurchase(Callback callback, int marketType, std::uint32_t productId)
    : GameContract(kMarketPurchase, kMessageTypes<MarketPurchaseInput, MarketPurchaseOutput>, std::move(callback)) {
    auto& data = *input<MarketPurchaseInput>().mutable_data();
    data.set_market_type(entity::MarketType(marketType));
    data.set_product_id(productId);
}
const entity::MarketPurchaseOutputData& MarketPurchase::result() const { return output<MarketPurchaseOutput>().data(); }

MarketReset::MarketReset(Callback callback, int marketType)
    : GameContract(kMarketReset, kMessageTypes<MarketResetInput, MarketResetOutput>, std::move(callback)) {
    input<MarketResetInput>().mutable_data()->set_market_type(entity::MarketType(marketType));
}
const entity::MarketResetOutputData& MarketReset::result() const { return output<MarketResetOutput>().data(); }

}  // namespace qorv::net::remote_api::contract::game::market

namespace qorv::net::remote_api::contract::game::promotion {

using namespace pb::contract::game::promotion;

CodeRedeem::CodeRedeem(Callback callback, const std::string& code)
    : GameContract(kCodeRedeem, kMessageTypes<CodeRedeemInput, CodeRedeemOutput>, std::move(callback)) {
    input<CodeRedeemInput>().mutable_data()->set_code(code);
}
const entity::CodeRedeemOutputData& CodeRedeem::result() const { return output<CodeRedeemOutput>().data(); }

}  // namespace qorv::net::remote_api::contract::game::promotion
