#pragma once
#include "engine/Text.h"
#include "utility/Binding.h"
#include "utility/GlobalScheduler.h"

namespace qorv::control {

/// Mixin for screens that show the player's currencies. Binds the layout's coin, diamond and tears labels, each of
/// which is optional. Updates the amounts every second, because a payment can be credited at any time.
class CurrencyLabels {
protected:
    template <class Self>
    static void bindCurrencyLabels(Binding<Self>& binding) {
        binding.optionalMembers({LAYOUT_MEMBER(coinLabel_), LAYOUT_MEMBER(diamondLabel_), LAYOUT_MEMBER(tearsLabel_)});
    }
    /// Updates the amounts immediately. Call this when the screen appears and after each server response that can
    /// change the amounts.
    void refreshCurrencies();

private:
    utility::TickConnection tick_ =
        utility::GlobalScheduler::instance()->tickSignal.connect([this](float) { refreshCurrencies(); });
    Owned<engine::TextLabel> coinLabel_;
    Owned<engine::TextLabel> diamondLabel_;
    Owned<engine::TextLabel> tearsLabel_;  // tears are the currency for refining equipment
};

}  // namespace qorv::control
