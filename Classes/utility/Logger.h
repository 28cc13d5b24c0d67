// The client's log: each line goes to the device's log and to the file "qorv.log". Cheap to include.
#pragma once
#include <cstdio>
#include <mutex>

#include "engine/SystemLog.h"

namespace qorv::utility {

/// Writes the log file, which is emptied by the first line of each process. Any thread may log; lines stay whole.
/// Never destroyed: static owners still log while the process ends.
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

/// To the device's log and to the log file. Lines written while the logger is being made go to the first alone.
[[gnu::format(printf, 2, 3)]] void writeLog(engine::LogLevel level, const char* format, ...);
/// The client's tag in the device's log, for lines that go there alone.
inline constexpr const char* kLogTag = "qorv";

}  // namespace qorv::utility

#define QORV_LOG_LINE(level, prefix, format, ...) \
    ::qorv::utility::writeLog(::engine::LogLevel::level, prefix format, __PRETTY_FUNCTION__ __VA_OPT__(, ) __VA_ARGS__)

// The fixed forms of a log line; the format is a literal.
#define LOG_INFO(...) QORV_LOG_LINE(kInfo, "[%s]:", __VA_ARGS__)
#define LOG_WARNING(...) QORV_LOG_LINE(kWarning, "[WARNING][%s]:", __VA_ARGS__)
#define LOG_ERROR(...) QORV_LOG_LINE(kError, "[ERROR][%s]:", __VA_ARGS__)
#define TRACE_CONSTRUCTION() QORV_LOG_LINE(kDebug, "====>[%s]", "")
#define TRACE_DESTRUCTION() QORV_LOG_LINE(kDebug, "<====[%s]", "")
