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
constexpr const char* kSupportedLanguages[] = {"zh", "en"};

bool isSupported(const std::string& language) {
    const auto* const end = std::end(kSupportedLanguages);
    return std::find(std::begin(kSupportedLanguages), end, language) != end;
}

}  // namespace

void Localization::initialize() { Singleton<Localization>::instance().init(); }

void Localization::init() {
    const ConfigFile* const config = ConfigFile::create(kConfigFile);
    if (!config) {
        LOG_INFO("Can't create config file with file name:%s", kConfigFile);
        LOG_FAILED_ASSERTION();
    }
    const std::string configuredLanguage = config ? config->value("app/language", "") : "";
    const std::string preferredLanguage = configuredLanguage.empty() ? engine::deviceLanguage() : configuredLanguage;
    // An unsupported language doesn't change `language_`, whose default is "zh".
    if (isSupported(preferredLanguage))
        language_ = preferredLanguage;
    else if (!configuredLanguage.empty())
        LOG_INFO("Unsupported language:%s", configuredLanguage.c_str());
    LOG_INFO("Language is:%s", language_.c_str());

    Json::Value texts;
    if (!IoKit::loadJsonValue("languages/" + language_ + ".json", texts) || !texts.isObject()) return;
    for (const std::string& key : texts.getMemberNames())
        if (texts[key].isString()) texts_[key] = texts[key].asString();
    LOG_INFO("translation added, (%lu) entries found", static_cast<unsigned long>(texts_.size()));
}

std::string Localization::localizedString(const std::string& key) const {
    if (texts_.empty()) return key;  // no texts are loaded, so don't log each missing one
    const auto text = texts_.find(key);
    if (text != texts_.end()) return text->second;
    LOG_INFO("Translation of word (%s) missed!", key.c_str());
    return key;
}

std::string Localization::makeLocalizedPath(const std::string& format, const std::string& language) const {
    std::string path = format;
    constexpr std::string_view kPlaceholder = "%s";
    const auto position = path.find(kPlaceholder);
    if (position != std::string::npos)
        path.replace(position, kPlaceholder.size(), language.empty() ? language_ : language);
    return path;
}

namespace {

/// Placeholder in a text pattern: either "%2%", or a printf-style placeholder such as "%u", "%s", "%02d", "%.1f" or
/// "%1$s".
struct Placeholder {
    std::size_t length = 0;          // 0 if the percent sign doesn't start a placeholder
    std::size_t argumentNumber = 0;  // starts at 1; 0 means the next argument
    std::size_t minWidth = 0;
    bool isPaddedWithZeros = false;
    int decimals = -1;  // -1 to leave the number as it is
};

/// Parses the placeholder whose percent sign is at position `start`.
Placeholder parsePlaceholder(const std::string& pattern, std::size_t start) {
    Placeholder placeholder;
    std::size_t position = start + 1;
    const auto isNextOneOf = [&](std::string_view characters) {
        return position < pattern.size() && characters.find(pattern[position]) != std::string_view::npos;
    };
    const auto readNumber = [&] {
        std::size_t number = 0;  // at most three digits, so that a malformed pattern can't request a huge width
        while (isNextOneOf("0123456789") && number < 100) number = number * 10 + std::size_t(pattern[position++] - '0');
        return number;
    };
    placeholder.isPaddedWithZeros = isNextOneOf("0");
    const std::size_t firstNumber = readNumber();
    // The first number is an argument number in "%2%" and "%2$s", but a width in "%2d".
    if (firstNumber > 0 && isNextOneOf("%")) return {.length = position + 1 - start, .argumentNumber = firstNumber};
    if (firstNumber > 0 && isNextOneOf("$")) {
        ++position;
        placeholder.argumentNumber = firstNumber;
        placeholder.isPaddedWithZeros = isNextOneOf("0");
        placeholder.minWidth = readNumber();
    } else {
        placeholder.minWidth = firstNumber;
    }
    if (isNextOneOf(".")) {
        ++position;
        placeholder.decimals = int(readNumber());
    }
    while (isNextOneOf("lhz")) ++position;  // length modifiers have no effect
    if (isNextOneOf("dufis")) placeholder.length = position + 1 - start;
    return placeholder;
}

std::string formatArgument(const std::string& argument, const Placeholder& placeholder) {
    std::string text = argument;
    if (placeholder.decimals >= 0)
        if (const auto number = engine::parseNumber<double>(argument))
            text = engine::formatDecimal(*number, placeholder.decimals);
    if (text.size() < placeholder.minWidth)
        text.insert(0, placeholder.minWidth - text.size(), placeholder.isPaddedWithZeros ? '0' : ' ');
    return text;
}

}  // namespace

std::string formatPattern(const std::string& pattern, const std::vector<std::string>& arguments) {
    std::string result;
    std::size_t unnumberedPlaceholders = 0, expectedArguments = 0;
    for (std::size_t position = 0; position < pattern.size();) {
        if (pattern[position] != '%') {
            result += pattern[position++];
        } else if (pattern.compare(position, 2, "%%") == 0) {
            result += '%';
            position += 2;
        } else if (const Placeholder placeholder = parsePlaceholder(pattern, position); placeholder.length > 0) {
            const std::size_t argumentNumber =
                placeholder.argumentNumber > 0 ? placeholder.argumentNumber : ++unnumberedPlaceholders;
            expectedArguments = std::max(expectedArguments, argumentNumber);
            if (argumentNumber <= arguments.size())
                result += formatArgument(arguments[argumentNumber - 1], placeholder);
            position += placeholder.length;
        } else {
            result += pattern[position++];
        }
    }
    if (expectedArguments != arguments.size())
        LOG_WARNING("\"%s\" wants %zu arguments, not %zu", pattern.c_str(), expectedArguments, arguments.size());
    return result;
}

std::string replacePlaceholder(std::string text, const std::string& placeholder, const std::string& value) {
    if (placeholder.empty()) return text;
    std::size_t position = text.find(placeholder);
    while (position != std::string::npos) {
        text.replace(position, placeholder.size(), value);
        position = text.find(placeholder, position + value.size());
    }
    return text;
}

}  // namespace qorv::utility
