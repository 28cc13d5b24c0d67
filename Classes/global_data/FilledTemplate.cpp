/*
 * Fills in one parameter after another, each working on the text that the previous replacement
 * returned.
 */
#include "global_data/FilledTemplate.h"

#include "utility/Localization.h"

namespace qorv::global_data {

std::string fillTemplate(std::string text, const MessageParameters& parameters) {
    for (const auto& parameter : parameters)
        text = utility::replacePlaceholder(std::move(text), parameter.key(), parameter.value());
    return text;
}

}  // namespace qorv::global_data
