// Whose a thing is, in lists of what heroes wear and know.
#pragma once
#include "control/NumberLabels.h"

namespace qorv::user_data {
class HeroData;
}

namespace qorv::control {

/// A further base of the rows.
class WearerMark {
protected:
    template <class Self>
    static void bindWearer(Binding<Self>& b) {
        b.members({{"equippedNode_", &WearerMark::equippedNode_}, {"equippedNameLabel_", &WearerMark::nameLabel_}});
        b.template embeds<NameLabel>();
    }
    void finishWearer() { finishLayout(nameLabel_); }
    /// Null when nobody in the formation has it.
    void showWearer(const user_data::HeroData* hero);

private:
    Owned<engine::Node> equippedNode_;
    Owned<NameLabel> nameLabel_;
};

}  // namespace qorv::control
