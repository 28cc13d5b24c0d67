// Translations into the player's language, and the paths of localized files.
#pragma once
#include <string>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "utility/Singleton.h"

namespace qorv::utility {

/// Provides localized texts and the paths of localized files. The language is chosen when the game starts, so a change
/// to the setting "app/language" only takes effect after a restart.
class Localization {
public:
    static void initialize();
    void init();

    /// Returns the text, or the key itself if there is no text for it.
    std::string localizedString(const std::string& key) const;
    /// Replaces "%s" in the format with `language`, or with the current language if `language` is empty.
    std::string makeLocalizedPath(const std::string& format, const std::string& language) const;
    const std::string& language() const { return language_; }

private:
    std::unordered_map<std::string, std::string> texts_;
    std::string language_ = "zh";
};

inline std::string localizedString(const std::string& key) {
    return Singleton<Localization>::instance().localizedString(key);
}

/// Replaces the placeholders %1%, %2%... (or %s, %u, %d, in order) with the arguments. If there are more or fewer
/// arguments than placeholders, logs a warning and fills in as many as possible.
std::string formatPattern(const std::string& pattern, const std::vector<std::string>& arguments);
/// Replaces all occurrences of `placeholder` in the text with `value`. Placeholders inside `value` are not replaced.
std::string replacePlaceholder(std::string text, const std::string& placeholder, const std::string& value);

namespace details {
inline std::string argumentText(std::string text) { return text; }
inline std::string argumentText(const char* text) { return text; }
template <class Number>
requires std::is_integral_v<Number> || std::is_enum_v<Number> std::string argumentText(Number number) {
    if constexpr (std::is_enum_v<Number>)
        return std::to_string(std::underlying_type_t<Number>(number));
    else
        return std::to_string(number);
}
}  // namespace details

/// Returns the text for the key with its placeholders filled in. Never throws an exception, even if a translation
/// contains invalid placeholders.
template <class... Arguments>
std::string formatText(const std::string& key, const Arguments&... arguments) {
    return formatPattern(localizedString(key), {details::argumentText(arguments)...});
}

}  // namespace qorv::utility
