#include "panel/quantity_input/QuantityInputPanel.h"

#include <algorithm>

#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::panel::quantity_input {

LAYOUT_CLASS(QuantityInputUi);

constexpr std::uint32_t kMax = 8888;

void QuantityInputUi::onLayoutLoaded() {
    initWidget(currencyIcon_);
    refresh();
}

void QuantityInputUi::setPanel(const std::string& name, int currencyType, std::uint32_t price, std::uint32_t maximum,
                               Mode mode) {
    nameLabel_->setText(name);
    currencyIcon_->setCurrencyType(currencyType);
    quantityTitleLabel_->setText(
        utility::localizedString(mode == kBuy ? "QUANTITY_LABLE_FOR_BUY" : "QUANTITY_LABLE_FOR_SELL"));
    unitPrice = price;
    quantity = 1;
    maxQuantity = maximum == 0 ? kMax : std::min(maximum, kMax);
    refresh();
}

void QuantityInputUi::refresh() {
    setLabel(quantityLabel_.get(), quantity);
    setLabel(totalPricesLabel_.get(), std::uint64_t(quantity) * unitPrice);
}

void QuantityInputUi::change(int step) {
    quantity = std::uint32_t(std::clamp(std::int64_t(quantity) + step, std::int64_t(1), std::int64_t(maxQuantity)));
    refresh();
}

template <int kStep>
void QuantityInputUi::hold(engine::ButtonEvent event) {
    constexpr float kFirstDelay = 0.5f;
    unschedule(&QuantityInputUi::repeat<kStep>);
    if (event != engine::ButtonEvent::kDown) return;
    change(kStep);
    scheduleOnce(&QuantityInputUi::repeat<kStep>, repeatDelay_ = kFirstDelay);
}

template <int kStep>
void QuantityInputUi::repeat(float) {
    constexpr float kShortestHalved = 0.05f;
    change(kStep);
    if (repeatDelay_ > kShortestHalved) repeatDelay_ /= 2;
    scheduleOnce(&QuantityInputUi::repeat<kStep>, repeatDelay_);
}

template void QuantityInputUi::hold<1>(engine::ButtonEvent);
template void QuantityInputUi::hold<10>(engine::ButtonEvent);
template void QuantityInputUi::hold<-1>(engine::ButtonEvent);
template void QuantityInputUi::hold<-10>(engine::ButtonEvent);

}  // namespace qorv::panel::quantity_input
