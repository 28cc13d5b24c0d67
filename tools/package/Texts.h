// The translations, and how they get into what is written once for all languages.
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
    /// "languages/zh.json" and its like: what the client asks for by key.
    void write(Package& package) const;

    /// What a value of a layout or table says in one language. "@KEY" is a text by its key, "中文 || English" holds
    /// both languages in place, and all else is the same in both.
    std::string fill(const std::string& value, std::size_t language, const Place& place) const;

private:
    struct Entry {
        std::array<std::string, kLanguages.size()> texts;
        Place place;
    };
    void add(const std::string& key, const Json::Value& value, const Place& place);
    std::map<std::string, Entry> entries_;
};

/// Writes the JSON documents below a folder for each language, with their texts filled in.
void packDocuments(const Content& content, const std::string& folder, const Texts& texts, Package& package);

/// Where a file of the content folder lies on the device: "interface/zh/..." for layouts, "zh/..." for all else.
std::string localizedName(const std::string& name, std::size_t language);

}  // namespace package
