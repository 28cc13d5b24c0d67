// The device's system log. It is thread-safe, and tests can read its lines.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class LogLevel { kDebug, kInfo, kWarning, kError };

void writeSystemLog(LogLevel level, std::string_view tag, std::string_view text);
/// Returns the latest lines, oldest first, without their level and tag.
std::vector<std::string> systemLogLines();
void clearSystemLog();
/// Sets whether lines are also written to standard error. Enabled by default if the environment variable QORV_LOG is
/// set.
void setSystemLogEcho(bool echo);

/// Logs a failed precondition as an error: "FILE function:FUNCTION line:LINE". The program continues.
void logFailedAssertion(const char* file, const char* function, int line);

}  // namespace engine

#define LOG_FAILED_ASSERTION() ::engine::logFailedAssertion(__FILE__, __func__, __LINE__)
