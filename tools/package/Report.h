// Reports errors in the content folder in the format of compiler errors, so that editors can jump to them. Packaging
// fails if any error is reported.
#pragma once
#include <string>

namespace package {

struct SourceLocation {
    std::string file;
    int line = 0;
};

/// Prints an error message. Thread-safe.
void reportError(const SourceLocation& location, const std::string& message);
bool hasErrors();

}  // namespace package
