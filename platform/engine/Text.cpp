#include "engine/Text.h"

#include <algorithm>
#include <cmath>

#include "engine/Director.h"
#include "engine/Layout.h"
#include "engine/Renderer.h"

namespace engine {
namespace {

/// Whether a line can break between two characters. Chinese text can break anywhere, but not before closing punctuation
/// and not after opening punctuation. Other text only breaks at spaces.
bool canBreakBetween(char32_t before, char32_t after) {
    constexpr std::u32string_view kClosing = U"。，、；：？！）》」』】”’…·%,.!?:;)", kOpening = U"（《「『【“‘(";
    constexpr auto isChinese = [](char32_t c) { return c >= 0x2E80; };
    if (after == U' ') return true;
    return before != U' ' && (isChinese(before) || isChinese(after)) && kClosing.find(after) == kClosing.npos &&
           kOpening.find(before) == kOpening.npos;
}

float toPixel(float points) { return std::round(points * Director::kPixelsPerPoint) / Director::kPixelsPerPoint; }

}  // namespace

TextLabel::TextLabel() = default;
TextLabel::~TextLabel() = default;

TextLabel* TextLabel::create() { return initialized(new TextLabel); }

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
    if (text == text_ && font_) return;
    text_ = text;
    arrange();
}

void TextLabel::setFont(Font* font) {
    if (!font || font_ == font) return;
    font_ = font;
    fontSize_ = 0;
    arrange();
}

void TextLabel::setWrapWidth(float width) {
    wrapWidth_ = width;
    arrange();
}

void TextLabel::setAlign(TextAlign align) {
    align_ = align;
    arrange();
}

void TextLabel::setLetterSpacing(float points) {
    letterSpacing_ = points;
    arrange();
}

void TextLabel::setOutline(Color color) { outline_ = color; }

void TextLabel::arrange() {
    if (!font_) font_ = Font::load(fontPath_, fontSize_);
    if (!font_) font_ = Font::load("", fontSize_);
    placed_.clear();
    if (!font_) return;

    struct Line {
        std::size_t begin, end;  // indices in `placed_`
        float width;
    };
    std::vector<Line> lines = {{0, 0, 0}};
    std::size_t breakAt = 0;  // last position at which the current line can break
    float widthAtBreak = 0, pen = 0;
    const auto endLine = [&](std::size_t next, float width) {
        lines.back().end = next;
        lines.back().width = width;
        lines.push_back({next, next, 0});
        breakAt = next;
    };
    for (const char32_t character : decodeUtf8(text_)) {
        if (character == U'\n') {
            endLine(placed_.size(), pen);
            pen = 0;
            continue;
        }
        if (character == U'\0') break;
        if (character < U' ') continue;
        const float advance = font_->glyph(character).advance + letterSpacing_;
        const bool first = placed_.size() == lines.back().begin;
        if (!first && canBreakBetween(placed_.back().character, character)) {
            breakAt = placed_.size();
            widthAtBreak = pen;
        }
        placed_.push_back({{pen, 0}, character});
        pen += advance;
        if (wrapWidth_ <= 0 || pen <= wrapWidth_ || first || character == U' ') continue;
        // Move everything after the last possible break to a new line. A single word that is too long is split.
        const bool breaks = breakAt > lines.back().begin;
        std::size_t next = breaks ? breakAt : placed_.size() - 1;
        endLine(next, breaks ? widthAtBreak : placed_[next].pen.x);
        while (next < placed_.size() && placed_[next].character == U' ') placed_.erase(placed_.begin() + long(next));
        const float shift = next < placed_.size() ? placed_[next].pen.x : pen;
        for (std::size_t i = next; i < placed_.size(); ++i) placed_[i].pen.x -= shift;
        pen -= shift;
    }
    lines.back().end = placed_.size();
    lines.back().width = pen;

    float width = wrapWidth_;
    if (wrapWidth_ <= 0)
        for (const Line& line : lines) width = std::max(width, line.width);
    const float lineHeight = font_->lineHeight();
    const float height = lineHeight * float(lines.size());
    for (std::size_t l = 0; l < lines.size(); ++l) {
        const float free = width - lines[l].width;
        const Point origin{align_ == TextAlign::kLeft    ? 0
                           : align_ == TextAlign::kRight ? toPixel(free)
                                                         : toPixel(free / 2),
                           height - lineHeight * float(l + 1) + font_->descent()};
        for (std::size_t i = lines[l].begin; i < lines[l].end; ++i) placed_[i].pen = placed_[i].pen + origin;
    }
    setContentSize({width, height});
}

bool TextLabel::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    const auto refont = [this] {
        font_ = {};
        arrange();
    };
    if (name == "text") return setText(value.text()), true;
    if (name == "font") return fontPath_ = value.text(), refont(), true;
    if (const auto number = value.number()) {
        if (name == "font_size") return fontSize_ = *number, refont(), true;
        if (name == "width") return setWrapWidth(*number), true;
        if (name == "spacing") return setLetterSpacing(*number), true;
    }
    if (name == "outline" && value.color()) return setOutline(*value.color()), true;
    if (name == "align") {
        const std::string& side = value.text();
        if (side != "left" && side != "center" && side != "right") return false;
        setAlign(side == "left" ? TextAlign::kLeft : side == "right" ? TextAlign::kRight : TextAlign::kCenter);
        return true;
    }
    return Node::setLayoutProperty(name, value);
}

void TextLabel::draw(Renderer& renderer) {
    if (!font_) return;
    const auto drawAll = [&](Point shift, Color color) {
        for (const Placed& placed : placed_) {
            const Font::Glyph& glyph = font_->glyph(placed.character);
            if (!glyph.texture) continue;
            const float width = float(glyph.texture->pixelWidth()), height = float(glyph.texture->pixelHeight());
            const Point low = placed.pen + glyph.offset + shift;
            const Point high = low + Point{glyph.size.width, glyph.size.height};
            const float left = glyph.source.origin.x / width, right = glyph.source.right() / width;
            const float top = glyph.source.origin.y / height, bottom = glyph.source.top() / height;
            const Quad quad{{{{low.x, low.y}, {left, bottom}},
                             {{high.x, low.y}, {right, bottom}},
                             {{low.x, high.y}, {left, top}},
                             {{high.x, high.y}, {right, top}}},
                            color};
            renderer.draw(glyph.texture, {&quad, 1});
        }
    };
    if (outline_) {
        const float step = toPixel(std::max(font_->lineHeight() / 28, 1 / Director::kPixelsPerPoint));
        for (const Point side :
             {Point{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-0.7f, -0.7f}, {0.7f, -0.7f}, {-0.7f, 0.7f}, {0.7f, 0.7f}})
            drawAll(side * step, *outline_);
    }
    drawAll({0, 0}, {});
}

}  // namespace engine
