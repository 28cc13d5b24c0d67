#include "Texts.h"

#include <json/json.h>

#include <algorithm>
#include <memory>

#include "Folders.h"

namespace package {
namespace {

constexpr std::string_view kBetweenLanguages = " || ";

std::string compact(const Json::Value& value) {
    Json::StreamWriterBuilder writer;
    writer["indentation"] = "";
    writer["emitUTF8"] = true;
    return Json::writeString(writer, value);
}

int lineOf(const std::string& text, std::ptrdiff_t offset) {
    return int(std::count(text.begin(), text.begin() + std::min<std::ptrdiff_t>(offset, std::ssize(text)), '\n')) + 1;
}

/// Parses a JSON file. Returns null and reports an error if the syntax is invalid.
Json::Value parse(const SourceFile& source, const std::string& text) {
    Json::CharReaderBuilder builder;
    builder["rejectDupKeys"] = true;
    const std::unique_ptr<Json::CharReader> reader(builder.newCharReader());
    Json::Value value;
    std::string problem;
    if (reader->parse(text.data(), text.data() + text.size(), &value, &problem)) return value;
    int line = 1;
    std::sscanf(problem.c_str(), "* Line %d", &line);
    std::replace(problem.begin(), problem.end(), '\n', ' ');
    report({source.path, line}, problem);
    return {};
}

}  // namespace

std::string localizedName(const std::string& name, std::size_t language) {
    constexpr std::string_view kInterface = "interface/";
    const std::string folder = std::string(kLanguages[language]) + '/';
    return name.starts_with(kInterface) ? std::string(kInterface) + folder + name.substr(kInterface.size())
                                        : folder + name;
}

void Texts::read(const Content& content) {
    for (const SourceFile& source : content.files("texts")) {
        if (!source.name.ends_with(".json")) continue;
        const std::string text = readFile(source.path);
        const Json::Value area = parse(source, text);
        if (area.isNull()) continue;
        if (!area.isObject()) {
            report({source.path, 1}, "expected: {\"KEY\": {\"zh\": \"...\", \"en\": \"...\"}}");
            continue;
        }
        for (const std::string& key : area.getMemberNames())
            add(key, area[key], {source.path, lineOf(text, area[key].getOffsetStart())});
    }
}

void Texts::add(const std::string& key, const Json::Value& value, const SourceLocation& location) {
    Entry entry{{}, location};
    for (std::size_t i = 0; i < kLanguages.size(); ++i) {
        const std::string language(kLanguages[i]);
        if (value.isObject() && value[language].isString())
            entry.texts[i] = value[language].asString();
        else
            report(location, "missing text of " + key + ": " + language);
    }
    const auto [known, isNew] = entries_.emplace(key, entry);
    if (!isNew && known->second.texts != entry.texts)
        report(location, key + " has a different text in " + known->second.location.file + ":" +
                             std::to_string(known->second.location.line));
}

void Texts::write(Package& package) const {
    for (std::size_t i = 0; i < kLanguages.size(); ++i) {
        Json::Value texts(Json::objectValue);
        for (const auto& [key, entry] : entries_) texts[key] = entry.texts[i];
        package.write("languages/" + std::string(kLanguages[i]) + ".json", compact(texts));
    }
}

std::string Texts::fill(const std::string& value, std::size_t language, const SourceLocation& location) const {
    if (value.starts_with('@')) {
        const auto entry = entries_.find(value.substr(1));
        if (entry != entries_.end()) return entry->second.texts[language];
        report(location, "unknown text key: " + value.substr(1));
        return value;
    }
    const std::size_t middle = value.find(kBetweenLanguages);
    if (middle == std::string::npos) return value;
    return language == 0 ? value.substr(0, middle) : value.substr(middle + kBetweenLanguages.size());
}

void packDocuments(const Content& content, const std::string& folder, const Texts& texts, Package& package) {
    for (const SourceFile& source : content.files(folder)) {
        if (!source.name.ends_with(".json")) continue;
        const std::string text = readFile(source.path);
        const Json::Value document = parse(source, text);
        for (std::size_t language = 0; language < kLanguages.size(); ++language) {
            const auto fill = [&](const auto& self, Json::Value& value) -> void {
                if (value.isString())
                    value = texts.fill(value.asString(), language, {source.path, lineOf(text, value.getOffsetStart())});
                else if (value.isArray() || value.isObject())
                    for (Json::Value& child : value) self(self, child);
            };
            Json::Value filled = document;
            fill(fill, filled);
            package.write(localizedName(source.name, language), compact(filled));
        }
    }
}

}  // namespace package
