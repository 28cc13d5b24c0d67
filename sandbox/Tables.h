#pragma once
#include <google/protobuf/message.h>

#include <map>
#include <memory>
#include <string>

namespace sandbox {

/// Loads the game tables (static data about heroes, items and so on) from the packaged content, each on first use.
class Tables {
public:
    /// `language` selects the language of the names in the tables.
    explicit Tables(std::string language) : language_(std::move(language)) {}

    /// Returns the table with this message type. For example: `tables.get<Hero::All>().heroes()`.
    template <class Table>
    const Table& get() const {
        return static_cast<const Table&>(loadOnce(Table::default_instance()));
    }

private:
    /// Returns the table with the same message type as `emptyTable`. Loads it on the first call.
    const google::protobuf::Message& loadOnce(const google::protobuf::Message& emptyTable) const;
    std::string language_;
    mutable std::map<std::string, std::unique_ptr<google::protobuf::Message>> tables_;  // keyed by message type name
};

/// Returns a number from the game's configuration, or 0 if the configuration doesn't contain the key.
unsigned configValue(const Tables& tables, const char* key);

}  // namespace sandbox
