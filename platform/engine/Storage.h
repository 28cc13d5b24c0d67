// What the device keeps of the application: its settings, and one secret.
#pragma once
#include <string>

namespace engine {

/// Settings by key, written to the device by `flush`, whole or not at all. Main thread only. A damaged file is kept
/// under another name, and what can be read of it stays.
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

/// 32 random bytes, made at first use and readable by the application alone. They lie outside the settings. Empty when
/// the device cannot keep them.
std::string deviceSecret();

/// The language that the player has chosen for the device, as two letters: "en". Set by the host, and by tests.
std::string deviceLanguage();
void setDeviceLanguage(std::string language);

}  // namespace engine
