// Price lists: by ranges of a count, and by quality.
#pragma once
#include <array>
#include <cstddef>
#include <cstdint>

namespace qorv::asset_mgr {

/// The first range that holds the count, both ends included; the last one when none does; null for an empty list.
template <class Ranges, class Count>
auto rangeFor(const Ranges& ranges, Count count) -> decltype(&*ranges.begin()) {
    for (const auto& range : ranges)
        if (range.from() <= count && count <= range.to()) return &range;
    return ranges.empty() ? nullptr : &*ranges.rbegin();
}

/// What something of a quality is worth; the qualities count from 1, the lowest. 0 for any other.
inline std::uint32_t worthForQuality(int quality, const std::array<std::uint32_t, 5>& worths) {
    return quality >= 1 && quality <= int(worths.size()) ? worths[std::size_t(quality - 1)] : 0;
}

}  // namespace qorv::asset_mgr
