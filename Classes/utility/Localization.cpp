#include "utility/Localization.h"

#include <json/json.h>

#include <algorithm>
#include <boost/format.hpp>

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
        if (texts[key].isString()) texts_.emplace(key, texts[key].asString());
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

std::string formatPattern(const std::string& pattern, const std::vector<std::string>& arguments) {
    try {
        boost::format format;
        format.exceptions(boost::io::no_error_bits);
        format.parse(pattern);
        if (format.expected_args() != int(arguments.size()))
            LOG_WARNING("\"%s\" wants %d arguments, not %zu", pattern.c_str(), format.expected_args(),
                        arguments.size());
        for (const std::string& argument : arguments) format % argument;
        return format.str();
    } catch (const std::exception& error) {
        LOG_WARNING("\"%s\" is no pattern: %s", pattern.c_str(), error.what());
        return pattern;
    }
}

}  // namespace qorv::utility
