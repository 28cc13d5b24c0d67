#pragma once
#include <cstdint>

namespace qorv::scene::daily_quest {

/// Daily quest chest: the points needed to open it, and the layout of the icon that shows this number.
struct Tier {
    std::uint32_t points;
    const char* iconLayout;
};
inline constexpr Tier kTiers[] = {
    {10, "interface/%s/daily_quest_scene/fragment/label_10p"},
    {20, "interface/%s/daily_quest_scene/fragment/label_20p"},
    {40, "interface/%s/daily_quest_scene/fragment/label_40p"},
    {60, "interface/%s/daily_quest_scene/fragment/label_60p"},
    {90, "interface/%s/daily_quest_scene/fragment/label_90p"},
    {100, "interface/%s/daily_quest_scene/fragment/label_100p"},
};

}  // namespace qorv::scene::daily_quest
