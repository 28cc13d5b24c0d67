// Sprite that is masked by the alpha channel of another one.
#pragma once
#include "engine/Sprite.h"
#include "utility/Nodes.h"

/// Draws a snapshot of a picture, in the size of the mask. The alpha values of picture and mask are multiplied. After
/// changing the picture itself, call `needsLayout` to update the snapshot.
class MaskedSprite : public engine::Sprite {
public:
    /// The position of `picture` is relative to the lower left corner of the mask. Returns null if there is no mask.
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
