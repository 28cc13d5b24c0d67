#pragma once
#include "engine/Sprite.h"
#include "utility/Nodes.h"

/// Picture that is masked by the alpha channel of another sprite. The picture is rendered once, into a texture of the
/// mask's size. If the picture changes afterwards, call `needsLayout` to render it again.
class MaskedSprite : public engine::Sprite {
public:
    /// The position of `picture` is relative to the lower left corner of the mask. Returns null if `mask` is null or
    /// has no texture.
    static MaskedSprite* create(engine::Sprite* mask, engine::Sprite* picture);
    bool initWithMaskSprite(engine::Sprite* mask, engine::Sprite* picture);

    void changeObject(engine::Sprite* picture);
    void changeObject(engine::SpriteFrame* frame);
    /// Renders the picture into the texture that this sprite shows.
    void needsLayout();
    engine::Sprite* getSprite() const { return picture_.get(); }

private:
    qorv::Owned<engine::Sprite> mask_;
    qorv::Owned<engine::Sprite> picture_;
};
