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

constexpr const char* kStoreFile = "settings.kv";
constexpr const char* kSecretFile = ".secret";
constexpr std::size_t kSecretLength = 32;

std::string pathOf(const char* name) { return Files::instance().writableFolder() + name; }

void append(std::string& bytes, const std::string& text) { bytes += std::to_string(text.size()) + ':' + text; }

/// Reads one entry of the form "length:text" and removes it from `bytes`. Returns false if there is no valid entry.
bool take(std::string_view& bytes, std::string& text) {
    std::size_t length = 0;
    const auto [end, error] = std::from_chars(bytes.data(), bytes.data() + bytes.size(), length);
    if (error != std::errc() || end == bytes.data() + bytes.size() || *end != ':') return false;
    bytes.remove_prefix(std::size_t(end - bytes.data()) + 1);
    if (length > bytes.size()) return false;
    text = bytes.substr(0, length);
    bytes.remove_prefix(length);
    return true;
}

}  // namespace

struct KeyValueStore::State {
    std::map<std::string, std::string> values;
    bool loaded = false;

    std::map<std::string, std::string>& all() {
        if (loaded) return values;
        loaded = true;
        const std::string path = pathOf(kStoreFile);
        const auto bytes = Files::instance().read(path);
        if (!bytes && !Files::instance().exists(path)) return values;
        std::string_view rest;
        if (bytes) rest = *bytes;
        std::string key, value;
        bool whole = bytes.has_value();
        while (whole && !rest.empty()) {
            whole = take(rest, key) && take(rest, value);
            if (whole) values[key] = value;
        }
        if (!whole) {
            writeSystemLog(LogLevel::kError, "storage", "damaged settings are kept as " + path + ".damaged");
            std::error_code error;
            std::filesystem::rename(path, path + ".damaged", error);
            if (!error) save();
        }
        return values;
    }

    bool save() const {
        std::string bytes;
        for (const auto& [key, value] : values) {
            append(bytes, key);
            append(bytes, value);
        }
        return writeAtomically(pathOf(kStoreFile), bytes, true);
    }
};

KeyValueStore::KeyValueStore() : state_(new State) {}

KeyValueStore& KeyValueStore::instance() {
    static auto* const store = new KeyValueStore;
    return *store;
}

bool KeyValueStore::has(const std::string& key) const { return state_->all().contains(key); }

std::string KeyValueStore::text(const std::string& key, const std::string& fallback) const {
    const auto value = state_->all().find(key);
    return value == state_->all().end() ? fallback : value->second;
}

int KeyValueStore::integer(const std::string& key, int fallback) const {
    return numberFrom<int>(text(key)).value_or(fallback);
}

bool KeyValueStore::flag(const std::string& key, bool fallback) const { return integer(key, fallback) != 0; }
void KeyValueStore::setText(const std::string& key, const std::string& value) { state_->all()[key] = value; }
void KeyValueStore::setInteger(const std::string& key, int value) { setText(key, std::to_string(value)); }
void KeyValueStore::setFlag(const std::string& key, bool value) { setInteger(key, value); }

bool KeyValueStore::flush() {
    state_->all();  // loads the settings: otherwise, saving would replace them with an empty file
    const bool saved = state_->save();
    if (!saved) writeSystemLog(LogLevel::kError, "storage", "the settings could not be saved");
    return saved;
}

namespace {
std::string& language() {
    static auto* const chosen = new std::string("zh");
    return *chosen;
}
}  // namespace

std::string deviceLanguage() { return language(); }
void setDeviceLanguage(std::string chosen) { language() = std::move(chosen); }

std::string deviceSecret() {
    const std::string path = pathOf(kSecretFile);
    const auto known = Files::instance().read(path);
    if (known && known->size() == kSecretLength) return *known;
    if (!known && Files::instance().exists(path)) return "";  // with a new secret, existing data could not be decrypted
    std::random_device source;
    std::string secret;
    while (secret.size() < kSecretLength) secret += char(source());
    return writeAtomically(path, secret, true) ? secret : std::string();
}

}  // namespace engine
