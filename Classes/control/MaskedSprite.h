// A picture seen through the alpha of a mask.
#pragma once
#include "engine/Sprite.h"
#include "utility/Nodes.h"

/// Draws a snapshot of a picture, as large as the mask and as opaque as picture and mask together. A change of the
/// picture shows with `changeObject` or `needsLayout`.
class MaskedSprite : public engine::Sprite {
public:
    /// The picture stands in the mask's rectangle. Null without a mask.
    static MaskedSprite* create(engine::Sprite* mask, engine::Sprite* picture);
    bool initWithMaskSprite(engine::Sprite* mask, engine::Sprite* picture);

    void changeObject(engine::Sprite* picture);
    void changeObject(engine::SpriteFrame* frame);
    void needsLayout();
    engine::Sprite* getSprite() const { return picture_.get(); }

private:
    qorv::Owned<engine::Sprite> mask_;
    qorv::Owned<engine::Sprite> picture_;
};
