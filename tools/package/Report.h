// What is wrong with the content, told as a compiler tells it: editors find the place, and the build fails at the end.
#pragma once
#include <string>

namespace package {

struct Place {
    std::string file;
    int line = 0;
};

/// May be called from any thread.
void report(const Place& place, const std::string& problem);
bool hasProblems();

}  // namespace package
