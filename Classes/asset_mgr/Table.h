// Base classes of the game-data tables. Each table is loaded from its file on first use and released when it is no
// longer needed.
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

/// Loads a table file. "%s" in the path is replaced with the language folder. If the file is missing or invalid, logs
/// the reason and returns false.
bool loadTable(const std::string& path, google::protobuf::MessageLite& table);

/// Manages the single instance of a table class. `Self` must define `load(path)` and `kPath`.
template <class Self>
class Table {
public:
    /// Returns the table, loading it on first use. Never null: if the file can't be loaded, the table is empty. Tables
    /// based on `SimpleProtobufHolder` then retry on each call; all other tables stay empty until they are released.
    static Self* instance() {
        if (!instancePointer()) instancePointer() = std::make_unique<Self>();
        Self* const self = instancePointer().get();
        if (!self->loaded_) self->loaded_ = self->load(Self::kPath);
        return self;
    }
    static void release() { instancePointer().reset(); }

private:
    static std::unique_ptr<Self>& instancePointer() {
        static std::unique_ptr<Self> instance;
        return instance;
    }
    bool loaded_ = false;
};

/// Holds a table that consists of a single protobuf message. The functions are implemented in SimpleProtobufHolder.inl
/// and instantiated in each table's source file, so that other code doesn't have to include the message type.
template <class ProtobufMessage>
class SimpleProtobufHolder {
public:
    /// The returned reference is valid until the table is released.
    const ProtobufMessage& message() const { return *message_; }
    virtual bool load(const std::string& path);

protected:
    SimpleProtobufHolder();
    virtual ~SimpleProtobufHolder();

private:
    std::unique_ptr<ProtobufMessage> message_;
};

/// List of shared records, sorted by class ID. Records that callers hold stay valid after the table is released.
template <class Record>
class SortedRecords {
public:
    using Pointer = std::shared_ptr<const Record>;

    /// Moves the records out of `records`. The caller must include the definition of `Record`. For the other functions,
    /// a forward declaration is enough.
    template <class Records>
    void moveFrom(Records& records, std::uint32_t (Record::*getClassId)() const) {
        rows_.clear();
        rows_.reserve(records.size());
        for (auto& record : records) {
            const std::uint32_t classId = (record.*getClassId)();
            rows_.emplace_back(classId, std::make_shared<Record>(std::move(record)));
        }
        std::stable_sort(rows_.begin(), rows_.end(), [](const Row& a, const Row& b) { return a.first < b.first; });
    }
    /// Returns null if there is no record with this class ID.
    Pointer find(std::uint32_t classId) const {
        const auto row = std::lower_bound(rows_.begin(), rows_.end(), classId,
                                          [](const Row& other, std::uint32_t id) { return other.first < id; });
        return row != rows_.end() && row->first == classId ? row->second : nullptr;
    }
    std::size_t size() const { return rows_.size(); }
    /// Returns all records, sorted by class ID.
    std::vector<Pointer> all() const {
        std::vector<Pointer> records;
        records.reserve(rows_.size());
        for (const Row& row : rows_) records.push_back(row.second);
        return records;
    }

private:
    using Row = std::pair<std::uint32_t, Pointer>;  // class ID and record
    std::vector<Row> rows_;
};

/// Releases the tables that only a few screens need. Called before each scene creates its view.
void releaseUselessInfo();
/// Releases all tables except the redeemable items. Called on the title screen and after content updates, so that
/// changed tables are loaded again.
void releaseAllInfo();

}  // namespace qorv::asset_mgr
