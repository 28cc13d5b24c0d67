#pragma once
#include <array>

#include "utility/Binding.h"

namespace qorv::control {

/// Mixin for widgets with a row of five icons, one for each hero class. Highlights the hero class that can use a
/// weapon, a piece of equipment or a skill. Each icon needs the timelines "normal" and "highlight".
class VocationMarks {
protected:
    /// `names` contains the member names of the icons in the layout, in this order: soldier, mage, assassin, barbarian,
    /// hunter.
    template <class Self>
    static void bindMarks(Binding<Self>& b, const std::array<const char*, 5>& names) {
        b.members({{names[0], &VocationMarks::soldier_},
                   {names[1], &VocationMarks::mage_},
                   {names[2], &VocationMarks::assassin_},
                   {names[3], &VocationMarks::barbarian_},
                   {names[4], &VocationMarks::hunter_}});
    }
    /// Highlights the icon of one hero class. `vocation` is the number of the class, from 1 to 5. Any other value
    /// highlights no icon.
    void highlightVocation(int vocation) {
        int each = 0;
        for (const auto* mark : {&soldier_, &mage_, &assassin_, &barbarian_, &hunter_})
            runTimeline(mark->get(), ++each == vocation ? "highlight" : "normal");
    }

private:
    Owned<engine::Node> soldier_, mage_, assassin_, barbarian_, hunter_;
};

}  // namespace qorv::control
