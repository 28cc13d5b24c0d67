// Functions that look up a value, either by a count that falls into a range or by quality.
#pragma once
#include <array>
#include <cstddef>
#include <cstdint>

namespace qorv::asset_mgr {

/// Returns the first range that contains `count`; both ends are inclusive. If there is none, returns the last range.
/// Returns null for an empty list.
template <class Ranges, class Count>
auto findRange(const Ranges& ranges, Count count) -> decltype(&*ranges.begin()) {
    for (const auto& range : ranges)
        if (range.from() <= count && count <= range.to()) return &range;
    return ranges.empty() ? nullptr : &*ranges.rbegin();
}

/// Returns the value for a quality. `valuesByQuality` contains the values for the qualities 1 (lowest) to 5. Returns 0
/// for any other quality.
inline std::uint32_t valueForQuality(int quality, const std::array<std::uint32_t, 5>& valuesByQuality) {
    return quality >= 1 && quality <= int(valuesByQuality.size()) ? valuesByQuality[std::size_t(quality - 1)] : 0;
}

}  // namespace qorv::asset_mgr
