// Text by characters: one byte with the continuation bytes that follow it.
#pragma once
#include <string>

namespace qorv::utility {

struct Utf8String {
    static unsigned length(const std::string& text);
    /// Cuts after that many characters. A shorter text is lengthened by NUL bytes.
    static void resize(std::string& text, unsigned characters);
    /// For the rows of lists: a long text goes on with "..." after its 16th character.
    static std::string beginningOf(std::string text);
    /// ASCII letters count alike in both cases.
    static bool compareIgnoreCase(const std::string& a, const std::string& b);
};

}  // namespace qorv::utility
