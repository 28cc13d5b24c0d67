#include "control/MaskedSprite.h"

#include "engine/Renderer.h"

namespace {

constexpr const char* kFragmentSource = R"(
precision mediump float;
varying lowp vec4 v_color;
varying vec2 v_texCoord;
uniform sampler2D u_texture;
uniform sampler2D u_mask;
void main() {
    vec4 picture = texture2D(u_texture, v_texCoord);
    vec3 color = picture.rgb / max(picture.a, 0.004);  // a snapshot's colours are premultiplied by alpha
    gl_FragColor = v_color * vec4(color, texture2D(u_mask, v_texCoord).a * picture.a);
})";

/// Returns the shader that applies the mask. All masked sprites share it.
engine::Shader* maskShader() {
    static auto* const shader = new engine::Ref(engine::Shader::create("", kFragmentSource));
    return shader->get();
}

}  // namespace

MaskedSprite* MaskedSprite::create(engine::Sprite* mask, engine::Sprite* picture) {
    auto* const sprite = new MaskedSprite;
    if (!sprite->initWithMaskSprite(mask, picture)) {
        sprite->release();
        return nullptr;
    }
    sprite->autorelease();
    return sprite;
}

bool MaskedSprite::initWithMaskSprite(engine::Sprite* mask, engine::Sprite* picture) {
    if (!Sprite::init() || !mask || !mask->texture()) return false;
    mask_ = qorv::uniqued_from_object(mask);
    picture_ = qorv::uniqued_from_object(picture);
    engine::RenderState& renderState = mutableRenderState();
    renderState.shader = maskShader();
    renderState.textures["u_mask"] = mask->texture();
    needsLayout();
    return true;
}

void MaskedSprite::changeObject(engine::Sprite* picture) {
    picture_ = qorv::uniqued_from_object(picture);
    needsLayout();
}

void MaskedSprite::changeObject(engine::SpriteFrame* frame) {
    if (picture_) picture_->setFrame(frame);
    needsLayout();
}

void MaskedSprite::needsLayout() {
    if (!picture_) return;
    // Render the picture without the mask. The shader applies the mask each time this sprite is drawn.
    const engine::Size maskSize = mask_->texture()->contentSize();
    auto* const snapshot = engine::RenderTexture::create(int(maskSize.width), int(maskSize.height));
    if (!snapshot) return;
    snapshot->clear({}, 0);
    snapshot->paint(picture_.get());
    setTexture(snapshot->texture());
}
