// What the player's records share: the server's message with its row of the tables, and the lists that keep them
// sorted.
#pragma once
#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

namespace qorv::user_data {

/// Warns that the tables lack the class of a record. `kind` is the record's name in the log.
void warnUnknownClass(const char* function, const char* kind, std::uint32_t classId);

/// One thing that the player owns. A class that the tables do not know gets the empty row, with a warning.
template <class Message, class Information>
class Record {
public:
    Record(const Message& message, std::shared_ptr<const Information> information, const char* kind,
           std::uint32_t classId, const char* function)
        : message_(message), information_(std::move(information)) {
        if (information_) return;
        warnUnknownClass(function, kind, classId);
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

/// The operations on lists of shared records in ascending order of their `key()`.
namespace records {

template <class List>
auto lowerBound(List& list, std::uint32_t key) {
    return std::lower_bound(list.begin(), list.end(), key,
                            [](const auto& record, std::uint32_t wanted) { return record->key() < wanted; });
}

/// Empty when there is none.
template <class Data>
std::shared_ptr<Data> find(const RecordList<Data>& list, std::uint32_t key) {
    const auto place = lowerBound(list, key);
    return place != list.end() && (*place)->key() == key ? *place : nullptr;
}

/// True when it took the place of another record with its key.
template <class Data>
bool insert(RecordList<Data>& list, std::shared_ptr<Data> record) {
    const auto place = lowerBound(list, record->key());
    const bool replaces = place != list.end() && (*place)->key() == record->key();
    if (replaces)
        *place = std::move(record);
    else
        list.insert(place, std::move(record));
    return replaces;
}

/// What was removed; empty when there was none.
template <class Data>
std::shared_ptr<Data> remove(RecordList<Data>& list, std::uint32_t key) {
    const auto place = lowerBound(list, key);
    if (place == list.end() || (*place)->key() != key) return nullptr;
    auto record = std::move(*place);
    list.erase(place);
    return record;
}

/// One record for each message, sorted.
template <class Data, class Messages>
void fill(RecordList<Data>& list, const Messages& messages) {
    list.clear();
    list.reserve(std::size_t(messages.size()));
    for (const auto& message : messages) list.push_back(std::make_shared<Data>(message));
    std::stable_sort(list.begin(), list.end(), [](const auto& a, const auto& b) { return a->key() < b->key(); });
}

}  // namespace records
}  // namespace qorv::user_data
