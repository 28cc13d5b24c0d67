#pragma once
#include "panel/message_box/MessageBoxContainer.h"
#include "panel/quantity_input/QuantityInputPanel.h"

namespace qorv::panel {

/// Lets the player buy more of an item that has run out. The message boxes appear on this node, so add it as a child to
/// the screen that needs the item.
class ItemPurchase : public engine::Node, public message_box::MessageBoxContainer {
public:
    ItemPurchase() : MessageBoxContainer(this) {}
    /// Called after a successful purchase.
    std::function<void()> purchasedCallback;

    /// Asks for confirmation and for the quantity, then buys the item.
    void offer(std::uint32_t itemClassId);

private:
    void askForQuantity(std::uint32_t itemClassId);
    void invokePurchase(std::uint32_t itemClassId, std::uint32_t count);

    Owned<quantity_input::QuantityInputPanel> quantityInputPanel_;  // created when first needed
};

}  // namespace qorv::panel
