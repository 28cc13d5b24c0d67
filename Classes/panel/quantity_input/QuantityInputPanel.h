// Popup that asks how many of an item to buy or sell.
#pragma once
#include "control/Icons.h"
#include "control/popup_panel/DefaultPanel.h"

namespace qorv::panel::quantity_input {

/// After the popup has closed with `kOk`, the owner reads `quantity`.
class QuantityInputUi : public control::popup_panel::PopupView<QuantityInputUi> {
public:
    enum Mode { kBuy, kSell };
    enum PanelCloseReason { kCancel, kOk };

    static constexpr auto kClass = "panel::quantity_input::QuantityInputUi";
    static constexpr auto kLayout = "interface/%s/quantity_input_panel/quantity_input_ui";
    static void bind(Binding<QuantityInputUi>& b) {
        b.members({BOUND(nameLabel_), BOUND(quantityTitleLabel_), BOUND(quantityLabel_), BOUND(totalPricesLabel_),
                   BOUND(currencyIcon_)});
        b.handlers({{"onQuickIncreaseButtonClicked", &QuantityInputUi::hold<10>},
                    {"onIncreaseButtonClicked", &QuantityInputUi::hold<1>},
                    {"onQuickDecreaseButtonClicked", &QuantityInputUi::hold<-10>},
                    {"onDecreaseButtonClicked", &QuantityInputUi::hold<-1>}});
        b.codes(&QuantityInputUi::closeWithReason, {{"onCancelButtonClicked", kCancel}, {"onOkButtonClicked", kOk}});
        b.embeds<control::CurrencyIcon, control::Buttons<kPopupControls>>();
    }
    void onLayoutLoaded();
    /// `maximum` limits the quantity to at most 8888. A `maximum` of 0 also means 8888.
    void setPanel(const std::string& name, int currencyType, std::uint32_t price, std::uint32_t maximum, Mode mode);

    std::uint32_t unitPrice = 0;
    std::uint32_t quantity = 1;
    std::uint32_t maxQuantity = 8888;

private:
    void refresh();
    void change(int step);
    /// Repeats the step faster and faster while the button is held down.
    template <int kStep>
    void hold(engine::ButtonEvent event);
    template <int kStep>
    void repeat(float);

    float repeatDelay_ = 0;
    Owned<engine::TextLabel> nameLabel_;
    Owned<engine::TextLabel> quantityTitleLabel_;
    Owned<engine::TextLabel> quantityLabel_;
    Owned<engine::TextLabel> totalPricesLabel_;
    Owned<control::CurrencyIcon> currencyIcon_;
};

class QuantityInputPanel : public control::popup_panel::DefaultPanel<QuantityInputUi, kPopups> {
public:
    template <class... Args>
    void setPanel(Args&&... args) {
        view()->setPanel(std::forward<Args>(args)...);
    }
    std::uint32_t itemClassId = 0;  // stored for the owner; the panel doesn't use it
};

}  // namespace qorv::panel::quantity_input
