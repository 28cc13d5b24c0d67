#pragma once
#include <ctime>

namespace qorv::pb::entity::common {
class Date;
}

namespace qorv::net::remote_api::builder::entity::common {

/// Converts dates to the message that the servers and the client's saved files use.
struct DateBuilder {
    static void output(pb::entity::common::Date* date, const std::tm* time);
};

}  // namespace qorv::net::remote_api::builder::entity::common
