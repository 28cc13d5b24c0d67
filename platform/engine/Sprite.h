// Nodes that show images: sprites, nine-slices, progress bars and render textures.
#pragma once
#include <functional>

#include "engine/Node.h"
#include "engine/Texture.h"

namespace engine {

/// Node that shows an image and adopts its size. The anchor is the centre.
class Sprite : public Node {
public:
    static Sprite* create();
    static Sprite* create(SpriteFrame* frame);
    static Sprite* create(Texture* texture);
    bool init() override;

    SpriteFrame* frame() const { return frame_.get(); }
    /// Sets the image and resizes the node to fit it. If `frame` is null, the node shows nothing, but keeps its size.
    void setFrame(SpriteFrame* frame);
    Texture* texture() const { return frame_ ? frame_->texture() : nullptr; }
    void setTexture(Texture* texture);
    bool isFlippedX() const { return flippedX_; }
    bool isFlippedY() const { return flippedY_; }
    void setFlippedX(bool flipped) { flippedX_ = flipped; }
    void setFlippedY(bool flipped) { flippedY_ = flipped; }

    bool setLayoutProperty(std::string_view name, const LayoutValue& value) override;
    bool setLayoutFrame(SpriteFrame* frame) override {
        setFrame(frame);
        return true;
    }
    void draw(Renderer& renderer) override;

private:
    Ref<SpriteFrame> frame_;
    bool flippedX_ = false;
    bool flippedY_ = false;
};

/// Node that stretches an image to its content size. The corners of the image are not stretched.
class NineSlice : public Node {
public:
    static NineSlice* create();
    static NineSlice* create(SpriteFrame* frame);
    bool init() override;

    SpriteFrame* frame() const { return frame_.get(); }
    void setFrame(SpriteFrame* frame);
    /// Sets the width of the unstretched border on each side, in points. The default is a third of the image's size.
    void setInsets(float left, float top, float right, float bottom);

    bool setLayoutProperty(std::string_view name, const LayoutValue& value) override;
    bool setLayoutFrame(SpriteFrame* frame) override {
        setFrame(frame);
        return true;
    }
    void draw(Renderer& renderer) override;

private:
    Ref<SpriteFrame> frame_;
    float insets_[4] = {-1, -1, -1, -1};  // left, top, right, bottom; negative for the default
};

/// Progress bar that shows a part of a sprite: at 50 percent, half of it. The sprite is not a child of the bar. The bar
/// adopts the sprite's size and combines the sprite's colour and opacity with its own.
class ProgressBar : public Node {
public:
    static ProgressBar* create(Sprite* sprite);

    /// From 0 to 100. Other values are clamped, and NaN becomes 0.
    float percentage() const { return percentage_; }
    void setPercentage(float percentage);
    /// Sets the point from which the bar grows: (0, 1) is the upper left corner.
    void setMidpoint(Point midpoint) { midpoint_ = midpoint; }
    /// Sets the direction in which the bar grows: (1, 0) is horizontal, (0, 1) vertical.
    void setGrowthDirection(Point direction) { growthDirection_ = direction; }
    Sprite* sprite() const { return sprite_.get(); }

    bool setLayoutFrame(SpriteFrame* frame) override;
    void draw(Renderer& renderer) override;

private:
    explicit ProgressBar(Sprite* sprite) : sprite_(sprite) {}
    Ref<Sprite> sprite_;
    float percentage_ = 0;
    Point midpoint_{0, 0.5f};
    Point growthDirection_{1, 0};
};

/// Node that shows a texture into which other nodes can be drawn. They are drawn with their own transforms, but without
/// those of their ancestors. The anchor is the centre.
class RenderTexture : public Node {
public:
    /// Creates a render texture. Its size is in points. Returns null if the width or height is 0.
    static RenderTexture* create(int width, int height);
    ~RenderTexture() override;

    void clear(Color color, float alpha);
    /// Draws the node and its children into the texture. They are redrawn if the graphics context is lost.
    void paint(Node* node);
    /// Calls a function that draws into the texture. The drawing is not repeated if the graphics context is lost. Does
    /// nothing if the game runs without graphics.
    void paint(const std::function<void(Renderer&)>& draw);
    /// Returns the texture, which stores its top row first.
    Texture* texture() const;

    void draw(Renderer& renderer) override;

private:
    RenderTexture();
    struct State;
    std::shared_ptr<State> state_;
    Ref<Texture> texture_;
};

}  // namespace engine
