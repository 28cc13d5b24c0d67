#include "global_data/FilledTemplate.h"

namespace qorv::global_data {

std::string filledTemplate(std::string text, const MessageParameters& parameters) {
    for (const auto& parameter : parameters) {
        const std::string& key = parameter.key();
        if (key.empty()) continue;
        for (std::size_t at = 0; (at = text.find(key, at)) != std::string::npos; at += parameter.value().size())
            text.replace(at, key.size(), parameter.value());
    }
    return text;
}

}  // namespace qorv::global_data
