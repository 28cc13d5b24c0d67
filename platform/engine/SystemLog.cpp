/*
 * Keeps the latest log lines in memory and optionally echoes them to standard error. Every access
 * locks the mutex of one shared instance, which is never destroyed, so logging still works during
 * program exit.
 */
#include "engine/SystemLog.h"

#include <cstdio>
#include <cstdlib>
#include <deque>
#include <mutex>

namespace engine {
namespace {

constexpr std::size_t kMaxLines = 10000;

struct SystemLog {
    std::mutex mutex;  // protects the other members
    std::deque<std::string> lines;
    bool echo = std::getenv("QORV_LOG") != nullptr;
};

SystemLog& systemLog() {
    static auto* const instance = new SystemLog;
    return *instance;
}

}  // namespace

void writeSystemLog(LogLevel level, std::string_view tag, std::string_view text) {
    SystemLog& log = systemLog();
    const std::lock_guard lock(log.mutex);
    if (log.echo) {
        // The letters follow the order of `LogLevel`, so kWarning, with value 2, gives W. Keep
        // both in step.
        const char levelLetter = "DIWE"[int(level)];
        // String views need not end with a null character, hence the explicit lengths.
        std::fprintf(stderr, "%c/%.*s: %.*s\n", levelLetter, int(tag.size()), tag.data(), int(text.size()),
                     text.data());
    }
    log.lines.emplace_back(text);
    // Each call adds one line, so removing one is enough to keep the limit.
    if (log.lines.size() > kMaxLines) log.lines.pop_front();
}

std::vector<std::string> systemLogLines() {
    SystemLog& log = systemLog();
    const std::lock_guard lock(log.mutex);
    return {log.lines.begin(), log.lines.end()};
}

void clearSystemLog() {
    SystemLog& log = systemLog();
    const std::lock_guard lock(log.mutex);
    log.lines.clear();
}

void setSystemLogEcho(bool echo) {
    SystemLog& log = systemLog();
    const std::lock_guard lock(log.mutex);
    log.echo = echo;
}

void logFailedAssertion(const char* file, const char* function, int line) {
    writeSystemLog(LogLevel::kError, "assertion",
                   std::string(file) + " function:" + function + " line:" + std::to_string(line));
}

}  // namespace engine
