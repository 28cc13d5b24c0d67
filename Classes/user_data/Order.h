// The order of lists that show the player's records.
#pragma once
#include <tuple>

#include "user_data/Record.h"

namespace qorv::user_data {

/// Heroes and equipment: the quality counts first, then the level.
template <class Data>
bool isBetter(const std::shared_ptr<Data>& a, const std::shared_ptr<Data>& b) {
    if (a->information().quality() != b->information().quality())
        return a->information().quality() > b->information().quality();
    return a->message().level() > b->message().level();
}

/// Sorts by `before`, a strict order of two records as the list holds them. The chosen one comes first; what is equal
/// keeps its order. False when there is none chosen, or the list lacks it.
template <class Data, class Before>
bool sortWithChosenFirst(RecordList<Data>& list, const std::shared_ptr<Data>& chosen, Before before) {
    std::stable_sort(list.begin(), list.end(), [&](const auto& a, const auto& b) {
        if (a == chosen || b == chosen) return b != chosen;
        return before(a, b);
    });
    return chosen && !list.empty() && list.front() == chosen;
}

/// Stacks of fragments: first those that make a whole thing, then the best, then the largest.
template <class Data>
void sortFragments(RecordList<Data>& stacks) {
    const auto place = [](const Data& stack) {
        return std::tuple(!stack.canAssemble(), -int(stack.information().quality()),
                          -std::int64_t(stack.message().quantity()));
    };
    std::stable_sort(stacks.begin(), stacks.end(), [&](const auto& a, const auto& b) { return place(*a) < place(*b); });
}

}  // namespace qorv::user_data
