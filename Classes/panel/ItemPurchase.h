// Buying more of an item that the player has run out of.
#pragma once
#include "panel/message_box/MessageBoxContainer.h"
#include "panel/quantity_input/QuantityInputPanel.h"

namespace qorv::panel {

/// A child of whatever needs the item. It asks whether, and then how many.
class ItemPurchase : public engine::Node, public message_box::MessageBoxContainer {
public:
    ItemPurchase() : MessageBoxContainer(this) {}
    std::function<void()> boughtCallback;

    void offer(std::uint32_t itemClassId);

private:
    void askHowMany(std::uint32_t itemClassId);
    void invokePurchase(std::uint32_t itemClassId, std::uint32_t count);

    Owned<quantity_input::QuantityInputPanel> quantityInputPanel_;  // made when it is first needed
};

}  // namespace qorv::panel
