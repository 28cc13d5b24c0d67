// The device's log. Any thread may write to it; tests read it.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class LogLevel { kDebug, kInfo, kWarning, kError };

void writeSystemLog(LogLevel level, std::string_view tag, std::string_view text);
/// The last lines, oldest first, without level and tag.
std::vector<std::string> systemLogLines();
void clearSystemLog();
/// Whether lines also go to the standard error output; off at first, unless QORV_LOG is set.
void setSystemLogEcho(bool echo);

/// A broken precondition: an error line "%s function:%s line:%d"; the program goes on.
void writeAssertionLine(const char* file, const char* function, int line);

}  // namespace engine

#define ASSERTION_LINE() ::engine::writeAssertionLine(__FILE__, __func__, __LINE__)
