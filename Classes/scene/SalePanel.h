#pragma once
#include "panel/quantity_input/QuantityInputPanel.h"
#include "scene/MessageBoxScene.h"

namespace qorv::scene {

/// Popup that asks how many items of a stack to sell, sells them, and shows how many coins the player receives.
class SalePanel : public panel::quantity_input::QuantityInputPanel {
public:
    /// Opens the popup for a stack of items or fragments. Calls `onSold` after the sale, once the player's data is up
    /// to date.
    template <class Stack>
    void sell(MessageBoxScene* scene, const Stack& stack, std::function<void()> onSold) {
        setPanel(stack.information().name(), kCoinCurrency, stack.sellingPrice(), stack.message().quantity(),
                 Ui::kSell);
        openPopup(scene, stack.key(), std::move(onSold));
    }

private:
    static constexpr int kCoinCurrency = 0;
    void openPopup(MessageBoxScene* scene, std::uint32_t classId, std::function<void()> onSold);
};

}  // namespace qorv::scene
