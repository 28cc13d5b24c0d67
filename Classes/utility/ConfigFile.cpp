/*
 * Keeps one JSON tree in memory for each opened path, and reads or changes it by key paths split
 * at slashes. `create` loads the file on the first request and returns the same object afterwards,
 * so its users see one another's changes before anything is saved. The typed getters walk the tree
 * through the untyped `value` and pass the result to `convertOr`. `save` writes the whole tree
 * back, including keys that nobody changed.
 */
#include "utility/ConfigFile.h"

#include <map>
#include <sstream>

#include "utility/IoKit.h"
#include "utility/Logger.h"

namespace qorv::utility {
namespace {

/// Maps the paths of the open files to their objects. Never destroyed.
std::map<std::string, std::shared_ptr<ConfigFile>>& openConfigFiles() {
    static auto* const filesByPath = new std::map<std::string, std::shared_ptr<ConfigFile>>;
    return *filesByPath;
}

/// Converts the value to `T`, which corresponds to the JSON type `type`. Returns `fallback` if that isn't possible.
template <class T>
T convertOr(const T& fallback, const Json::Value& value, Json::ValueType type) {
    // JsonCpp also counts null as convertible, to 0, false or an empty string, so without the null
    // test a missing key would never give `fallback`. Numbers out of range fail the second test:
    // -1 read as unsigned gives `fallback`.
    const bool isConvertible = !value.isNull() && value.isConvertibleTo(type);
    return isConvertible ? value.as<T>() : fallback;
}

}  // namespace

ConfigFile* ConfigFile::create(const std::string& path) {
    // The path is compared as written, so users must spell it the same way to share an object.
    auto& file = openConfigFiles()[path];
    if (!file) {
        file = std::make_shared<ConfigFile>();
        file->init(path);
    }
    return file.get();
}

// Changes that weren't saved are lost, and the next `create` reads the file again.
void ConfigFile::close(const std::string& path) { openConfigFiles().erase(path); }

bool ConfigFile::init(const std::string& path) {
    path_ = path;
    if (!IoKit::loadJsonValue(path, document_)) LOG_INFO("utils::loadJsonValue failed! fullPath is :%s", path.c_str());
    return true;  // a missing file counts as empty, and `save` creates it
}

std::vector<std::string> ConfigFile::resolveKeys(const std::string& keyPath) {
    std::vector<std::string> keys;
    std::istringstream remainingPath(keyPath);
    for (std::string key; std::getline(remainingPath, key, '/');) keys.push_back(key);
    return keys;
}

const Json::Value& ConfigFile::value(const std::string& keyPath) const {
    const Json::Value* node = &document_;
    for (const std::string& key : resolveKeys(keyPath)) {
        if (node->isObject()) {
            // This const lookup gives null for a missing key and inserts nothing.
            node = &(*node)[key];
        } else {
            LOG_INFO("parent->isObject()");
            LOG_FAILED_ASSERTION();
            node = &Json::Value::nullSingleton();
        }
    }
    return *node;
}

int ConfigFile::value(const std::string& keyPath, int fallback) const {
    return convertOr(fallback, value(keyPath), Json::intValue);
}

unsigned ConfigFile::value(const std::string& keyPath, unsigned fallback) const {
    return convertOr(fallback, value(keyPath), Json::uintValue);
}

float ConfigFile::value(const std::string& keyPath, float fallback) const {
    return convertOr(fallback, value(keyPath), Json::realValue);
}

bool ConfigFile::value(const std::string& keyPath, bool fallback) const {
    return convertOr(fallback, value(keyPath), Json::booleanValue);
}

// Without this overload, a string literal would select the `bool` one, because converting a
// pointer to bool ranks above constructing a std::string.
std::string ConfigFile::value(const std::string& keyPath, const char* fallback) const {
    return value(keyPath, std::string(fallback));
}

std::string ConfigFile::value(const std::string& keyPath, const std::string& fallback) const {
    return convertOr(fallback, value(keyPath), Json::stringValue);
}

void ConfigFile::setValue(const std::string& keyPath, const Json::Value& value) {
    // Null is ignored, so this function can't be used to clear a value.
    if (value.isNull()) return;
    Json::Value* node = &document_;
    for (const std::string& key : resolveKeys(keyPath)) {
        if (!node->isObject()) {
            LOG_INFO("parent->isObject()");
            LOG_FAILED_ASSERTION();
            *node = Json::Value(Json::objectValue);
        }
        // Inserts null for a missing key, which the next round replaces with an object. Setting
        // "a/b" to 1 in an empty object gives {"a":{"b":1}}.
        node = &(*node)[key];
    }
    *node = value;
}

bool ConfigFile::save() { return IoKit::saveJsonValue(path_, document_); }

}  // namespace qorv::utility
