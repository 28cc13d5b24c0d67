#include "utility/Logger.h"

#include <cstdarg>
#include <string>

#include "JavaBridge.h"
#include "engine/Clock.h"

namespace qorv::utility {
namespace {

constexpr std::size_t kMaxMessageSize = 2047;  // including the terminating null character
constexpr const char* kLogFileName = "qorv.log";

/// Whether this thread is creating the logger. If so, `writeLog` must not call `Logger::instance`, because the logger
/// doesn't exist yet.
thread_local bool isCreatingLogger = false;

}  // namespace

Logger& Logger::instance() {
    static Logger& logger = *new Logger;
    return logger;
}

Logger::Logger() {
    isCreatingLogger = true;
    const std::string path = android::pathForLibrary() + kLogFileName;
    file_ = std::fopen(path.c_str(), "w");
    if (file_)
        engine::writeSystemLog(engine::LogLevel::kInfo, kLogTag,
                               "[Logger::Logger()]:log file \"" + path + "\" open successed:");
    else
        engine::writeSystemLog(engine::LogLevel::kError, kLogTag,
                               "[Logger::Logger()]:Can't open log file:\"" + path + "\"");
    isCreatingLogger = false;
}

void Logger::log(const char* format, ...) {
    if (!file_) return;
    char message[kMaxMessageSize];
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(message, sizeof message, format, arguments);
    va_end(arguments);

    const std::lock_guard lock(mutex_);
    writeDate();
    std::fputs(message, file_);
    std::fputc('\n', file_);
    std::fflush(file_);
}

void Logger::writeDate() {
    const std::tm now = engine::localTime();
    std::fprintf(file_, "%d-%02d-%02d %02d:%02d:%02d:", now.tm_year + 1900, now.tm_mon + 1, now.tm_mday, now.tm_hour,
                 now.tm_min, now.tm_sec);
}

void writeLog(engine::LogLevel level, const char* format, ...) {
    char message[kMaxMessageSize];
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(message, sizeof message, format, arguments);
    va_end(arguments);

    engine::writeSystemLog(level, kLogTag, message);
    if (!isCreatingLogger) Logger::instance().log("%s", message);
}

}  // namespace qorv::utility
