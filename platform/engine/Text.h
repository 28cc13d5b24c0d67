// Fonts and text labels. Text can be measured before it is drawn, even without a graphics context.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Node.h"
#include "engine/Texture.h"

namespace engine {

enum class TextAlign { kLeft, kCenter, kRight };

/// Font at a fixed size. It is defined by a description file, which has one of two formats:
///   scalable PATH...                   font files; later ones are fallbacks for missing characters
///   cells PICTURE WIDTHxHEIGHT FIRST   image divided into cells of this size (in pixels), one per character, starting
///                                      with the character FIRST
class Font : public Object {
public:
    /// Returns a font, which is shared by all callers that request the same path and size. An empty path selects the
    /// default font, and a size of 0 the default size. Returns null and logs an error if the font can't be read.
    static Font* load(const std::string& path, float size);

    /// Image and metrics of a character. `source` is its rectangle in the texture, in pixels. The other values are in
    /// points.
    struct Glyph {
        Texture* texture = nullptr;  // null for a character without an image, such as a space
        Rect source;
        Point offset;  // from the pen position to the lower left corner of the image
        Size size;
        float advance = 0;
    };
    virtual const Glyph& glyph(char32_t character) = 0;
    virtual float lineHeight() const = 0;
    /// Distance from the bottom of a line up to its baseline.
    virtual float descent() const = 0;
};

/// Decodes UTF-8. Each invalid sequence becomes U+FFFD.
std::u32string decodeUtf8(std::string_view text);
std::string encodeUtf8(std::u32string_view text);

/// Label that shows UTF-8 text, up to the first NUL character. Its content size is updated as soon as the text changes.
/// The anchor is its centre.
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
    /// Sets the width at which the text wraps. 0 disables wrapping.
    void setWrapWidth(float width);
    void setAlign(TextAlign align);
    /// Sets the additional space between characters. A negative value moves them closer together.
    void setLetterSpacing(float points);
    /// Draws a thin outline around each character, so that the text is readable on top of images.
    void setOutline(Color color);

    bool setLayoutProperty(std::string_view name, const LayoutValue& value) override;
    void draw(Renderer& renderer) override;

protected:
    TextLabel();

private:
    struct PlacedCharacter {
        Point position;  // of the pen, on the baseline
        char32_t character;
    };
    struct Line {
        std::size_t begin, end;  // indices in `placedCharacters_`
        float width;
    };
    /// Places the characters and updates the content size. Called after each change to the text or its format.
    void updateLayout();
    void reloadFont();
    std::vector<Line> breakIntoLines();
    void alignLines(const std::vector<Line>& lines, float width);
    void drawCharacters(Renderer& renderer, Point offset, Color color) const;
    std::string text_;
    Ref<Font> font_;
    std::string fontPath_;  // set by the layout file
    float fontSize_ = 0;
    float wrapWidth_ = 0;
    float letterSpacing_ = 0;
    TextAlign align_ = TextAlign::kCenter;
    std::optional<Color> outlineColor_;
    std::vector<PlacedCharacter> placedCharacters_;
};

}  // namespace engine
