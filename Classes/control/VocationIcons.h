#pragma once
#include <array>

#include "utility/Binding.h"

namespace qorv::control {

/// Mixin for widgets with a row of five icons, one for each hero class. Highlights the class of the displayed hero, or
/// the class that can use the displayed equipment or skill. Each icon needs the timelines (animations) "normal" and
/// "highlight".
class VocationIcons {
protected:
    /// `names` contains the member names of the icons in the layout, in this order: soldier, mage, assassin, barbarian,
    /// hunter.
    template <class Self>
    static void bindVocationIcons(Binding<Self>& binding, const std::array<const char*, 5>& names) {
        binding.members({{names[0], &VocationIcons::soldier_},
                         {names[1], &VocationIcons::mage_},
                         {names[2], &VocationIcons::assassin_},
                         {names[3], &VocationIcons::barbarian_},
                         {names[4], &VocationIcons::hunter_}});
    }
    /// Highlights the icon of one hero class. `vocation` is the number of the class, from 1 to 5. Any other value
    /// highlights no icon.
    void highlightVocation(int vocation) {
        int iconVocation = 1;
        for (const auto* icon : {&soldier_, &mage_, &assassin_, &barbarian_, &hunter_}) {
            playTimelineOf(icon->get(), iconVocation == vocation ? "highlight" : "normal");
            ++iconVocation;
        }
    }

private:
    Owned<engine::Node> soldier_, mage_, assassin_, barbarian_, hunter_;
};

}  // namespace qorv::control
