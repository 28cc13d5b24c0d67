#include "user_data/Record.h"

#include "utility/Logger.h"

namespace qorv::user_data {

void warnUnknownClass(const char* callingFunction, const char* recordType, std::uint32_t classId) {
    utility::writeLog(engine::LogLevel::kWarning, "[WARNING][%s]Can't find information for %s class id:%u",
                      callingFunction, recordType, classId);
}

}  // namespace qorv::user_data
