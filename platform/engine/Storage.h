// Data that the application stores on the device: its settings and a secret.
#pragma once
#include <string>

namespace engine {

/// Settings as key-value pairs. `flush` writes all of them to the device atomically. If the settings file is damaged,
/// it is renamed, and the settings that could still be read are kept. Main thread only.
class KeyValueStore {
public:
    static KeyValueStore& instance();

    std::string text(const std::string& key, const std::string& fallback = "") const;
    int integer(const std::string& key, int fallback = 0) const;
    bool flag(const std::string& key, bool fallback = false) const;
    void setText(const std::string& key, const std::string& value);
    void setInteger(const std::string& key, int value);
    void setFlag(const std::string& key, bool value);
    bool has(const std::string& key) const;
    bool flush();

private:
    KeyValueStore();
    ~KeyValueStore() = delete;
    struct State;
    State* state_;
};

/// Returns a secret of 32 random bytes. It is created on first use and stored separately from the settings, in a file
/// that only the application can read. Returns an empty string if the secret can't be stored or read.
std::string deviceSecret();

/// The language selected on the device, as a two-letter code such as "en". Set by the Java application before the game
/// starts, and by tests.
std::string deviceLanguage();
void setDeviceLanguage(std::string language);

}  // namespace engine
