/*
 * Turns image frames into textured quads, recomputed at each draw from the node's current size, so
 * a setter has no cached geometry to refresh. The three node types share `createQuad`, which pairs
 * a rectangle in the node with a part of the frame. A sprite draws the whole frame as one quad, a
 * nine-slice cuts it into nine, and a progress bar crops a sprite's frame to the visible range.
 * Without a frame, they draw nothing.
 */
#include "engine/Sprite.h"

#include <algorithm>
#include <cmath>

#include "engine/Layout.h"
#include "engine/Numbers.h"
#include "engine/Renderer.h"

namespace engine {
namespace {

/// Returns a quad that draws part of a sprite frame into `target`, a rectangle in node coordinates. The part is given
/// by two corners in normalized frame coordinates: (0, 0) is the frame's lower left, (1, 1) its upper right. Swapping
/// the corners' coordinates flips the image.
Quad createQuad(const SpriteFrame& frame, Point lowerLeftInFrame, Point upperRightInFrame, Rect target) {
    const Size textureSize = frame.texture()->contentSize();
    const Rect& rect = frame.rect();
    const auto toTextureX = [&](float x) { return (rect.origin.x + x * rect.size.width) / textureSize.width; };
    // The frame's rectangle is measured from its upper edge, so y is inverted. With origin.y 10,
    // height 20 and a texture 100 high, y = 0 gives 0.3 and y = 1 gives 0.1.
    const auto toTextureY = [&](float y) { return (rect.origin.y + (1 - y) * rect.size.height) / textureSize.height; };
    const float left = toTextureX(lowerLeftInFrame.x), right = toTextureX(upperRightInFrame.x);
    const float bottom = toTextureY(lowerLeftInFrame.y), top = toTextureY(upperRightInFrame.y);
    // The vertices go lower left, lower right, upper left, upper right. Only texture coordinates
    // are ever swapped for a flip; the target rectangle stays as it is.
    return {{{{target.origin.x, target.origin.y}, {left, bottom}},
             {{target.right(), target.origin.y}, {right, bottom}},
             {{target.origin.x, target.top()}, {left, top}},
             {{target.right(), target.top()}, {right, top}}},
            {}};
}

}  // namespace

// --- Sprite

Sprite* Sprite::create() { return initAndAutorelease(new Sprite); }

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
    // This replaces any size set earlier, so to stretch a sprite, set its content size after the
    // frame.
    if (frame) setContentSize(frame->rect().size);
}

void Sprite::setTexture(Texture* texture) { setFrame(SpriteFrame::create(texture)); }

bool Sprite::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    const bool isFlip = name == "flip_x" || name == "flip_y";
    if (!isFlip) return Node::setLayoutProperty(name, value);
    const auto isFlipped = value.flag();
    // A value that is not a flag is rejected here and leaves the current flip unchanged.
    if (!isFlipped) return false;
    if (name == "flip_x")
        setFlippedX(*isFlipped);
    else
        setFlippedY(*isFlipped);
    return true;
}

void Sprite::draw(Renderer& renderer) {
    if (!frame_) return;
    // With only `flippedX_` set, the corners become (1, 0) and (0, 1), so the image is mirrored
    // horizontally within the same target.
    const Point lowerLeftInFrame{flippedX_ ? 1.0f : 0.0f, flippedY_ ? 1.0f : 0.0f};
    const Point upperRightInFrame{1 - lowerLeftInFrame.x, 1 - lowerLeftInFrame.y};
    const Quad quad = createQuad(*frame_, lowerLeftInFrame, upperRightInFrame, {{0, 0}, contentSize()});
    renderer.draw(frame_->texture(), {&quad, 1});
}

// --- NineSlice

NineSlice* NineSlice::create() { return initAndAutorelease(new NineSlice); }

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
    // Unlike a sprite, the node takes the frame's size only while it still has the default size,
    // so a later change of frame keeps the stretched size.
    if (frame && contentSize() == Size()) setContentSize(frame->rect().size);
}

// Stores the values unchecked. `draw` limits them, because the limits depend on the frame, which
// can change later.
void NineSlice::setInsets(float left, float top, float right, float bottom) {
    insets_[0] = left;
    insets_[1] = top;
    insets_[2] = right;
    insets_[3] = bottom;
}

bool NineSlice::setLayoutProperty(std::string_view name, const LayoutValue& value) {
    if (name == "insets") {
        const auto insets = parseNumbers(value.text(), 4);
        if (insets.empty()) return false;
        setInsets(insets[0], insets[1], insets[2], insets[3]);
        return true;
    }
    return Node::setLayoutProperty(name, value);
}

