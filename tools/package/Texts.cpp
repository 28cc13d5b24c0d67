#include "Texts.h"

#include <json/json.h>

#include <algorithm>
#include <functional>
#include <memory>

#include "Folders.h"

namespace package {
namespace {

constexpr std::string_view kLanguageSeparator = " || ";

std::string formatJson(const Json::Value& value) {
    Json::StreamWriterBuilder writer;
    writer["indentation"] = "";
    writer["emitUTF8"] = true;
    return Json::writeString(writer, value);
}

int lineNumberAt(const std::string& text, std::ptrdiff_t offset) {
    const auto end = text.begin() + std::min<std::ptrdiff_t>(offset, std::ssize(text));
    return int(std::count(text.begin(), end, '\n')) + 1;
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
    std::sscanf(problem.c_str(), "* Line %d", &line);  // the parser's messages begin with "* Line 3, Column 5"
    std::replace(problem.begin(), problem.end(), '\n', ' ');
    reportError({source.path, line}, problem);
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
        const Json::Value document = parse(source, text);
        if (document.isNull()) continue;
        if (!document.isObject()) {
            reportError({source.path, 1}, "expected: {\"KEY\": {\"zh\": \"...\", \"en\": \"...\"}}");
            continue;
        }
        for (const std::string& key : document.getMemberNames())
            add(key, document[key], {source.path, lineNumberAt(text, document[key].getOffsetStart())});
    }
}

void Texts::add(const std::string& key, const Json::Value& value, const SourceLocation& location) {
    Entry entry{{}, location};
    for (std::size_t i = 0; i < kLanguages.size(); ++i) {
        const std::string language(kLanguages[i]);
        if (value.isObject() && value[language].isString())
            entry.texts[i] = value[language].asString();
        else
            reportError(location, "missing text of " + key + ": " + language);
    }
    const auto [it, isNew] = entries_.emplace(key, entry);
    const Entry& existingEntry = it->second;
    if (!isNew && existingEntry.texts != entry.texts)
        reportError(location, key + " has a different text in " + existingEntry.location.file + ":" +
                                  std::to_string(existingEntry.location.line));
}

void Texts::write(Package& package) const {
    for (std::size_t i = 0; i < kLanguages.size(); ++i) {
        Json::Value texts(Json::objectValue);
        for (const auto& [key, entry] : entries_) texts[key] = entry.texts[i];
        package.write("languages/" + std::string(kLanguages[i]) + ".json", formatJson(texts));
    }
}

std::string Texts::localize(const std::string& value, std::size_t language, const SourceLocation& location) const {
    if (value.starts_with('@')) {  // refers to an entry in the text files
        const std::string key = value.substr(1);
        const auto entry = entries_.find(key);
        if (entry != entries_.end()) return entry->second.texts[language];
        reportError(location, "unknown text key: " + key);
        return value;
    }
    // Other texts are given directly in both languages, such as "确定 || OK".
    const std::size_t separator = value.find(kLanguageSeparator);
    if (separator == std::string::npos) return value;
    return language == 0 ? value.substr(0, separator) : value.substr(separator + kLanguageSeparator.size());
}

void packDocuments(const Content& content, const std::string& folder, const Texts& texts, Package& package) {
    for (const SourceFile& source : content.files(folder)) {
        if (!source.name.ends_with(".json")) continue;
        const std::string text = readFile(source.path);
        const Json::Value document = parse(source, text);
        for (std::size_t language = 0; language < kLanguages.size(); ++language) {
            const std::function<void(Json::Value&)> localizeValue = [&](Json::Value& value) {
                if (value.isString()) {
                    const SourceLocation location{source.path, lineNumberAt(text, value.getOffsetStart())};
                    value = texts.localize(value.asString(), language, location);
                } else if (value.isArray() || value.isObject()) {
                    for (Json::Value& child : value) localizeValue(child);
                }
            };
            Json::Value localizedDocument = document;
            localizeValue(localizedDocument);
            package.write(localizedName(source.name, language), formatJson(localizedDocument));
        }
    }
}

}  // namespace package
