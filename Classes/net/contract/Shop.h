// Server calls for the shop, payments, markets and gift codes.
#pragma once
#include <cstdint>

#include "net/Contract.h"

namespace qorv::pb::entity::game::market_data {
class MarketInfoOutputData;
class MarketPurchaseOutputData;
class MarketResetOutputData;
}  // namespace qorv::pb::entity::game::market_data
namespace qorv::pb::entity::game::promotion {
class CodeRedeemOutputData;
}  // namespace qorv::pb::entity::game::promotion
namespace qorv::pb::entity::game::shop_data {
class ChargeOptionsOutputData;
}  // namespace qorv::pb::entity::game::shop_data

namespace qorv::net::remote_api::contract::game::shop_data {

namespace entity = pb::entity::game::shop_data;

struct Purchase : GameContract {
    Purchase(Callback callback, std::uint32_t itemClassId, std::uint32_t count, bool instantConsume);
};

struct ChargeOptions : GameQuery {
    explicit ChargeOptions(Callback callback);
    const entity::ChargeOptionsOutputData& result() const;

private:
    void updateInput() override;
};

struct CreateOrder : GameQuery {
    CreateOrder(Callback callback, std::uint32_t payId);
    const std::string& orderNo() const;
    bool isOrderCreated() const;
};

}  // namespace qorv::net::remote_api::contract::game::shop_data

namespace qorv::net::remote_api::contract::game::market {

namespace entity = pb::entity::game::market_data;

struct MarketInfo : GameQuery {
    MarketInfo(Callback callback, std::uint32_t activityId);
    const entity::MarketInfoOutputData& result() const;
};

/// `marketType` is a value of the enum `MarketType`.
struct MarketPurchase : GameContract {
    MarketPurchase(Callback callback, int marketType, std::uint32_t productId);
    const entity::MarketPurchaseOutputData& result() const;
};

struct MarketReset : GameContract {
    MarketReset(Callback callback, int marketType);
    const entity::MarketResetOutputData& result() const;
};

}  // namespace qorv::net::remote_api::contract::game::market

namespace qorv::net::remote_api::contract::game::promotion {

namespace entity = pb::entity::game::promotion;

struct CodeRedeem : GameContract {
    CodeRedeem(Callback callback, const std::string& code);
    const entity::CodeRedeemOutputData& result() const;
};

}  // namespace qorv::net::remote_api::contract::game::promotion