void NineSlice::draw(Renderer& renderer) {
    if (!frame_) return;
    const Size frameSize = frame_->rect().size;
    const Size size = contentSize();
    // A negative inset means the default: a third of the frame.
    const auto insetOf = [](float inset, float frameLength) {
        // For a frame length of 90, -1 gives 30 and 60 is capped to 45. The cap at half keeps
        // opposite borders from overlapping in the frame.
        return inset >= 0 ? std::min(inset, frameLength / 2) : frameLength / 3;
    };
    const float left = insetOf(insets_[0], frameSize.width), right = insetOf(insets_[2], frameSize.width);
    const float top = insetOf(insets_[1], frameSize.height), bottom = insetOf(insets_[3], frameSize.height);
    // Shrink the corners if the node is too small for them.
    const float scaleX = std::min(1.0f, size.width / std::max(left + right, 0.001f));
    // Borders of 30 and 30 in a height of 40 give a scale of 2/3, so both become 20 and the middle
    // row vanishes. The lower bound of 0.001 avoids a division by zero when both insets are 0.
    const float scaleY = std::min(1.0f, size.height / std::max(top + bottom, 0.001f));
    // Positions of the grid lines between the slices: in the node (in points) and in the frame (from 0 to 1).
    const float nodeX[] = {0, left * scaleX, size.width - right * scaleX, size.width};
    const float nodeY[] = {0, bottom * scaleY, size.height - top * scaleY, size.height};
    // These use the unscaled insets, so a shrunken corner still shows its whole part of the image
    // instead of a cropped one.
    const float frameX[] = {0, left / frameSize.width, 1 - right / frameSize.width, 1};
    const float frameY[] = {0, bottom / frameSize.height, 1 - top / frameSize.height, 1};
    Quad quads[9];
    for (int i = 0; i < 9; ++i) {
        // Row 0 is the bottom row, matching the order of `nodeY` and `frameY`. For example, i = 5
        // is column 2 of row 1, the right edge.
        const int column = i % 3, row = i / 3;
        const Rect target{{nodeX[column], nodeY[row]},
                          {nodeX[column + 1] - nodeX[column], nodeY[row + 1] - nodeY[row]}};
        quads[i] = createQuad(*frame_, {frameX[column], frameY[row]}, {frameX[column + 1], frameY[row + 1]}, target);
    }
    renderer.draw(frame_->texture(), quads);
}

// --- ProgressBar

ProgressBar* ProgressBar::create(Sprite* sprite) {
    // The other methods use `sprite_` without a check, so a bar must never exist without a sprite.
    if (!sprite) return nullptr;
    ProgressBar* const bar = initAndAutorelease(new ProgressBar(sprite));
    bar->setAnchor(sprite->anchor());
    // The size is copied, not tracked. If the sprite is resized directly, the bar keeps its old
    // size; `setLayoutFrame` copies it again.
    bar->setContentSize(sprite->contentSize());
    return bar;
}

void ProgressBar::setPercentage(float percentage) {
    // This also turns NaN into 0, because the comparison is false.
    percentage_ = percentage > 0 ? std::min(percentage, 100.0f) : 0;
}

bool ProgressBar::setLayoutFrame(SpriteFrame* frame) {
    // The sprite must take the frame first, because the bar then copies the resulting size.
    sprite_->setFrame(frame);
    setContentSize(sprite_->contentSize());
    return true;
}

void ProgressBar::draw(Renderer& renderer) {
    if (!sprite_->frame() || percentage_ == 0) return;
    /// Returns the visible range along one axis, as fractions of the sprite's size. `growth` is 1 if the bar grows
    /// along this axis, and 0 if it always spans the full size.
    const auto visibleRange = [progress = percentage_ / 100](float midpoint, float growth) {
        // At 25 percent, a growth of 1 gives a length of 0.25, and a growth of 0 gives 1.
        const float length = 1 - growth + growth * progress;
        // Centres the range on the midpoint, then shifts it into the sprite. With a length of
        // 0.25, midpoint 0 gives 0 to 0.25, 0.5 gives 0.375 to 0.625, and 1 gives 0.75 to 1.
        // Growth must not be negative, or the upper bound of the clamp would fall below 0.
        const float begin = std::clamp(midpoint - length / 2, 0.0f, 1 - length);
        return std::pair(begin, begin + length);
    };
    const auto [left, right] = visibleRange(midpoint_.x, growthDirection_.x);
    const auto [bottom, top] = visibleRange(midpoint_.y, growthDirection_.y);
    const Size size = contentSize();
    // The target is cropped by the same fractions as the frame, so the image is uncovered, not
    // squeezed.
    const Rect target{{left * size.width, bottom * size.height},
                      {(right - left) * size.width, (top - bottom) * size.height}};
    // The range is in node coordinates. For a flipped sprite, 0 to 0.25 becomes 1 to 0.75 in the
    // frame, so the bar still grows from the same side but shows the mirrored image.
    const auto toFramePoint = [&](float x, float y) {
        return Point{sprite_->isFlippedX() ? 1 - x : x, sprite_->isFlippedY() ? 1 - y : y};
    };
    Quad quad = createQuad(*sprite_->frame(), toFramePoint(left, bottom), toFramePoint(right, top), target);
    quad.color = sprite_->color();
    quad.opacity = sprite_->opacity();
    renderer.draw(sprite_->frame()->texture(), {&quad, 1});
}

}  // namespace engine
