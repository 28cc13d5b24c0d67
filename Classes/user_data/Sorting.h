// Sorting functions for lists of the player's heroes, equipment, skills and fragments.
#pragma once
#include <tuple>

#include "user_data/Record.h"

namespace qorv::user_data {

/// Compares heroes or equipment: by quality, then by level. Returns true if `a` is better.
template <class Data>
bool isBetter(const std::shared_ptr<Data>& a, const std::shared_ptr<Data>& b) {
    if (a->information().quality() != b->information().quality())
        return a->information().quality() > b->information().quality();
    return a->message().level() > b->message().level();
}

/// Sorts the list by `comesBefore`, a strict weak ordering, and moves the selected record to the front. Equal records
/// keep their order. Returns false if `selected` is null or not in the list.
template <class Data, class Compare>
bool sortWithSelectedFirst(RecordList<Data>& list, const std::shared_ptr<Data>& selected, Compare comesBefore) {
    std::stable_sort(list.begin(), list.end(), [&](const auto& a, const auto& b) {
        if (a == selected || b == selected) return b != selected;  // if both are `selected`, neither comes first
        return comesBefore(a, b);
    });
    return selected && !list.empty() && list.front() == selected;
}

/// Sorts stacks of fragments: first those with enough fragments to assemble an item, then by quality and quantity,
/// highest first.
template <class Data>
void sortFragments(RecordList<Data>& stacks) {
    const auto sortKey = [](const Data& stack) {
        return std::tuple(!stack.canAssemble(), -int(stack.information().quality()),
                          -std::int64_t(stack.message().quantity()));
    };
    std::stable_sort(stacks.begin(), stacks.end(),
                     [&](const auto& a, const auto& b) { return sortKey(*a) < sortKey(*b); });
}

}  // namespace qorv::user_data
