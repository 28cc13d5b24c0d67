// What all game-data tables share: one object a table, filled from its file at first use and dropped when scenes
// change.
#pragma once
#include <algorithm>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace google::protobuf {
class MessageLite;
}

namespace qorv::asset_mgr {

/// Reads a table file; "%s" in the path stands for the language folder. False, with the reason logged, when it is
/// missing, damaged or incomplete.
bool loadTable(const std::string& path, google::protobuf::MessageLite& table);

/// Owns the one object of the table class `Self`, which has `load(path)` and `kPath`.
template <class Self>
class Table {
public:
    /// Never null. A `SimpleProtobufHolder` whose file could not be loaded is empty, and the next call tries the file
    /// again. The other tables keep what could be read of theirs, be it nothing, until they are released.
    static Self* instance() {
        if (!table()) table() = std::make_unique<Self>();
        Self* const self = table().get();
        if (!self->loaded_) self->loaded_ = self->load(Self::kPath);
        return self;
    }
    static void release() { table().reset(); }

private:
    static std::unique_ptr<Self>& table() {
        static std::unique_ptr<Self> owner;
        return owner;
    }
    bool loaded_ = false;
};

/// Holds a table file as the one message that it is. SimpleProtobufHolder.inl has the definitions; each table's source
/// instantiates its own, so that its users need not know the message.
template <class ProtobufMessage>
class SimpleProtobufHolder {
public:
    /// Valid until the table is released.
    const ProtobufMessage& message() const { return *message_; }
    virtual bool load(const std::string& path);

protected:
    SimpleProtobufHolder();
    virtual ~SimpleProtobufHolder();

private:
    std::unique_ptr<ProtobufMessage> message_;
};

/// Shared records in ascending order of their class ids. What is handed out outlives the table.
template <class Record>
class SortedRecords {
public:
    using Pointer = std::shared_ptr<const Record>;

    /// Takes the records out of the file's list. Needs the whole type of the record, unlike `find`.
    template <class Records>
    void take(Records& records, std::uint32_t (Record::*classId)() const) {
        rows_.clear();
        rows_.reserve(records.size());
        for (auto& record : records) {
            const std::uint32_t id = (record.*classId)();
            rows_.emplace_back(id, std::make_shared<Record>(std::move(record)));
        }
        std::stable_sort(rows_.begin(), rows_.end(), [](const Row& a, const Row& b) { return a.first < b.first; });
    }
    /// Empty when there is none.
    Pointer find(std::uint32_t classId) const {
        const auto row = std::lower_bound(rows_.begin(), rows_.end(), classId,
                                          [](const Row& a, std::uint32_t id) { return a.first < id; });
        return row != rows_.end() && row->first == classId ? row->second : nullptr;
    }
    std::size_t size() const { return rows_.size(); }
    /// In the order of their class ids.
    std::vector<Pointer> all() const {
        std::vector<Pointer> records;
        records.reserve(rows_.size());
        for (const Row& row : rows_) records.push_back(row.second);
        return records;
    }

private:
    using Row = std::pair<std::uint32_t, Pointer>;
    std::vector<Row> rows_;
};

/// Drops the tables that only single screens need. Every scene does so before it builds its view.
void releaseUselessInfo();
/// Drops all but the redeemable items: the title does so, and what a content update has replaced is read afresh.
void releaseAllInfo();

}  // namespace qorv::asset_mgr
