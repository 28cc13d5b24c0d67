#pragma once
#include "control/NumberLabels.h"

namespace qorv::user_data {
class HeroData;
}

namespace qorv::control {

/// Mixin for the rows of equipment and skill lists. Shows a badge with the name of the hero who has equipped the item.
class WearerLabel {
protected:
    template <class Self>
    static void bindWearer(Binding<Self>& binding) {
        binding.members({LAYOUT_MEMBER(equippedNode_), {"equippedNameLabel_", &WearerLabel::nameLabel_}});
        binding.template widgetClasses<NameLabel>();
    }
    void initWearer() { initWidget(nameLabel_); }
    /// Shows the badge with the name of `hero`. Null hides the badge.
    void showWearer(const user_data::HeroData* hero);

private:
    Owned<engine::Node> equippedNode_;
    Owned<NameLabel> nameLabel_;
};

}  // namespace qorv::control
