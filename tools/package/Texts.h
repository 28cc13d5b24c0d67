// The game's text in all languages, and functions that insert it into layouts, tables and JSON documents.
#pragma once
#include <array>
#include <map>
#include <string>
#include <string_view>

#include "Report.h"

namespace Json {
class Value;
}

namespace package {

class Content;
class Package;

inline constexpr std::array<std::string_view, 2> kLanguages = {"zh", "en"};

class Texts {
public:
    void read(const Content& content);
    /// Writes "languages/zh.json" and "languages/en.json". The client looks up text by key in these files.
    void write(Package& package) const;

    /// Returns a value of a layout or table in one language. Replaces "@KEY" with the text that has this key, and a
    /// value such as "确定 || OK" with the half for this language. Any other value is the same in all languages.
    std::string localize(const std::string& value, std::size_t language, const SourceLocation& location) const;

private:
    struct Entry {
        std::array<std::string, kLanguages.size()> texts;
        SourceLocation location;
    };
    void add(const std::string& key, const Json::Value& value, const SourceLocation& location);
    std::map<std::string, Entry> entries_;
};

/// Writes a copy of each JSON document below `folder` for each language, with its text in that language.
void packDocuments(const Content& content, const std::string& folder, const Texts& texts, Package& package);

/// Returns the name of a file's copy for one language in the package: "interface/zh/..." for layouts, "zh/..." for all
/// other files.
std::string localizedName(const std::string& name, std::size_t language);

}  // namespace package
