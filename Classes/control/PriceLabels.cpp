#include "control/PriceLabels.h"

#include "Entity/Game/ShopData/ShopItem.pb.h"
#include "utility/Labels.h"

namespace qorv::control {

void PriceLabels::initPrice() {
    for (const auto* icon : {&normalPriceIcon_, &promotionPriceIcon_, &originPriceIcon_}) initWidget(*icon);
}

void PriceLabels::showPrice(int currencyType, std::uint32_t price, std::optional<std::uint32_t> salePrice) {
    show(&setLabelForNumber<std::uint32_t>, currencyType, price, salePrice);
}

void PriceLabels::showShopItemPrice(const pb::entity::game::shop_data::ShopItem_Information& item) {
    show(&setLabel<std::uint32_t>, item.currency_type(), item.price(),
         item.is_on_sale() ? std::optional(item.on_sale_price()) : std::nullopt);
}

void PriceLabels::show(LabelSetter setNumberLabel, int currencyType, std::uint32_t price,
                       std::optional<std::uint32_t> salePrice) {
    isOnSale_ = salePrice.has_value();
    setNumberLabel(normalPriceLabel_.get(), price, "", "");
    setNumberLabel(originPriceLabel_.get(), price, "", "");
    setNumberLabel(promotionPriceLabel_.get(), salePrice.value_or(price), "", "");
    for (const auto* icon : {&normalPriceIcon_, &promotionPriceIcon_, &originPriceIcon_})
        (*icon)->setCurrencyType(currencyType);
}

}  // namespace qorv::control
