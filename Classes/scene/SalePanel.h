// Sells things that the player has many of.
#pragma once
#include "panel/quantity_input/QuantityInputPanel.h"
#include "scene/MessageBoxScene.h"

namespace qorv::scene {

/// Asks how many, sells them, and tells what they have brought.
class SalePanel : public panel::quantity_input::QuantityInputPanel {
public:
    /// A stack of items or fragments. `sold` is told once the player's data has changed.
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
