// Popup that asks the player how many of an item to buy or sell.
#pragma once
#include "control/Icons.h"
#include "control/popup_panel/DefaultPanel.h"

namespace qorv::panel::quantity_input {

/// View of the quantity popup. When the popup has closed with `kOk`, the calling code can read the result from
/// `quantity`.
class QuantityInputUi : public control::popup_panel::PopupView<QuantityInputUi> {
public:
    enum Mode { kBuy, kSell };
    enum PanelCloseReason { kCancel, kOk };
    static constexpr std::uint32_t kUnlimited = 0;

    static constexpr auto kClass = "panel::quantity_input::QuantityInputUi";
    static constexpr auto kLayout = "interface/%s/quantity_input_panel/quantity_input_ui";
    static void bind(Binding<QuantityInputUi>& binding) {
        binding.members({LAYOUT_MEMBER(nameLabel_), LAYOUT_MEMBER(quantityTitleLabel_), LAYOUT_MEMBER(quantityLabel_),
                         LAYOUT_MEMBER(totalPricesLabel_), LAYOUT_MEMBER(currencyIcon_)});
        binding.handlers({{"onQuickIncreaseButtonClicked", &QuantityInputUi::onStepButtonEvent<10>},
                          {"onIncreaseButtonClicked", &QuantityInputUi::onStepButtonEvent<1>},
                          {"onQuickDecreaseButtonClicked", &QuantityInputUi::onStepButtonEvent<-10>},
                          {"onDecreaseButtonClicked", &QuantityInputUi::onStepButtonEvent<-1>}});
        binding.buttonHandlers(&QuantityInputUi::closeWithReason,
                               {{"onCancelButtonClicked", kCancel}, {"onOkButtonClicked", kOk}});
        binding.widgetClasses<control::CurrencyIcon, control::Buttons<TouchPriority::kPopupControls>>();
    }
    void onLayoutLoaded();
    /// Prepares the popup for an item. `maximum` is the highest quantity that the player can choose, capped at 8888.
    /// `kUnlimited` also means 8888.
    void setPanel(const std::string& name, int currencyType, std::uint32_t price, std::uint32_t maximum, Mode mode);

    std::uint32_t unitPrice = 0;
    std::uint32_t quantity = 1;
    std::uint32_t maxQuantity = 8888;

private:
    void refresh();
    void changeQuantity(int step);
    /// Changes the quantity by `kStep` when a button is pressed. While the player holds the button down, repeats the
    /// change faster and faster.
    template <int kStep>
    void onStepButtonEvent(engine::ButtonEvent event);
    template <int kStep>
    void repeatStep(float);

    float repeatDelay_ = 0;  // in seconds
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> quantityTitleLabel_;
    Owned<engine::TextLabel> quantityLabel_;
    Owned<engine::TextLabel> totalPricesLabel_;
    Owned<control::CurrencyIcon> currencyIcon_;
};

class QuantityInputPanel : public control::popup_panel::DefaultPanel<QuantityInputUi, TouchPriority::kPopups> {
public:
    template <class... Args>
    void setPanel(Args&&... args) {
        view()->setPanel(std::forward<Args>(args)...);
    }
    std::uint32_t itemClassId = 0;  // for use by the calling code; the panel itself doesn't use it
};

}  // namespace qorv::panel::quantity_input
