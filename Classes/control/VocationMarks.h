// The row of the five hero classes, of which one is lit: whose weapon it is, who may wear or learn a thing.
#pragma once
#include <array>

#include "utility/Binding.h"

namespace qorv::control {

/// A further base of what shows such a row. Each mark has timelines "normal" and "highlight".
class VocationMarks {
protected:
    /// The marks' names in the layout, from the soldier's to the hunter's.
    template <class Self>
    static void bindMarks(Binding<Self>& b, const std::array<const char*, 5>& names) {
        b.members({{names[0], &VocationMarks::soldier_},
                   {names[1], &VocationMarks::mage_},
                   {names[2], &VocationMarks::assassin_},
                   {names[3], &VocationMarks::barbarian_},
                   {names[4], &VocationMarks::hunter_}});
    }
    /// What is nobody's or everybody's lights none.
    void highlightVocation(int vocation) {
        int each = 0;
        for (const auto* mark : {&soldier_, &mage_, &assassin_, &barbarian_, &hunter_})
            runTimeline(mark->get(), ++each == vocation ? "highlight" : "normal");
    }

private:
    Owned<engine::Node> soldier_, mage_, assassin_, barbarian_, hunter_;
};

}  // namespace qorv::control
