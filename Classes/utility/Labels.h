// Writing numbers and texts into labels.
#pragma once
#include <cstdint>
#include <locale>
#include <string>

#include "engine/Text.h"

namespace qorv {

/// Groups digits by thousands, with commas.
struct thousands_sep_facet : std::numpunct<char> {
    std::string do_grouping() const override { return "\3"; }
};

/// Prefix, value and suffix. A float shows two significant digits.
template <class T>
void setLabel(engine::TextLabel* label, const T& value, const std::string& prefix = "", const std::string& suffix = "");

/// The same with grouped thousands, and two decimals for a float.
template <class T>
void setLabelForNumber(engine::TextLabel* label, const T& value, const std::string& prefix = "",
                       const std::string& suffix = "");

/// "a/b"
template <class T>
void setLabelForFraction(engine::TextLabel* label, const T& a, const T& b);

/// Writes the text in its usual font, or in smaller letters where it would stand taller than that.
void setTextWithin(float height, engine::TextLabel* label, engine::Font* usual, const std::string& text);

/// Makes the label smaller where it is wider than that.
void narrowTo(float width, engine::TextLabel* label);

/// The text, or as much of it as fits into the width with "..." behind it.
std::string textWithin(float width, const std::string& text, engine::Font* font);

}  // namespace qorv
