#include "utility/Labels.h"

#include <algorithm>
#include <sstream>

#include "utility/Logger.h"

namespace qorv {
namespace {

/// Joins the parts into one string. The streams are reused, because creating a stream takes longer than writing to it.
std::string written(bool grouped, const auto&... parts) {
    static const std::locale grouping(std::locale(), new thousands_sep_facet);
    static std::ostringstream plainStream, groupedStream = [] {
        std::ostringstream stream;
        stream.imbue(grouping);
        stream << std::fixed;
        return stream;
    }();
    std::ostringstream& stream = grouped ? groupedStream : plainStream;
    stream.str("");
    stream.precision(2);
    (stream << ... << parts);
    return stream.str();
}

void show(engine::TextLabel* label, const std::string& text) {
    if (label)
        label->setText(text);
    else
        ASSERTION_LINE();
}

}  // namespace

template <class T>
void setLabel(engine::TextLabel* label, const T& value, const std::string& prefix, const std::string& suffix) {
    show(label, written(false, prefix, value, suffix));
}

template <class T>
void setLabelForNumber(engine::TextLabel* label, const T& value, const std::string& prefix, const std::string& suffix) {
    show(label, written(true, prefix, value, suffix));
}

template <class T>
void setLabelForFraction(engine::TextLabel* label, const T& a, const T& b) {
    show(label, written(false, a, '/', b));
}

void setTextWithin(float height, engine::TextLabel* label, engine::Font* usual, const std::string& text) {
    constexpr float kSmallerSizes[] = {11, 9, 7, 6};
    label->setFont(usual);
    label->setText(text);
    for (const float size : kSmallerSizes)
        if (label->contentSize().height > height) label->setFont(engine::Font::load("", size));
}

void shrinkToFit(float width, engine::TextLabel* label) {
    label->setScale(std::min(1.0f, width / label->contentSize().width));
}

std::string elidedText(float width, const std::string& text, engine::Font* font) {
    static const std::string kMore = "...";
    if (!font) return text;
    const std::u32string characters = engine::decodeUtf8(text);
    const float shortened = width - float(kMore.size()) * font->glyph(U'.').advance;
    float pen = 0;
    std::size_t fitting = 0;  // number of characters that fit in front of "..."
    for (const char32_t character : characters) {
        pen += font->glyph(character).advance;
        if (pen > width) return engine::encodeUtf8(characters.substr(0, fitting)) + kMore;
        if (pen <= shortened) ++fitting;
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
