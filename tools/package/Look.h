// The look of the whole game: colours and styles by name, from "styles.txt".
#pragma once
#include <map>
#include <string>

#include "Lines.h"

namespace package {

class Look {
public:
    void read(const Content& content);

    /// Puts the properties of the styles that a line names before its own.
    void applyStyles(Line& line, const Place& place) const;
    /// "$gold" becomes "#f2c667"; a key frame's easing behind it stays.
    std::string withColors(const std::string& value, const Place& place) const;

private:
    void addStyle(const Line& line, const Place& place);
    std::map<std::string, std::string> colors_;
    std::map<std::string, Properties> styles_;
};

}  // namespace package
