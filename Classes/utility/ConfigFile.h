// A JSON document by its file, read and written by key paths such as "net/gateway_server".
#pragma once
#include <json/value.h>

#include <memory>
#include <string>
#include <vector>

namespace qorv::utility {

/// One object a path, shared by all that ask. Changes reach the file with `save`.
class ConfigFile {
public:
    /// A file that cannot be read is an empty document. Valid until `close`.
    static ConfigFile* create(const std::string& path);
    static void close(const std::string& path);
    bool init(const std::string& path);
    virtual ~ConfigFile() = default;

    /// The null value when there is no such node.
    const Json::Value& value(const std::string& keyPath) const;

    // Numbers, switches and texts are converted into each other: 0 is false. The default for what cannot be.
    int value(const std::string& keyPath, int fallback) const;
    unsigned value(const std::string& keyPath, unsigned fallback) const;
    float value(const std::string& keyPath, float fallback) const;
    bool value(const std::string& keyPath, bool fallback) const;
    std::string value(const std::string& keyPath, const char* fallback) const;
    std::string value(const std::string& keyPath, const std::string& fallback) const;

    /// Makes missing levels; what stands in the way and is no object is replaced.
    void setValue(const std::string& keyPath, const Json::Value& value);
    void setValue(const std::string& keyPath, int value) { setValue(keyPath, Json::Value(value)); }
    bool save();

private:
    static std::vector<std::string> resolveKeys(const std::string& keyPath);
    Json::Value document_;
    std::string path_;
};

}  // namespace qorv::utility
