// Nodes that show pictures.
#pragma once
#include <functional>

#include "engine/Node.h"
#include "engine/Texture.h"

namespace engine {

/// Shows one frame, and is as large as it. Anchored at its centre.
class Sprite : public Node {
public:
    static Sprite* create();
    static Sprite* create(SpriteFrame* frame);
    static Sprite* create(Texture* texture);
    bool init() override;

    SpriteFrame* frame() const { return frame_.get(); }
    /// Null shows nothing and keeps the size.
    void setFrame(SpriteFrame* frame);
    Texture* texture() const { return frame_ ? frame_->texture() : nullptr; }
    void setTexture(Texture* texture);
    bool isFlippedX() const { return flippedX_; }
    bool isFlippedY() const { return flippedY_; }
    void setFlippedX(bool flipped) { flippedX_ = flipped; }
    void setFlippedY(bool flipped) { flippedY_ = flipped; }

    bool setLayoutProperty(std::string_view name, const LayoutValue& value) override;
    bool setLayoutFrame(SpriteFrame* frame) override { return setFrame(frame), true; }
    void draw(Renderer& renderer) override;

private:
    Ref<SpriteFrame> frame_;
    bool flippedX_ = false;
    bool flippedY_ = false;
};

/// A frame whose corners keep their size while its middle stretches to the node's content size.
class NineSlice : public Node {
public:
    static NineSlice* create();
    static NineSlice* create(SpriteFrame* frame);
    bool init() override;

    SpriteFrame* frame() const { return frame_.get(); }
    void setFrame(SpriteFrame* frame);
    /// Widths of the corners in points; by default a third of the frame.
    void setInsets(float left, float top, float right, float bottom);

    bool setLayoutProperty(std::string_view name, const LayoutValue& value) override;
    bool setLayoutFrame(SpriteFrame* frame) override { return setFrame(frame), true; }
    void draw(Renderer& renderer) override;

private:
    Ref<SpriteFrame> frame_;
    float insets_[4] = {-1, -1, -1, -1};
};

/// Shows a part of a sprite, as a bar. The sprite is no child; the bar is as large as it, and tinted as it and itself.
class ProgressBar : public Node {
public:
    static ProgressBar* create(Sprite* sprite);

    /// Kept in 0 to 100; what is no number is 0.
    float percentage() const { return percentage_; }
    void setPercentage(float percentage);
    /// From where it grows: (0, 1) is the upper left.
    void setMidpoint(Point midpoint) { midpoint_ = midpoint; }
    /// In which directions it grows: (0, 1) is only upright.
    void setChangeRate(Point rate) { changeRate_ = rate; }
    Sprite* sprite() const { return sprite_.get(); }

    bool setLayoutFrame(SpriteFrame* frame) override;
    void draw(Renderer& renderer) override;

private:
    explicit ProgressBar(Sprite* sprite) : sprite_(sprite) {}
    Ref<Sprite> sprite_;
    float percentage_ = 0;
    Point midpoint_{0, 0.5f};
    Point changeRate_{1, 0};
};

/// A picture that nodes are drawn into. A node painted there uses its own transform only. As a child of a node it shows
/// its picture, centred at its position.
class RenderTexture : public Node {
public:
    /// In points. Null when the size is empty.
    static RenderTexture* create(int width, int height);
    ~RenderTexture() override;

    void clear(Color color, float alpha);
    /// Draws the node with its children now, and again after a lost context. Without graphics nothing happens.
    void paint(Node* node);
    /// The same for drawing of one's own, while a frame is drawn; not repeated after a lost context.
    void paint(const std::function<void(Renderer&)>& drawing);
    /// Upright, like any picture.
    Texture* texture() const;

    void draw(Renderer& renderer) override;

private:
    RenderTexture();
    struct State;
    std::shared_ptr<State> state_;
    Ref<Texture> texture_;
};

}  // namespace engine
