#include "engine/Sprite.h"

#include <algorithm>
#include <cmath>

#include "engine/Layout.h"
#include "engine/Numbers.h"
#include "engine/Renderer.h"

namespace engine {
namespace {

/// Returns a quad that draws a part of a frame into the rectangle `place` of a node. `from` and `to` are opposite
/// corners of that part: (0, 0) is the lower left of the frame, (1, 1) the upper right.
Quad part(const SpriteFrame& frame, Point from, Point to, Rect place) {
    const Size whole = frame.texture()->contentSize();
    const Rect& rect = frame.rect();
    const auto u = [&](float x) { return (rect.origin.x + x * rect.size.width) / whole.width; };
    const auto v = [&](float y) { return (rect.origin.y + (1 - y) * rect.size.height) / whole.height; };
    const Point low = place.origin;
    const Point high{place.right(), place.top()};
    return {{{{low.x, low.y}, {u(from.x), v(from.y)}},
             {{high.x, low.y}, {u(to.x), v(from.y)}},
             {{low.x, high.y}, {u(from.x), v(to.y)}},
             {{high.x, high.y}, {u(to.x), v(to.y)}}},
            {}};
}

}  // namespace

// --- Sprite

Sprite* Sprite::create() { return initialized(new Sprite); }

Sprite* Sprite::create(SpriteFrame* frame) {
    Sprite* const sprite = create();
    sprite->setFrame(frame);
    return sprite;
}

Sprite* Sprite::create(Texture* texture) { return create(SpriteFrame::create(texture)); }

bool Sprite::init() {
    setAnchor({0.5f, 0.5f});
    return Node::init();
}

void Sprite::setFrame(SpriteFrame* frame) {
    frame_ = frame;
    if (frame) setContentSize(frame->rect().size);
}

void Sprite::setTexture(Texture* texture) { setFrame(SpriteFrame::create(texture)); }

bool Sprite::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    const auto flag = value.flag();
    if (name == "flip_x" && flag) return setFlippedX(*flag), true;
    if (name == "flip_y" && flag) return setFlippedY(*flag), true;
    return Node::setLayoutProperty(name, value);
}

void Sprite::draw(Renderer& renderer) {
    if (!frame_) return;
    const Point from{flippedX_ ? 1.0f : 0.0f, flippedY_ ? 1.0f : 0.0f};
    const Quad quad = part(*frame_, from, {1 - from.x, 1 - from.y}, {{0, 0}, contentSize()});
    renderer.draw(frame_->texture(), {&quad, 1});
}

// --- NineSlice

NineSlice* NineSlice::create() { return initialized(new NineSlice); }

NineSlice* NineSlice::create(SpriteFrame* frame) {
    NineSlice* const node = create();
    node->setFrame(frame);
    return node;
}

bool NineSlice::init() {
    setAnchor({0.5f, 0.5f});
    return Node::init();
}

void NineSlice::setFrame(SpriteFrame* frame) {
    frame_ = frame;
    if (frame && contentSize() == Size()) setContentSize(frame->rect().size);
}

void NineSlice::setInsets(float left, float top, float right, float bottom) {
    insets_[0] = left;
    insets_[1] = top;
    insets_[2] = right;
    insets_[3] = bottom;
}

bool NineSlice::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    if (name == "insets") {
        const auto sides = numbersFrom(value.text(), 4);
        if (sides.empty()) return false;
        setInsets(sides[0], sides[1], sides[2], sides[3]);
        return true;
    }
    return Node::setLayoutProperty(name, value);
}

void NineSlice::draw(Renderer& renderer) {
    if (!frame_) return;
    const Size picture = frame_->rect().size;
    const Size size = contentSize();
    const auto inset = [&](int i, float side) { return insets_[i] >= 0 ? std::min(insets_[i], side / 2) : side / 3; };
    const float left = inset(0, picture.width), right = inset(2, picture.width);
    const float top = inset(1, picture.height), bottom = inset(3, picture.height);
    // Shrink the corners if the node is too small for them.
    const float narrow = std::min(1.0f, size.width / std::max(left + right, 0.001f));
    const float low = std::min(1.0f, size.height / std::max(top + bottom, 0.001f));
    const float xs[] = {0, left * narrow, size.width - right * narrow, size.width};
    const float ys[] = {0, bottom * low, size.height - top * low, size.height};
    const float us[] = {0, left / picture.width, 1 - right / picture.width, 1};
    const float vs[] = {0, bottom / picture.height, 1 - top / picture.height, 1};
    Quad quads[9];
    for (int i = 0; i < 9; ++i) {
        const int x = i % 3, y = i / 3;
        quads[i] = part(*frame_, {us[x], vs[y]}, {us[x + 1], vs[y + 1]},
                        {{xs[x], ys[y]}, {xs[x + 1] - xs[x], ys[y + 1] - ys[y]}});
    }
    renderer.draw(frame_->texture(), quads);
}

// --- ProgressBar

ProgressBar* ProgressBar::create(Sprite* sprite) {
    if (!sprite) return nullptr;
    ProgressBar* const bar = initialized(new ProgressBar(sprite));
    bar->setAnchor(sprite->anchor());
    bar->setContentSize(sprite->contentSize());
    return bar;
}

void ProgressBar::setPercentage(float percentage) { percentage_ = percentage > 0 ? std::min(percentage, 100.0f) : 0; }

bool ProgressBar::setLayoutFrame(SpriteFrame* frame) {
    sprite_->setFrame(frame);
    setContentSize(sprite_->contentSize());
    return true;
}

void ProgressBar::draw(Renderer& renderer) {
    if (!sprite_->frame() || percentage_ == 0) return;
    const float shown = percentage_ / 100;
    /// Returns the visible range along one axis, as fractions of the sprite's size.
    const auto span = [&](float middle, float rate) {
        const float length = 1 - rate + rate * shown;
        const float from = std::clamp(middle - length / 2, 0.0f, 1 - length);
        return std::pair(from, from + length);
    };
    const auto [left, right] = span(midpoint_.x, changeRate_.x);
    const auto [bottom, top] = span(midpoint_.y, changeRate_.y);
    const Size size = contentSize();
    const auto inFrame = [&](float x, float y) {
        return Point{sprite_->isFlippedX() ? 1 - x : x, sprite_->isFlippedY() ? 1 - y : y};
    };
    Quad quad =
        part(*sprite_->frame(), inFrame(left, bottom), inFrame(right, top),
             {{left * size.width, bottom * size.height}, {(right - left) * size.width, (top - bottom) * size.height}});
    quad.color = sprite_->color();
    quad.opacity = sprite_->opacity();
    renderer.draw(sprite_->frame()->texture(), {&quad, 1});
}

}  // namespace engine
