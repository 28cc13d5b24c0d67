// Base class for the player's records (heroes, equipment, items and so on), and functions for sorted lists of them.
#pragma once
#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

namespace qorv::user_data {

/// Logs a warning that the game's tables don't contain the class of a record. `recordType` names the kind of record,
/// for example "hero".
void warnUnknownClass(const char* callingFunction, const char* recordType, std::uint32_t classId);

/// Base class for everything that the player owns. Combines a message from the server with the matching row of the
/// game's tables (static game data). If there is no matching row, uses default values and logs a warning.
template <class Message, class Information>
class Record {
public:
    Record(const Message& message, std::shared_ptr<const Information> information, const char* recordType,
           std::uint32_t classId, const char* callingFunction)
        : message_(message), information_(std::move(information)) {
        if (information_) return;
        warnUnknownClass(callingFunction, recordType, classId);
        information_ = std::shared_ptr<const Information>(std::shared_ptr<void>(), &Information::default_instance());
    }
    virtual ~Record() = default;

    const Message& message() const { return message_; }
    Message& message() { return message_; }
    const Information& information() const { return *information_; }

private:
    Message message_;
    std::shared_ptr<const Information> information_;
};

template <class Data>
using RecordList = std::vector<std::shared_ptr<Data>>;

/// Functions for lists of shared records that are sorted by their `key()`.
namespace records {

/// Returns the position of the first record whose key isn't less than `key`.
template <class List>
auto lowerBound(List& list, std::uint32_t key) {
    return std::lower_bound(list.begin(), list.end(), key,
                            [](const auto& record, std::uint32_t searchedKey) { return record->key() < searchedKey; });
}

/// Returns null if there is no record with this key.
template <class Data>
std::shared_ptr<Data> find(const RecordList<Data>& list, std::uint32_t key) {
    const auto position = lowerBound(list, key);
    const bool isFound = position != list.end() && (*position)->key() == key;
    return isFound ? *position : nullptr;
}

/// Inserts the record at its sorted position. Returns true if it replaced a record with the same key.
template <class Data>
bool insertOrReplace(RecordList<Data>& list, std::shared_ptr<Data> record) {
    const auto position = lowerBound(list, record->key());
    const bool isReplacement = position != list.end() && (*position)->key() == record->key();
    if (isReplacement)
        *position = std::move(record);
    else
        list.insert(position, std::move(record));
    return isReplacement;
}

/// Removes and returns the record with this key. Returns null if there is none.
template <class Data>
std::shared_ptr<Data> remove(RecordList<Data>& list, std::uint32_t key) {
    const auto position = lowerBound(list, key);
    if (position == list.end() || (*position)->key() != key) return nullptr;
    auto record = std::move(*position);
    list.erase(position);
    return record;
}

/// Replaces the contents of the list with one new record for each message, sorted by key.
template <class Data, class Messages>
void replaceAll(RecordList<Data>& list, const Messages& messages) {
    list.clear();
    list.reserve(std::size_t(messages.size()));
    for (const auto& message : messages) list.push_back(std::make_shared<Data>(message));
    std::stable_sort(list.begin(), list.end(), [](const auto& a, const auto& b) { return a->key() < b->key(); });
}

}  // namespace records
}  // namespace qorv::user_data
