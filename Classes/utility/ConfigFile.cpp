#include "utility/ConfigFile.h"

#include <map>
#include <sstream>

#include "utility/IoKit.h"
#include "utility/Logger.h"

namespace qorv::utility {
namespace {

std::map<std::string, std::shared_ptr<ConfigFile>>& files() {
    static auto* const all = new std::map<std::string, std::shared_ptr<ConfigFile>>;
    return *all;
}

template <class T>
T converted(const Json::Value& node, Json::ValueType type, const T& fallback) {
    return !node.isNull() && node.isConvertibleTo(type) ? node.as<T>() : fallback;
}

}  // namespace

ConfigFile* ConfigFile::create(const std::string& path) {
    auto& file = files()[path];
    if (!file) {
        file = std::make_shared<ConfigFile>();
        file->init(path);
    }
    return file.get();
}

void ConfigFile::close(const std::string& path) { files().erase(path); }

bool ConfigFile::init(const std::string& path) {
    path_ = path;
    if (!IoKit::loadJsonValue(path, document_)) LOG_INFO("utils::loadJsonValue failed! fullPath is :%s", path.c_str());
    return true;
}

std::vector<std::string> ConfigFile::resolveKeys(const std::string& keyPath) {
    std::vector<std::string> keys;
    std::istringstream rest(keyPath);
    for (std::string key; std::getline(rest, key, '/');) keys.push_back(key);
    return keys;
}

const Json::Value& ConfigFile::value(const std::string& keyPath) const {
    const Json::Value* node = &document_;
    for (const std::string& key : resolveKeys(keyPath)) {
        if (node->isObject()) {
            node = &(*node)[key];
        } else {
            LOG_INFO("parent->isObject()");
            ASSERTION_LINE();
            node = &Json::Value::nullSingleton();
        }
    }
    return *node;
}

int ConfigFile::value(const std::string& keyPath, int fallback) const {
    return converted(value(keyPath), Json::intValue, fallback);
}

unsigned ConfigFile::value(const std::string& keyPath, unsigned fallback) const {
    return converted(value(keyPath), Json::uintValue, fallback);
}

float ConfigFile::value(const std::string& keyPath, float fallback) const {
    return converted(value(keyPath), Json::realValue, fallback);
}

bool ConfigFile::value(const std::string& keyPath, bool fallback) const {
    return converted(value(keyPath), Json::booleanValue, fallback);
}

std::string ConfigFile::value(const std::string& keyPath, const char* fallback) const {
    return value(keyPath, std::string(fallback));
}

std::string ConfigFile::value(const std::string& keyPath, const std::string& fallback) const {
    return converted(value(keyPath), Json::stringValue, fallback);
}

void ConfigFile::setValue(const std::string& keyPath, const Json::Value& value) {
    if (value.isNull()) return;
    Json::Value* node = &document_;
    for (const std::string& key : resolveKeys(keyPath)) {
        if (!node->isObject()) {
            LOG_INFO("parent->isObject()");
            ASSERTION_LINE();
            *node = Json::Value(Json::objectValue);
        }
        node = &(*node)[key];
    }
    *node = value;
}

bool ConfigFile::save() { return IoKit::saveJsonValue(path_, document_); }

}  // namespace qorv::utility
