#include "control/SpriteReplacements.h"

#include "utility/Logger.h"
#include "utility/Nodes.h"

namespace qorv::control {
namespace {

class PrioritizedEditBox : public engine::EditBox {
public:
    using Node::init;
    bool init(engine::Sprite* placeholder, int touchPriority) {
        auto* const background = engine::NineSlice::create(placeholder->frame());
        if (!initWithSize(placeholder->contentSize(), background)) return false;
        setTouchPriority(touchPriority);
        return true;
    }
};

/// Replaces `sprite` with `replacement`, both in the parent node and in the layout's timelines. The replacement copies
/// the sprite's position, colour and opacity.
template <class T>
T* replaceSprite(engine::Sprite* sprite, T* replacement) {
    if (!sprite->parent()) {
        LOG_INFO("the picture to replace has no parent");
        LOG_FAILED_ASSERTION();
        return replacement;
    }
    sprite->replaceWith(replacement);
    // The replacement has copied these values, so reset them on the sprite. If the replacement is a progress bar, it
    // still draws the sprite, which would apply the values a second time.
    sprite->setPosition({});
    sprite->setColor({});
    sprite->setOpacity(255);
    return replacement;
}

}  // namespace

engine::ProgressBar* replaceByProgressBar(engine::Sprite* sprite) {
    constexpr engine::Point kLeftEdge{0, 0}, kHorizontal{1, 0};
    auto* const bar = replaceSprite(sprite, engine::ProgressBar::create(sprite));
    bar->setMidpoint(kLeftEdge);
    bar->setGrowthDirection(kHorizontal);
    return bar;
}

engine::EditBox* replaceByEditBox(engine::Sprite* sprite, int touchPriority) {
    constexpr unsigned kMaxLength = 255;
    auto* const box = replaceSprite<engine::EditBox>(sprite, createNode<PrioritizedEditBox>(sprite, touchPriority));
    box->setMaxLength(kMaxLength);
    return box;
}

}  // namespace qorv::control
