// Converts layouts from the content folder to the format that the device reads: expands the fragments from
// "fragments/*.txt", applies styles and colours, and writes a file for each language.
#pragma once
#include <map>
#include <set>
#include <string>

#include "Lines.h"

namespace package {

class StyleSheet;
class Texts;

class Layouts {
public:
    /// `frames`: the names of all pictures that layouts can show. Other picture names are reported as errors.
    Layouts(const StyleSheet& styles, const Texts& texts, const std::set<std::string>& frames)
        : styles_(styles), texts_(texts), frames_(frames) {}
    void pack(const Content& content, Package& package);

private:
    void readFragments(const Content& content);
    Line written(Line line, const std::string& file, int depth) const;
    void fill(Line& line, std::size_t language, const std::string& file) const;
    void checkFrame(const std::string& property, const std::string& value, const SourceLocation& location) const;

    const StyleSheet& styles_;
    const Texts& texts_;
    const std::set<std::string>& frames_;
    std::map<std::string, Template> fragments_;
};

}  // namespace package
