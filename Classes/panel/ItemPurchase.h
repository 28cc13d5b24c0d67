// Lets the player buy more of an item that has run out.
#pragma once
#include "panel/message_box/MessageBoxContainer.h"
#include "panel/quantity_input/QuantityInputPanel.h"

namespace qorv::panel {

/// Asks the player whether to buy the item, and then how many. Add it as a child to the node that needs the item.
class ItemPurchase : public engine::Node, public message_box::MessageBoxContainer {
public:
    ItemPurchase() : MessageBoxContainer(this) {}
    std::function<void()> boughtCallback;

    void offer(std::uint32_t itemClassId);

private:
    void askHowMany(std::uint32_t itemClassId);
    void invokePurchase(std::uint32_t itemClassId, std::uint32_t count);

    Owned<quantity_input::QuantityInputPanel> quantityInputPanel_;  // created when first needed
};

}  // namespace qorv::panel
