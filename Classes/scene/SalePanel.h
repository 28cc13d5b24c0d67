#pragma once
#include "panel/quantity_input/QuantityInputPanel.h"
#include "scene/MessageBoxScene.h"

namespace qorv::scene {

/// Popup that asks how many items of a stack to sell, sells them, and shows how many coins the player receives.
class SalePanel : public panel::quantity_input::QuantityInputPanel {
public:
    /// Opens the popup for a stack of items or fragments. Calls `sold` after the sale, once the player's data is up to
    /// date.
    template <class Stack>
    void sell(MessageBoxScene* scene, const Stack& stack, std::function<void()> sold) {
        setPanel(stack.information().name(), kForCoins, stack.sellingPrice(), stack.message().quantity(), Ui::kSell);
        show(scene, stack.key(), std::move(sold));
    }

private:
    static constexpr int kForCoins = 0;
    void show(MessageBoxScene* scene, std::uint32_t classId, std::function<void()> sold);
};

}  // namespace qorv::scene
