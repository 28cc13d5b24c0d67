#include "engine/Text.h"

#include <algorithm>
#include <cmath>

#include "engine/Director.h"
#include "engine/Layout.h"
#include "engine/Renderer.h"

namespace engine {
namespace {

/// Whether a line can break between two characters. Chinese text can break anywhere except before closing and after
/// opening punctuation. Other text only breaks at spaces.
bool canBreakBetween(char32_t previous, char32_t next) {
    constexpr std::u32string_view kClosing = U"。，、；：？！）》」』】”’…·%,.!?:;)", kOpening = U"（《「『【“‘(";
    constexpr auto isChinese = [](char32_t character) { return character >= 0x2E80; };
    if (next == U' ') return true;
    if (previous == U' ') return false;  // the line breaks before the space, and the next line omits it
    const bool isInLatinWord = !isChinese(previous) && !isChinese(next);
    if (isInLatinWord) return false;
    const bool isBeforeClosing = kClosing.find(next) != kClosing.npos;
    const bool isAfterOpening = kOpening.find(previous) != kOpening.npos;
    return !isBeforeClosing && !isAfterOpening;
}

float roundToPixel(float points) { return std::round(points * Director::kPixelsPerPoint) / Director::kPixelsPerPoint; }

}  // namespace

TextLabel::TextLabel() = default;
TextLabel::~TextLabel() = default;

TextLabel* TextLabel::create() { return initAndAutorelease(new TextLabel); }

TextLabel* TextLabel::create(const std::string& text, const std::string& fontPath, float size) {
    TextLabel* const label = create();
    label->setFont(Font::load(fontPath, size));
    label->setText(text);
    return label;
}

bool TextLabel::init() {
    setAnchor({0.5f, 0.5f});
    return Node::init();
}

void TextLabel::setText(const std::string& text) {
    // The font is null in the first call, which must set the content size even if the text is empty.
    const bool hasLayout = font_.get() != nullptr;
    if (text == text_ && hasLayout) return;
    text_ = text;
    updateLayout();
}

void TextLabel::setFont(Font* font) {
    if (!font || font_ == font) return;
    font_ = font;
    updateLayout();
}

void TextLabel::setWrapWidth(float width) {
    wrapWidth_ = width;
    updateLayout();
}

void TextLabel::setAlign(TextAlign align) {
    align_ = align;
    updateLayout();
}

void TextLabel::setLetterSpacing(float points) {
    letterSpacing_ = points;
    updateLayout();
}

void TextLabel::setOutline(Color color) { outlineColor_ = color; }

void TextLabel::updateLayout() {
    if (!font_) font_ = Font::load(fontPath_, fontSize_);
    if (!font_) font_ = Font::load(/*path=*/"", fontSize_);  // the default font
    placedCharacters_.clear();
    if (!font_) return;

    const std::vector<Line> lines = breakIntoLines();
    float width = wrapWidth_;
    if (wrapWidth_ <= 0)
        for (const Line& line : lines) width = std::max(width, line.width);
    alignLines(lines, width);
    setContentSize({width, font_->lineHeight() * float(lines.size())});
}

/// Splits the text into lines and fills `placedCharacters_`. Each line starts at (0, 0); `alignLines` then moves it to
/// its final position.
std::vector<TextLabel::Line> TextLabel::breakIntoLines() {
    std::vector<Line> lines = {{0, 0, 0}};
    std::size_t breakIndex = 0;  // last index at which the current line can break
    float widthBeforeBreak = 0, lineWidth = 0;
    const auto endLine = [&](std::size_t endIndex, float width) {
        lines.back().end = endIndex;
        lines.back().width = width;
        lines.push_back({endIndex, endIndex, 0});
        breakIndex = endIndex;
    };
    for (const char32_t character : decodeUtf8(text_)) {
        if (character == U'\n') {
            endLine(placedCharacters_.size(), lineWidth);
            lineWidth = 0;
            continue;
        }
        if (character == U'\0') break;
        const bool isControlCharacter = character < U' ';
        if (isControlCharacter) continue;
        const bool isFirstInLine = placedCharacters_.size() == lines.back().begin;
        if (!isFirstInLine && canBreakBetween(placedCharacters_.back().character, character)) {
            breakIndex = placedCharacters_.size();
            widthBeforeBreak = lineWidth;
        }
        placedCharacters_.push_back({{lineWidth, 0}, character});
        lineWidth += font_->glyph(character).advance + letterSpacing_;
        const bool fits = wrapWidth_ <= 0 || lineWidth <= wrapWidth_;
        // Each line has at least one character. Trailing spaces may exceed the width, because they are invisible.
        if (fits || isFirstInLine || character == U' ') continue;

        // Move everything after the last possible break to a new line. A word that is longer than a whole line is
        // split.
        const bool canBreak = breakIndex > lines.back().begin;
        const std::size_t nextBegin = canBreak ? breakIndex : placedCharacters_.size() - 1;
        endLine(nextBegin, canBreak ? widthBeforeBreak : placedCharacters_[nextBegin].position.x);
        while (nextBegin < placedCharacters_.size() && placedCharacters_[nextBegin].character == U' ')
            placedCharacters_.erase(placedCharacters_.begin() + long(nextBegin));
        const float nextLineStart =  // position in the current line
            nextBegin < placedCharacters_.size() ? placedCharacters_[nextBegin].position.x : lineWidth;
        for (std::size_t i = nextBegin; i < placedCharacters_.size(); ++i)
            placedCharacters_[i].position.x -= nextLineStart;
        lineWidth -= nextLineStart;
    }
    lines.back().end = placedCharacters_.size();
    lines.back().width = lineWidth;
    return lines;
}

void TextLabel::alignLines(const std::vector<Line>& lines, float width) {
    const float lineHeight = font_->lineHeight();
    const float height = lineHeight * float(lines.size());
    for (std::size_t lineIndex = 0; lineIndex < lines.size(); ++lineIndex) {
        const Line& line = lines[lineIndex];
        const float freeWidth = width - line.width;
        float left = 0;
        if (align_ == TextAlign::kCenter) left = roundToPixel(freeWidth / 2);
        if (align_ == TextAlign::kRight) left = roundToPixel(freeWidth);
        const float bottom = height - lineHeight * float(lineIndex + 1);
        const Point lineStart{left, bottom + font_->descent()};
        for (std::size_t i = line.begin; i < line.end; ++i)
            placedCharacters_[i].position = placedCharacters_[i].position + lineStart;
    }
}

bool TextLabel::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    const std::string& text = value.text();
    const auto number = value.number();
    const auto color = value.color();
    if (name == "text") {
        setText(text);
    } else if (name == "font") {
        fontPath_ = text;
        reloadFont();
    } else if (name == "font_size" && number) {
        fontSize_ = *number;
        reloadFont();
    } else if (name == "width" && number) {
        setWrapWidth(*number);
    } else if (name == "spacing" && number) {
        setLetterSpacing(*number);
    } else if (name == "outline" && color) {
        setOutline(*color);
    } else if (name == "align" && text == "left") {
        setAlign(TextAlign::kLeft);
    } else if (name == "align" && text == "center") {
        setAlign(TextAlign::kCenter);
    } else if (name == "align" && text == "right") {
        setAlign(TextAlign::kRight);
    } else {
        return Node::setLayoutProperty(name, value);
    }
    return true;
}

