#include "control/PriceLabels.h"

#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "utility/Labels.h"

namespace qorv::control {

void PriceLabels::initPrice() {
    for (const auto* icon : {&normalPriceIcon_, &promotionPriceIcon_, &originPriceIcon_}) initWidget(*icon);
}

void PriceLabels::showPrice(int currencyType, std::uint32_t price, std::optional<std::uint32_t> salePrice) {
    const auto setAmount = [](engine::TextLabel* label, std::uint32_t amount) { setLabelForNumber(label, amount); };
    showPrices(setAmount, currencyType, price, salePrice);
}

void PriceLabels::showShopItemPrice(const pb::entity::game::shop_data::ShopItem_Information& item) {
    const auto setAmount = [](engine::TextLabel* label, std::uint32_t amount) { setLabel(label, amount); };
    const auto salePrice = item.is_on_sale() ? std::optional(item.on_sale_price()) : std::nullopt;
    showPrices(setAmount, item.currency_type(), item.price(), salePrice);
}

void PriceLabels::showPrices(AmountSetter setAmount, int currencyType, std::uint32_t price,
                             std::optional<std::uint32_t> salePrice) {
    isOnSale_ = salePrice.has_value();
    setAmount(normalPriceLabel_.get(), price);
    setAmount(originPriceLabel_.get(), price);
    setAmount(promotionPriceLabel_.get(), salePrice.value_or(price));
    for (const auto* icon : {&normalPriceIcon_, &promotionPriceIcon_, &originPriceIcon_})
        (*icon)->setCurrencyType(currencyType);
}

}  // namespace qorv::control
