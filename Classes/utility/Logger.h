// The client's log. Each line is written to the device's log and to the file "qorv.log".
#pragma once
#include <cstdio>
#include <mutex>

#include "engine/SystemLog.h"

namespace qorv::utility {

/// Writes the log file. Each process overwrites the previous log file. Thread-safe. The logger is never destroyed,
/// because static objects still write log lines while the process ends.
class Logger {
public:
    static Logger& instance();
    [[gnu::format(printf, 2, 3)]] void log(const char* format, ...);

private:
    Logger();
    ~Logger() = delete;
    void writeDate();
    std::FILE* file_ = nullptr;
    std::mutex mutex_;
};

/// Writes a line to the device's log and to the log file. Lines written while the logger is being created are missing
/// from the log file.
[[gnu::format(printf, 2, 3)]] void writeLog(engine::LogLevel level, const char* format, ...);
/// Tag of the client's lines in the device's log. Also used for lines that are written only to that log.
inline constexpr const char* kLogTag = "qorv";

}  // namespace qorv::utility

#define QORV_LOG_LINE(level, prefix, format, ...) \
    ::qorv::utility::writeLog(::engine::LogLevel::level, prefix format, __PRETTY_FUNCTION__ __VA_OPT__(, ) __VA_ARGS__)

// Macros that write a log line with the name of the current function. The format must be a string literal.
#define LOG_INFO(...) QORV_LOG_LINE(kInfo, "[%s]:", __VA_ARGS__)
#define LOG_WARNING(...) QORV_LOG_LINE(kWarning, "[WARNING][%s]:", __VA_ARGS__)
#define LOG_ERROR(...) QORV_LOG_LINE(kError, "[ERROR][%s]:", __VA_ARGS__)
#define TRACE_CONSTRUCTION() QORV_LOG_LINE(kDebug, "====>[%s]", "")
#define TRACE_DESTRUCTION() QORV_LOG_LINE(kDebug, "<====[%s]", "")
