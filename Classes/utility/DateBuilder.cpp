/*
 * Copies a broken-down time into a protobuf date, or leaves the message unchanged if either
 * pointer is null.
 */
#include "utility/DateBuilder.h"

#include "Entity/Common/CommonTypes.pb.h"
#include "utility/Logger.h"

namespace qorv::net::remote_api::builder::entity::common {

void DateBuilder::output(pb::entity::common::Date* date, const std::tm* time) {
    if (!date || !time) {
        LOG_FAILED_ASSERTION();
        return;
    }
    // `tm_year` counts from 1900 and `tm_mon` from 0, so 124 and 0 become 2024 and 1.
    date->set_year(std::uint32_t(time->tm_year + 1900));
    date->set_month(std::uint32_t(time->tm_mon + 1));
    date->set_day(std::uint32_t(time->tm_mday));
    date->set_hour(std::uint32_t(time->tm_hour));
    date->set_minute(std::uint32_t(time->tm_min));
    date->set_second(std::uint32_t(time->tm_sec));
}

}  // namespace qorv::net::remote_api::builder::entity::common
