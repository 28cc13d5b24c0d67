#include "control/SpriteBar.h"

#include "utility/Logger.h"

namespace qorv::control {

engine::ProgressBar* replaceByProgressBar(engine::Sprite* sprite) {
    engine::Node* const parent = sprite ? sprite->parent() : nullptr;
    if (!parent) {
        LOG_INFO("the picture of the bar has no parent");
        ASSERTION_LINE();
        return nullptr;
    }
    auto* const bar = engine::ProgressBar::create(sprite);
    bar->setPosition(sprite->position());
    bar->setAnchor(sprite->anchor());
    bar->setMidpoint({0, 0});
    bar->setChangeRate({1, 0});
    sprite->removeFromParent();
    sprite->setPosition({});
    parent->addChild(bar);
    return bar;
}

}  // namespace qorv::control
