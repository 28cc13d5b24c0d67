// Functions that show numbers and text in labels.
#pragma once
#include <cstdint>
#include <locale>
#include <string>

#include "engine/Text.h"

namespace qorv {

/// Number format that separates thousands with commas.
struct thousands_sep_facet : std::numpunct<char> {
    std::string do_grouping() const override { return "\3"; }
};

/// Shows a value between a prefix and a suffix. Floats are rounded to two significant digits.
template <class T>
void setLabel(engine::TextLabel* label, const T& value, const std::string& prefix = "", const std::string& suffix = "");

/// Like `setLabel`, but separates thousands with commas and shows floats with two decimals.
template <class T>
void setLabelForNumber(engine::TextLabel* label, const T& value, const std::string& prefix = "",
                       const std::string& suffix = "");

/// Shows a fraction, such as "3/10".
template <class T>
void setLabelForFraction(engine::TextLabel* label, const T& numerator, const T& denominator);

/// Shows the text in the default font, or in a smaller font if the text would be taller than `maxHeight`.
void setTextWithinHeight(float maxHeight, engine::TextLabel* label, engine::Font* defaultFont, const std::string& text);

/// Scales the label down if it's wider than `maxWidth`.
void shrinkToWidth(float maxWidth, engine::TextLabel* label);

/// Returns the text. If it's wider than `maxWidth`, truncates it and appends "...".
std::string elidedText(float maxWidth, const std::string& text, engine::Font* font);

}  // namespace qorv
