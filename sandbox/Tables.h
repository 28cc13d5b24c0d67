// The game's tables, as the client has them.
#pragma once
#include <google/protobuf/message.h>

#include <map>
#include <memory>
#include <string>

namespace sandbox {

/// Each is read from the packed content when it is first asked for.
class Tables {
public:
    /// The language of the names in them.
    explicit Tables(std::string language) : language_(std::move(language)) {}

    /// By the message of its file: `tables.get<Hero::All>().heroes()`.
    template <class Table>
    const Table& get() const {
        return static_cast<const Table&>(read(Table::default_instance()));
    }

private:
    const google::protobuf::Message& read(const google::protobuf::Message& kind) const;
    std::string language_;
    mutable std::map<std::string, std::unique_ptr<google::protobuf::Message>> tables_;  // by the message's name
};

}  // namespace sandbox
