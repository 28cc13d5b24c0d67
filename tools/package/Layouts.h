// Converts layouts from the content folder to the format that the device reads: expands fragments (reusable parts,
// defined in "fragments/*.txt"), applies styles and colours, and writes a file for each language.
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
    /// `pictureNames`: the names of all pictures that layouts can show. Other picture names are reported as errors.
    Layouts(const StyleSheet& styles, const Texts& texts, const std::set<std::string>& pictureNames)
        : styles_(styles), texts_(texts), pictureNames_(pictureNames) {}
    void pack(const Content& content, Package& package);

private:
    void readFragments(const Content& content);
    Line expandLine(Line line, const std::string& file, int fragmentDepth = 0) const;
    void localizeLine(Line& line, std::size_t language, const std::string& file) const;
    void checkPictureName(const std::string& property, const std::string& value, const SourceLocation& location) const;

    const StyleSheet& styles_;
    const Texts& texts_;
    const std::set<std::string>& pictureNames_;
    std::map<std::string, Template> fragments_;
};

}  // namespace package
