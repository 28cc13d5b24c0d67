#include "engine/SystemLog.h"

#include <cstdio>
#include <cstdlib>
#include <deque>
#include <mutex>

namespace engine {
namespace {

constexpr std::size_t kLinesKept = 10000;

struct Log {
    std::mutex mutex;
    std::deque<std::string> lines;
    bool echo = std::getenv("QORV_LOG") != nullptr;
};

Log& log() {
    static auto* const lines = new Log;
    return *lines;
}

}  // namespace

void writeSystemLog(LogLevel level, std::string_view tag, std::string_view text) {
    Log& all = log();
    const std::lock_guard lock(all.mutex);
    if (all.echo)
        std::fprintf(stderr, "%c/%.*s: %.*s\n", "DIWE"[int(level)], int(tag.size()), tag.data(), int(text.size()),
                     text.data());
    all.lines.emplace_back(text);
    if (all.lines.size() > kLinesKept) all.lines.pop_front();
}

std::vector<std::string> systemLogLines() {
    Log& all = log();
    const std::lock_guard lock(all.mutex);
    return {all.lines.begin(), all.lines.end()};
}

void clearSystemLog() {
    Log& all = log();
    const std::lock_guard lock(all.mutex);
    all.lines.clear();
}

void setSystemLogEcho(bool echo) {
    Log& all = log();
    const std::lock_guard lock(all.mutex);
    all.echo = echo;
}

void writeAssertionLine(const char* file, const char* function, int line) {
    writeSystemLog(LogLevel::kError, "assertion",
                   std::string(file) + " function:" + function + " line:" + std::to_string(line));
}

}  // namespace engine
