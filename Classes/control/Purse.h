#pragma once
#include "engine/Text.h"
#include "utility/Binding.h"

namespace qorv::control {

/// Mixin for screens that show the player's currencies. Binds the layout's coin, diamond and tears labels, each of
/// which is optional.
class Purse {
protected:
    template <class Self>
    static void bindPurse(Binding<Self>& b) {
        b.optionalMembers({{"coinLabel_", &Purse::coinLabel_},
                           {"diamondLabel_", &Purse::diamondLabel_},
                           {"tearsLabel_", &Purse::tearsLabel_}});
    }
    /// Updates the amounts. Call it when the screen appears, and after each server response that can change the
    /// amounts.
    void showPurse();

private:
    Owned<engine::TextLabel> coinLabel_;
    Owned<engine::TextLabel> diamondLabel_;
    Owned<engine::TextLabel> tearsLabel_;  // tears are the currency for refining equipment
};

}  // namespace qorv::control
