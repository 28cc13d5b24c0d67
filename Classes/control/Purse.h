// What the player can spend, where a screen shows it.
#pragma once
#include "engine/Text.h"
#include "utility/Binding.h"

namespace qorv::control {

/// A further base of such screens. Their layout has labels for what counts there, under these names.
class Purse {
protected:
    template <class Self>
    static void bindPurse(Binding<Self>& b) {
        b.optionalMembers({{"coinLabel_", &Purse::coinLabel_},
                           {"diamondLabel_", &Purse::diamondLabel_},
                           {"tearsLabel_", &Purse::tearsLabel_}});
    }
    /// On entering, and after each answer.
    void showPurse();

private:
    Owned<engine::TextLabel> coinLabel_;
    Owned<engine::TextLabel> diamondLabel_;
    Owned<engine::TextLabel> tearsLabel_;  // that refine equipment
};

}  // namespace qorv::control
