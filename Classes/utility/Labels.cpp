#include "utility/Labels.h"

#include <algorithm>
#include <sstream>

#include "utility/Logger.h"

namespace qorv {
namespace {

enum class NumberFormat { kPlain, kWithCommas };

/// Joins the parts into one string. The streams are reused, because creating a stream takes longer than writing to it.
template <NumberFormat kFormat>
std::string joinParts(const auto&... parts) {
    static std::ostringstream stream = [] {
        std::ostringstream newStream;
        if constexpr (kFormat == NumberFormat::kWithCommas) {
            newStream.imbue(std::locale(std::locale(), new thousands_sep_facet));
            newStream << std::fixed;
        }
        return newStream;
    }();
    stream.str("");
    stream.precision(2);
    (stream << ... << parts);
    return stream.str();
}

/// Shows the text. Logs a failed assertion if the label is null.
void showText(engine::TextLabel* label, const std::string& text) {
    if (label)
        label->setText(text);
    else
        LOG_FAILED_ASSERTION();
}

}  // namespace

template <class T>
void setLabel(engine::TextLabel* label, const T& value, const std::string& prefix, const std::string& suffix) {
    showText(label, joinParts<NumberFormat::kPlain>(prefix, value, suffix));
}

template <class T>
void setLabelForNumber(engine::TextLabel* label, const T& value, const std::string& prefix, const std::string& suffix) {
    showText(label, joinParts<NumberFormat::kWithCommas>(prefix, value, suffix));
}

template <class T>
void setLabelForFraction(engine::TextLabel* label, const T& numerator, const T& denominator) {
    showText(label, joinParts<NumberFormat::kPlain>(numerator, '/', denominator));
}

void setTextWithinHeight(float maxHeight, engine::TextLabel* label, engine::Font* defaultFont,
                         const std::string& text) {
    constexpr const char* kDefaultTypeface = "";
    constexpr float kSmallerSizes[] = {11, 9, 7, 6};
    label->setFont(defaultFont);
    label->setText(text);
    for (const float size : kSmallerSizes)
        if (label->contentSize().height > maxHeight) label->setFont(engine::Font::load(kDefaultTypeface, size));
}

void shrinkToWidth(float maxWidth, engine::TextLabel* label) {
    label->setScale(std::min(1.0f, maxWidth / label->contentSize().width));
}

std::string elidedText(float maxWidth, const std::string& text, engine::Font* font) {
    static const std::string kEllipsis = "...";
    if (!font) return text;
    const std::u32string characters = engine::decodeUtf8(text);
    const float ellipsisWidth = float(kEllipsis.size()) * font->glyph(U'.').advance;
    float textWidth = 0;
    std::size_t charactersBeforeEllipsis = 0;
    for (const char32_t character : characters) {
        textWidth += font->glyph(character).advance;
        if (textWidth > maxWidth) return engine::encodeUtf8(characters.substr(0, charactersBeforeEllipsis)) + kEllipsis;
        // Don't truncate the text yet: the rest may still fit. Only count the characters that fit in front of an
        // ellipsis.
        if (textWidth <= maxWidth - ellipsisWidth) ++charactersBeforeEllipsis;
    }
    return text;
}

template void setLabel(engine::TextLabel*, const unsigned&, const std::string&, const std::string&);
template void setLabel(engine::TextLabel*, const int&, const std::string&, const std::string&);
template void setLabel(engine::TextLabel*, const std::uint64_t&, const std::string&, const std::string&);
template void setLabel(engine::TextLabel*, const float&, const std::string&, const std::string&);
template void setLabel(engine::TextLabel*, const std::string&, const std::string&, const std::string&);
template void setLabelForNumber(engine::TextLabel*, const unsigned&, const std::string&, const std::string&);
template void setLabelForNumber(engine::TextLabel*, const float&, const std::string&, const std::string&);
template void setLabelForFraction(engine::TextLabel*, const unsigned&, const unsigned&);
template void setLabelForFraction(engine::TextLabel*, const int&, const int&);
template void setLabelForFraction(engine::TextLabel*, const std::uint64_t&, const std::uint64_t&);

}  // namespace qorv
