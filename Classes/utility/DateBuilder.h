#pragma once
#include <ctime>

namespace qorv::pb::entity::common {
class Date;
}

namespace qorv::net::remote_api::builder::entity::common {

/// Converts a date to the protobuf message that is used in requests and in the client's saved files.
struct DateBuilder {
    static void output(pb::entity::common::Date* date, const std::tm* time);
};

}  // namespace qorv::net::remote_api::builder::entity::common
