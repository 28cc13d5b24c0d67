// Text on the stage, with its size known at once and without a screen.
#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "engine/Node.h"

namespace engine {

enum class TextAlign { kLeft, kCenter, kRight };

/// A font and its size: a scalable one, a drawn one (a picture and a description), or digits in equal cells.
class Font : public Object {
public:
    /// The description file tells the kind. Null, with a line in the system log, when it cannot be read.
    static Font* load(const std::string& path, float size);

    struct Glyph;
    struct State;
    State& state() const { return *state_; }

protected:
    Font();
    ~Font() override;
    std::unique_ptr<State> state_;
};

/// UTF-8 text. The content size follows the text at once. Anchored at its centre.
class TextLabel : public Node {
public:
    static TextLabel* create();
    static TextLabel* create(std::string text, const std::string& fontPath, float size);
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

    bool setLayoutProperty(std::string_view name, const LayoutValue& value) override;
    void draw(Renderer& renderer) override;

protected:
    TextLabel();

private:
    void arrange();
    std::string text_;
    Ref<Font> font_;
    float wrapWidth_ = 0;
    float letterSpacing_ = 0;
    TextAlign align_ = TextAlign::kCenter;
    struct Lines;
    std::unique_ptr<Lines> lines_;
};

}  // namespace engine