void TextLabel::reloadFont() {
    font_ = {};
    updateLayout();
}

void TextLabel::draw(Renderer& renderer) {
    if (!font_) return;
    if (outlineColor_) {
        // Draw the text in the outline colour, shifted in eight directions.
        constexpr Point kDirections[] = {{-1, 0},        {1, 0},        {0, -1},       {0, 1},
                                         {-0.7f, -0.7f}, {0.7f, -0.7f}, {-0.7f, 0.7f}, {0.7f, 0.7f}};
        const float outlineWidth = roundToPixel(std::max(font_->lineHeight() / 28, 1 / Director::kPixelsPerPoint));
        for (const Point direction : kDirections) drawCharacters(renderer, direction * outlineWidth, *outlineColor_);
    }
    drawCharacters(renderer, {0, 0}, Color());
}

void TextLabel::drawCharacters(Renderer& renderer, Point offset, Color color) const {
    for (const PlacedCharacter& placed : placedCharacters_) {
        const Font::Glyph& glyph = font_->glyph(placed.character);
        if (!glyph.texture) continue;
        const Rect target{placed.position + glyph.offset + offset, glyph.size};
        const float textureWidth = float(glyph.texture->pixelWidth());
        const float textureHeight = float(glyph.texture->pixelHeight());
        const float left = glyph.source.origin.x / textureWidth, right = glyph.source.right() / textureWidth;
        // The y axis of `source` points down, so `source.top()`, its largest y, is the lower edge of the glyph.
        const float top = glyph.source.origin.y / textureHeight, bottom = glyph.source.top() / textureHeight;
        const Quad quad{{{{target.origin.x, target.origin.y}, {left, bottom}},
                         {{target.right(), target.origin.y}, {right, bottom}},
                         {{target.origin.x, target.top()}, {left, top}},
                         {{target.right(), target.top()}, {right, top}}},
                        color};
        renderer.draw(glyph.texture, {&quad, 1});
    }
}

}  // namespace engine
