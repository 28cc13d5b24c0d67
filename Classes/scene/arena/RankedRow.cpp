#include "scene/arena/RankedRow.h"

namespace qorv::scene::arena {

LAYOUT_CLASS(PlayerListItemButton, "none", "refresh", "challenge", "revenge", "formation", "reward");

void PlayerListItemButton::setMode(int mode) {
    // Indexed by `ArenaRankRecord::ButtonType`.
    constexpr const char* kTimelines[] = {"none", "refresh", "challenge", "revenge", "formation", "reward"};
    if (mode == mode_) return;
    mode_ = mode;
    playTimeline(kTimelines[mode]);
}

}  // namespace qorv::scene::arena
