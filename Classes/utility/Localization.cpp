#include "utility/Localization.h"

#include <json/json.h>

#include <algorithm>

#include "engine/Numbers.h"
#include "engine/Storage.h"
#include "utility/ConfigFile.h"
#include "utility/IoKit.h"
#include "utility/Logger.h"

namespace qorv::utility {
namespace {

constexpr const char* kConfigFile = "config.json";
constexpr const char* kLanguages[] = {"zh", "en"};

bool isSupported(const std::string& language) {
    return std::find(std::begin(kLanguages), std::end(kLanguages), language) != std::end(kLanguages);
}

}  // namespace

void Localization::initialize() { Singleton<Localization>::instance().init(); }

void Localization::init() {
    const ConfigFile* const config = ConfigFile::create(kConfigFile);
    if (!config) {
        LOG_INFO("Can't create config file with file name:%s", kConfigFile);
        ASSERTION_LINE();
    }
    const std::string configured = config ? config->value("app/language", "") : "";
    const std::string wanted = configured.empty() ? engine::deviceLanguage() : configured;
    if (isSupported(wanted))
        language_ = wanted;
    else if (!configured.empty())
        LOG_INFO("Unsupported language:%s", configured.c_str());
    LOG_INFO("Language is:%s", language_.c_str());

    Json::Value texts;
    if (!IoKit::loadJsonValue("languages/" + language_ + ".json", texts) || !texts.isObject()) return;
    for (const std::string& key : texts.getMemberNames())
        if (texts[key].isString()) texts_[key] = texts[key].asString();
    LOG_INFO("translation added, (%lu) entries found", static_cast<unsigned long>(texts_.size()));
}

std::string Localization::localizedString(const std::string& key) const {
    if (texts_.empty()) return key;
    const auto text = texts_.find(key);
    if (text != texts_.end()) return text->second;
    LOG_INFO("Translation of word (%s) missed!", key.c_str());
    return key;
}

std::string Localization::makeLocalizedPath(const std::string& format, const std::string& language) const {
    std::string path = format;
    if (const auto place = path.find("%s"); place != std::string::npos)
        path.replace(place, 2, language.empty() ? language_ : language);
    return path;
}

namespace {

/// Placeholder in a text pattern: either "%2%", or a printf-style placeholder such as "%u", "%s", "%02d", "%.1f" or
/// "%1$s".
struct PatternPlace {
    std::size_t length = 0;    // 0 if the percent sign doesn't start a placeholder
    std::size_t argument = 0;  // number of the argument, starting at 1; 0 means the next one
    std::size_t width = 0;
    bool zeros = false;
    int precision = -1;
};

PatternPlace placeAt(const std::string& pattern, std::size_t start) {
    PatternPlace place;
    std::size_t at = start + 1;
    const auto is = [&](std::string_view characters) {
        return at < pattern.size() && characters.find(pattern[at]) != std::string_view::npos;
    };
    const auto number = [&] {
        std::size_t value = 0;
        while (is("0123456789") && value < 100) value = value * 10 + std::size_t(pattern[at++] - '0');
        return value;
    };
    place.zeros = is("0");
    const std::size_t first = number();
    if (first > 0 && is("%")) return {at + 1 - start, first};
    if (first > 0 && is("$")) {
        ++at;
        place.argument = first;
        place.zeros = is("0");
        place.width = number();
    } else {
        place.width = first;
    }
    if (is(".")) {
        ++at;
        place.precision = int(number());
    }
    while (is("lhz")) ++at;
    if (is("dufis")) place.length = at + 1 - start;
    return place;
}

std::string shown(const std::string& argument, const PatternPlace& place) {
    std::string text = argument;
    if (place.precision >= 0)
        if (const auto number = engine::numberFrom<double>(argument))
            text = engine::withDecimals(*number, place.precision);
    if (text.size() < place.width) text.insert(0, place.width - text.size(), place.zeros ? '0' : ' ');
    return text;
}

}  // namespace

std::string formatPattern(const std::string& pattern, const std::vector<std::string>& arguments) {
    std::string result;
    std::size_t next = 0, highest = 0;
    for (std::size_t at = 0; at < pattern.size();) {
        if (pattern[at] != '%') {
            result += pattern[at++];
        } else if (pattern.compare(at, 2, "%%") == 0) {
            result += '%';
            at += 2;
        } else if (const PatternPlace place = placeAt(pattern, at); place.length > 0) {
            const std::size_t argument = place.argument > 0 ? place.argument : ++next;
            highest = std::max(highest, argument);
            if (argument <= arguments.size()) result += shown(arguments[argument - 1], place);
            at += place.length;
        } else {
            result += pattern[at++];
        }
    }
    if (highest != arguments.size())
        LOG_WARNING("\"%s\" wants %zu arguments, not %zu", pattern.c_str(), highest, arguments.size());
    return result;
}

std::string replacePlaceholder(std::string text, const std::string& mark, const std::string& value) {
    if (mark.empty()) return text;
    for (std::size_t at = 0; (at = text.find(mark, at)) != std::string::npos; at += value.size())
        text.replace(at, mark.size(), value);
    return text;
}

}  // namespace qorv::utility
