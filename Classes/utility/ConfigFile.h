#pragma once
#include <json/value.h>

#include <memory>
#include <string>
#include <vector>

namespace qorv::utility {

/// JSON settings file. Its values are accessed by key paths such as "net/gateway_server". All users of a file share one
/// object. Changes are only written to the file by `save`.
class ConfigFile {
public:
    /// Returns the shared object for the file. If the file can't be read, the object contains no values. The pointer is
    /// valid until `close` is called.
    static ConfigFile* create(const std::string& path);
    static void close(const std::string& path);
    bool init(const std::string& path);
    virtual ~ConfigFile() = default;

    /// Returns a null value if the key path doesn't exist.
    const Json::Value& value(const std::string& keyPath) const;

    // Numbers, booleans and strings are converted to the requested type. If the value is missing or can't be converted,
    // these functions return `fallback`.
    int value(const std::string& keyPath, int fallback) const;
    unsigned value(const std::string& keyPath, unsigned fallback) const;
    float value(const std::string& keyPath, float fallback) const;
    bool value(const std::string& keyPath, bool fallback) const;
    std::string value(const std::string& keyPath, const char* fallback) const;
    std::string value(const std::string& keyPath, const std::string& fallback) const;

    /// Creates missing objects along the key path. Replaces any value on the path that isn't an object.
    void setValue(const std::string& keyPath, const Json::Value& value);
    void setValue(const std::string& keyPath, int value) { setValue(keyPath, Json::Value(value)); }
    bool save();

private:
    static std::vector<std::string> resolveKeys(const std::string& keyPath);
    Json::Value document_;
    std::string path_;
};

}  // namespace qorv::utility
