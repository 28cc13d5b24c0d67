#include "panel/quantity_input/QuantityInputPanel.h"

#include <algorithm>

#include "utility/Labels.h"
#include "utility/Localization.h"

namespace qorv::panel::quantity_input {

LAYOUT_CLASS(QuantityInputUi);

constexpr std::uint32_t kMaxQuantity = 8888;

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
    maxQuantity = maximum == kUnlimited ? kMaxQuantity : std::min(maximum, kMaxQuantity);
    refresh();
}

void QuantityInputUi::refresh() {
    setLabel(quantityLabel_.get(), quantity);
    setLabel(totalPricesLabel_.get(), std::uint64_t(quantity) * unitPrice);
}

void QuantityInputUi::changeQuantity(int step) {
    const std::int64_t newQuantity = std::int64_t(quantity) + step;
    quantity = std::uint32_t(std::clamp(newQuantity, std::int64_t(1), std::int64_t(maxQuantity)));
    refresh();
}

template <int kStep>
void QuantityInputUi::onStepButtonEvent(engine::ButtonEvent event) {
    constexpr float kFirstDelay = 0.5f;
    unschedule(&QuantityInputUi::repeatStep<kStep>);
    if (event != engine::ButtonEvent::kDown) return;
    changeQuantity(kStep);
    repeatDelay_ = kFirstDelay;
    scheduleOnce(&QuantityInputUi::repeatStep<kStep>, repeatDelay_);
}

template <int kStep>
void QuantityInputUi::repeatStep(float) {
    constexpr float kMinDelayToHalve = 0.05f;
    changeQuantity(kStep);
    if (repeatDelay_ > kMinDelayToHalve) repeatDelay_ /= 2;
    scheduleOnce(&QuantityInputUi::repeatStep<kStep>, repeatDelay_);
}

template void QuantityInputUi::onStepButtonEvent<1>(engine::ButtonEvent);
template void QuantityInputUi::onStepButtonEvent<10>(engine::ButtonEvent);
template void QuantityInputUi::onStepButtonEvent<-1>(engine::ButtonEvent);
template void QuantityInputUi::onStepButtonEvent<-10>(engine::ButtonEvent);

}  // namespace qorv::panel::quantity_input
