#include "Report.h"

#include <cstdio>
#include <mutex>
#include <set>

namespace package {
namespace {
std::mutex mutex;
std::set<std::string> printedErrors;  // prevents duplicates: the same error can occur once per language
}  // namespace

void reportError(const SourceLocation& location, const std::string& message) {
    const std::string line = location.file + ":" + std::to_string(location.line) + ": error: " + message;
    const std::lock_guard lock(mutex);
    if (printedErrors.insert(line).second) std::fprintf(stderr, "%s\n", line.c_str());
}

bool hasErrors() {
    const std::lock_guard lock(mutex);
    return !printedErrors.empty();
}

}  // namespace package
