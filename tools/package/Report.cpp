#include "Report.h"

#include <cstdio>
#include <mutex>
#include <set>

namespace package {
namespace {
std::mutex mutex;
std::set<std::string> told;  // messages already printed; the same error can occur once per language
}  // namespace

void report(const SourceLocation& location, const std::string& problem) {
    const std::string text = location.file + ":" + std::to_string(location.line) + ": error: " + problem;
    const std::lock_guard lock(mutex);
    if (told.insert(text).second) std::fprintf(stderr, "%s\n", text.c_str());
}

bool hasProblems() {
    const std::lock_guard lock(mutex);
    return !told.empty();
}

}  // namespace package
