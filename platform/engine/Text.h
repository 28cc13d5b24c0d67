// Text on the stage, with its size known at once and without a screen.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Node.h"
#include "engine/Texture.h"

namespace engine {

enum class TextAlign { kLeft, kCenter, kRight };

/// A font at a size. Its description file tells what it is, a line each:
///   scalable PATH...                       font files; the next ones have what the first lacks
///   cells PICTURE WIDTHxHEIGHT FIRST       equal cells from the character FIRST on, in pixels
class Font : public Object {
public:
    /// Shared by all that ask for the same. Null, with a line in the system log, when it cannot be read. No path means
    /// the usual font, no size the usual one.
    static Font* load(const std::string& path, float size);

    /// Where a character stands in a picture, in pixels, and how it is placed, in points.
    struct Glyph {
        Texture* texture = nullptr;  // null for what has no picture, such as a blank
        Rect source;
        Point offset;  // of its lower left corner from the pen
        Size size;
        float advance = 0;
    };
    virtual const Glyph& glyph(char32_t character) = 0;
    virtual float lineHeight() const = 0;
    /// From the lower edge of a line up to the pen.
    virtual float descent() const = 0;
};

/// The characters of a text; what is no UTF-8 becomes U+FFFD.
std::u32string decodeUtf8(std::string_view text);
std::string encodeUtf8(std::u32string_view text);

/// UTF-8 text, up to its first NUL. The content size follows the text at once. Anchored at its centre.
class TextLabel : public Node {
public:
    static TextLabel* create();
    static TextLabel* create(const std::string& text, const std::string& fontPath, float size);
    ~TextLabel() override;
    bool init() override;

    const std::string& text() const { return text_; }
    virtual void setText(const std::string& text);
    void setFont(Font* font);
    Font* font() const { return font_.get(); }
    /// Wraps at this width; 0: one line, as wide as it needs.
    void setWrapWidth(float width);
    void setAlign(TextAlign align);
    /// Added between neighbouring characters; negative draws them closer together.
    void setLetterSpacing(float points);
    /// A thin line around each character, so that it can be read on pictures.
    void setOutline(Color color);

    bool setLayoutProperty(std::string_view name, const LayoutValue& value) override;
    void draw(Renderer& renderer) override;

protected:
    TextLabel();

private:
    void arrange();
    struct Placed {
        Point pen;
        char32_t character;
    };
    std::string text_;
    Ref<Font> font_;
    std::string fontPath_;  // from the layout
    float fontSize_ = 0;
    float wrapWidth_ = 0;
    float letterSpacing_ = 0;
    TextAlign align_ = TextAlign::kCenter;
    std::optional<Color> outline_;
    std::vector<Placed> placed_;
};

}  // namespace engine
