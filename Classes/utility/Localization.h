// The texts of the player's language, by key, and the folder of that language.
#pragma once
#include <string>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "utility/Singleton.h"

namespace qorv::utility {

/// Chosen once at start-up: a change of "app/language" counts from the next start on.
class Localization {
public:
    static void initialize();
    void init();

    /// The key itself when there is no such text.
    std::string localizedString(const std::string& key) const;
    /// The format's "%s" replaced by a language; an empty one stands for the current.
    std::string makeLocalizedPath(const std::string& format, const std::string& language) const;
    const std::string& language() const { return language_; }

private:
    std::unordered_map<std::string, std::string> texts_;
    std::string language_ = "zh";
};

inline std::string localizedString(const std::string& key) {
    return Singleton<Localization>::instance().localizedString(key);
}

/// Fills a pattern's places %1%, %2%... (or %s, %u, %d, in order). What does not fit is logged, and as much shown as
/// can be.
std::string formatPattern(const std::string& pattern, const std::vector<std::string>& arguments);
/// Puts the value in every place of the mark, of which the value itself may hold one.
std::string fillMarks(std::string text, const std::string& mark, const std::string& value);

namespace details {
inline std::string textOf(std::string text) { return text; }
inline std::string textOf(const char* text) { return text; }
/// With no more decimals than it has.
std::string textOf(float number);
std::string textOf(double number);
template <class Number>
requires std::is_integral_v<Number> || std::is_enum_v<Number> std::string textOf(Number number) {
    if constexpr (std::is_enum_v<Number>)
        return std::to_string(std::underlying_type_t<Number>(number));
    else
        return std::to_string(number);
}
}  // namespace details

/// The text of the key with its places filled. Never throws, whatever a translation holds.
template <class... Arguments>
std::string formatText(const std::string& key, const Arguments&... arguments) {
    return formatPattern(localizedString(key), {details::textOf(arguments)...});
}

}  // namespace qorv::utility
