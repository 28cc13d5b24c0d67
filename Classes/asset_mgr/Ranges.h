// Price lists by ranges of a count.
#pragma once

namespace qorv::asset_mgr {

/// The first range that holds the count, both ends included; the last one when none does; null for an empty list.
template <class Ranges, class Count>
auto rangeFor(const Ranges& ranges, Count count) -> decltype(&*ranges.begin()) {
    for (const auto& range : ranges)
        if (range.from() <= count && count <= range.to()) return &range;
    return ranges.empty() ? nullptr : &*ranges.rbegin();
}

}  // namespace qorv::asset_mgr
