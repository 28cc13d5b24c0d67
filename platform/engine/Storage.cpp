/*
 * Keeps the settings in a map in memory and stores them as one file of length-prefixed keys and
 * values. The first access loads the file; setters then change only the map until `flush` writes
 * it all. Integers and flags are converted to and from text. The device secret has its own file
 * and bypasses the map, and the language is held only in memory.
 */
#include "engine/Storage.h"

#include <charconv>
#include <filesystem>
#include <map>
#include <random>

#include "engine/Files.h"
#include "engine/Numbers.h"
#include "engine/SystemLog.h"

namespace engine {
namespace {

constexpr const char* kSettingsFile = "settings.kv";
constexpr const char* kSecretFile = ".secret";
constexpr std::size_t kSecretLength = 32;

// The name is appended directly, so the folder must already end with a separator.
std::string pathOf(const char* name) { return Files::instance().writableFolder() + name; }

/// Adds an entry of the form "length:text".
void appendText(std::string& bytes, const std::string& text) { bytes += std::to_string(text.size()) + ':' + text; }

/// Reads one entry of the form "length:text" and removes it from `bytes`. Returns false if there is no valid entry.
bool removeText(std::string_view& bytes, std::string& text) {
    const char* const bytesEnd = bytes.data() + bytes.size();
    std::size_t length = 0;
    // For "3:abc1:x", this reads 3, `text` becomes "abc" and "1:x" remains. A length that
    // overflows is reported as an error.
    const auto [lengthEnd, error] = std::from_chars(bytes.data(), bytesEnd, length);
    if (error != std::errc() || lengthEnd == bytesEnd || *lengthEnd != ':') return false;
    bytes.remove_prefix(std::size_t(lengthEnd - bytes.data()) + 1);
    // Without this check, `substr` would silently return a shortened text for a truncated file.
    if (length > bytes.size()) return false;
    text = bytes.substr(0, length);
    bytes.remove_prefix(length);
    return true;
}

}  // namespace

struct KeyValueStore::State {
    std::map<std::string, std::string> values;
    bool isLoaded = false;

    /// Returns the settings. The first call loads them from the device.
    std::map<std::string, std::string>& loadedValues() {
        ensureLoaded();
        return values;
    }

    void ensureLoaded() {
        if (isLoaded) return;
        // Set before loading, so that a missing or damaged file is not tried again at each access.
        isLoaded = true;
        load();
    }

    void load() {
        const std::string path = pathOf(kSettingsFile);
        if (!Files::instance().exists(path)) return;
        const auto bytes = Files::instance().read(path);
        // Entries parsed before the damage stay in `values`, and the `save` below writes them to a
        // new file. A file that can't be read counts as damaged too.
        const bool isComplete = bytes && parseValues(*bytes);
        if (isComplete) return;
        writeSystemLog(LogLevel::kError, "storage", "damaged settings are kept as " + path + ".damaged");
        std::error_code error;
        std::filesystem::rename(path, path + ".damaged", error);
        if (!error) save();  // if it couldn't be renamed, don't overwrite the damaged file
    }

    /// Adds the settings in `bytes` to `values`, up to the first invalid one. Returns whether all of them are valid.
    bool parseValues(std::string_view bytes) {
        std::string key, value;
        while (!bytes.empty()) {
            // A key without a valid value is dropped. If a key occurs twice, the later value wins.
            const bool isValid = removeText(bytes, key) && removeText(bytes, value);
            if (!isValid) return false;
            values[key] = value;
        }
        return true;
    }

    // Writes key "a" with value "12" as "1:a2:12". Lengths count bytes, so texts may contain
    // colons or line breaks. The settings must be loaded before this is called.
    bool save() const {
        std::string bytes;
        for (const auto& [key, value] : values) {
            appendText(bytes, key);
            appendText(bytes, value);
        }
        return writeAtomically(pathOf(kSettingsFile), bytes, /*ownerOnly=*/true);
    }
};

KeyValueStore::KeyValueStore() : state_(new State) {}

KeyValueStore& KeyValueStore::instance() {
    // Never deleted, so the store remains usable while other static objects are destroyed.
    static auto* const store = new KeyValueStore;
    return *store;
}

bool KeyValueStore::has(const std::string& key) const { return state_->loadedValues().contains(key); }

std::string KeyValueStore::text(const std::string& key, const std::string& fallback) const {
    const auto value = state_->loadedValues().find(key);
    return value == state_->loadedValues().end() ? fallback : value->second;
}

int KeyValueStore::integer(const std::string& key, int fallback) const {
    // The fallback also applies to stored text that doesn't parse as an integer.
    return parseNumber<int>(text(key)).value_or(fallback);
}

// Any integer other than 0 counts as true; `setFlag` stores 1 or 0.
bool KeyValueStore::flag(const std::string& key, bool fallback) const { return integer(key, fallback) != 0; }
void KeyValueStore::setText(const std::string& key, const std::string& value) { state_->loadedValues()[key] = value; }
void KeyValueStore::setInteger(const std::string& key, int value) { setText(key, std::to_string(value)); }
void KeyValueStore::setFlag(const std::string& key, bool value) { setInteger(key, value); }

bool KeyValueStore::flush() {
    state_->ensureLoaded();  // otherwise, `save` could overwrite the stored settings with an empty file
    const bool isSaved = state_->save();
    if (!isSaved) writeSystemLog(LogLevel::kError, "storage", "the settings could not be saved");
    return isSaved;
}

namespace {
std::string& currentLanguage() {
    static auto* const language = new std::string("zh");
    return *language;
}
}  // namespace

std::string deviceLanguage() { return currentLanguage(); }
void setDeviceLanguage(std::string language) { currentLanguage() = std::move(language); }

std::string deviceSecret() {
    const std::string path = pathOf(kSecretFile);
    const auto existingSecret = Files::instance().read(path);
    if (existingSecret && existingSecret->size() == kSecretLength) return *existingSecret;
    // Tells an unreadable file from a missing one. A missing file, or one with another length,
    // leads to a new secret.
    const bool isUnreadable = !existingSecret && Files::instance().exists(path);
    if (isUnreadable) return "";  // a new secret couldn't decrypt existing data
    std::random_device randomDevice;
    std::string newSecret;
    while (newSecret.size() < kSecretLength) newSecret += char(randomDevice());
    const bool isSaved = writeAtomically(path, newSecret, /*ownerOnly=*/true);
    // A secret that wasn't saved is not returned, because the next call would create a different
    // one and data encrypted with the first would be lost.
    return isSaved ? newSecret : std::string();
}

}  // namespace engine
