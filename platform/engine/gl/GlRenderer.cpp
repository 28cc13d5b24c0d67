#include "engine/gl/GlRenderer.h"

#include <algorithm>
#include <cmath>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/SystemLog.h"

namespace engine {
namespace {

constexpr std::size_t kMaxQuads = 4096;  // maximum per draw call
constexpr GLuint kPosition = 0, kColor = 1, kTexCoord = 2;

constexpr const char* kVertexSource = R"(
attribute vec4 a_position;
attribute vec4 a_color;
attribute vec2 a_texCoord;
uniform mat4 u_matrix;
varying lowp vec4 v_color;
varying mediump vec2 v_texCoord;
void main() {
    gl_Position = u_matrix * a_position;
    v_color = a_color;
    v_texCoord = a_texCoord;
})";
constexpr const char* kFragmentSource = R"(
precision mediump float;
varying lowp vec4 v_color;
varying vec2 v_texCoord;
uniform sampler2D u_texture;
void main() { gl_FragColor = v_color * texture2D(u_texture, v_texCoord); })";

/// Prepended to a fragment shader to draw a texture with one byte per pixel. The shader then reads white pixels with
/// this byte as their opacity.
constexpr const char* kMaskReader = R"(
lowp vec4 readMask(sampler2D mask, mediump vec2 place) { return vec4(1.0, 1.0, 1.0, texture2D(mask, place).a); }
#define texture2D readMask
)";

GLenum factor(BlendFactor f) {
    switch (f) {
        case BlendFactor::kZero:
            return GL_ZERO;
        case BlendFactor::kOne:
            return GL_ONE;
        case BlendFactor::kSourceAlpha:
            return GL_SRC_ALPHA;
        case BlendFactor::kOneMinusSourceAlpha:
            return GL_ONE_MINUS_SRC_ALPHA;
        case BlendFactor::kOneMinusSourceColor:
            return GL_ONE_MINUS_SRC_COLOR;
        case BlendFactor::kDestinationColor:
            return GL_DST_COLOR;
    }
    return GL_ONE;
}

const RenderState& plainEffects() {
    static const RenderState plain;
    return plain;
}

/// Compares the values, not only the pointers. Nodes with equal effects, such as all glows in a scene, can then be
/// drawn in one call.
bool isSame(const RenderState* a, const RenderState* b) {
    return a == b || (a ? *a : plainEffects()) == (b ? *b : plainEffects());
}

/// Whether to premultiply the node's colour by alpha, to match the pixels of a render texture. The client's own shaders
/// and blend modes receive the colour unchanged.
bool isMultiplied(const Texture& texture, const RenderState& effects) {
    return texture.source().repaint && !effects.shader && effects.blend == Blend();
}

std::uint8_t toByte(float value) { return std::uint8_t(value + 0.5f); }

}  // namespace

GlRenderer::GlRenderer(unsigned generation, int width, int height)
    : generation_(generation), white_(Texture::createFromPixels(1, 1, {255, 255, 255, 255})) {
    targets_.push_back({0, width, height, Director::kStage, false, {Look()}, {}});
    bool failed = false;
    plainProgram_ = build(kVertexSource, kFragmentSource, failed);
    plainMaskProgram_ = build(kVertexSource, std::string(kMaskReader) + kFragmentSource, failed);
    indices_.reserve(kMaxQuads * 6);
    for (std::uint16_t i = 0; i < kMaxQuads; ++i)
        for (const int corner : {0, 1, 2, 2, 1, 3}) indices_.push_back(std::uint16_t(i * 4 + corner));
    glEnableVertexAttribArray(kPosition);
    glEnableVertexAttribArray(kColor);
    glEnableVertexAttribArray(kTexCoord);
    glEnable(GL_BLEND);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
}

void GlRenderer::beginFrame() {
    drawCalls_ = 0;
    bindTarget();
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

void GlRenderer::endFrame(float curtain) {
    if (curtain > 0) {
        const Size stage = Director::kStage;
        const Quad quad{
            {{{0, 0}, {}}, {{stage.width, 0}, {}}, {{0, stage.height}, {}}, {{stage.width, stage.height}, {}}},
            {0, 0, 0},
            std::uint8_t(std::lround(std::min(curtain, 1.0f) * 255))};
        draw(nullptr, {&quad, 1});
    }
    flush();
    glFlush();
}

// --- State of the current node

void GlRenderer::push(const Node& node) {
    Look look = targets_.back().looks.back();
    look.transform = look.transform * node.toParent();
    look.opacity *= float(node.opacity()) / 255;
    const Color color = node.color();
    look.color[0] *= float(color.r) / 255;
    look.color[1] *= float(color.g) / 255;
    look.color[2] *= float(color.b) / 255;
    if (node.effectsIfAny()) look.effects = node.effectsIfAny();
    targets_.back().looks.push_back(look);
}

void GlRenderer::pop() { targets_.back().looks.pop_back(); }

void GlRenderer::beginClip(const Rect& rect) {
    flush();
    Target& target = targets_.back();
    const Transform& transform = target.looks.back().transform;
    const Point a = transform.apply(rect.origin), b = transform.apply({rect.right(), rect.top()});
    const auto pixel = [](float points, float all, int pixels) {
        return int(std::lround(points * float(pixels) / all));
    };
    int left = pixel(std::min(a.x, b.x), target.size.width, target.width);
    int right = pixel(std::max(a.x, b.x), target.size.width, target.width);
    int bottom = pixel(std::min(a.y, b.y), target.size.height, target.height);
    int top = pixel(std::max(a.y, b.y), target.size.height, target.height);
    if (target.flipped) {
        const int upper = top;
        top = target.height - bottom;
        bottom = target.height - upper;
    }
    if (!target.clips.empty()) {
        const Clip& outer = target.clips.back();
        left = std::max(left, outer.x);
        bottom = std::max(bottom, outer.y);
        right = std::min(right, outer.x + outer.width);
        top = std::min(top, outer.y + outer.height);
    }
    target.clips.push_back({left, bottom, std::max(right - left, 0), std::max(top - bottom, 0)});
    applyClip();
}

void GlRenderer::endClip() {
    flush();
    targets_.back().clips.pop_back();
    applyClip();
}

void GlRenderer::applyClip() {
    const std::vector<Clip>& clips = targets_.back().clips;
    if (clips.empty()) return glDisable(GL_SCISSOR_TEST);
    glEnable(GL_SCISSOR_TEST);
    glScissor(clips.back().x, clips.back().y, clips.back().width, clips.back().height);
}

// --- Quads

void GlRenderer::draw(Texture* texture, std::span<const Quad> quads) {
    if (!texture) texture = white_.get();
    const Look& look = targets_.back().looks.back();
    if (look.opacity <= 0 || quads.empty()) return;
    if (texture != texture_ || !isSame(look.effects, effects_)) {
        flush();
        texture_ = texture;
        effects_ = look.effects;
    }
    const Transform transform = transformFor(*texture);
    const bool multiplied = isMultiplied(*texture, effects_ ? *effects_ : plainEffects());
    for (const Quad& quad : quads) {
        if (vertices_.size() == kMaxQuads * 4) {
            flush();
            texture_ = texture;
            effects_ = look.effects;
        }
        const float alpha = float(quad.opacity) * look.opacity;
        const float light = multiplied ? alpha / 255 : 1;
        const std::uint8_t r = toByte(float(quad.color.r) * look.color[0] * light),
                           g = toByte(float(quad.color.g) * look.color[1] * light),
                           b = toByte(float(quad.color.b) * look.color[2] * light), a = toByte(alpha);
        for (const Corner& corner : quad.corners) {
            const Point place = transform.apply(corner.position);
            vertices_.push_back({place.x, place.y, corner.texture.x, corner.texture.y, {r, g, b, a}});
        }
    }
}

Transform GlRenderer::transformFor(const Texture& texture) const {
    Transform transform = targets_.back().looks.back().transform;
    if (!texture.source().isSharp || transform.a != 1 || transform.b != 0 || transform.c != 0 || transform.d != 1)
        return transform;
    transform.tx = std::round(transform.tx * Director::kPixelsPerPoint) / Director::kPixelsPerPoint;
    transform.ty = std::round(transform.ty * Director::kPixelsPerPoint) / Director::kPixelsPerPoint;
    return transform;
}

void GlRenderer::flush() {
    if (vertices_.empty()) return;
    // Move the collected vertices to local variables. If a render texture is used for the first time, `nameOf` draws
    // its content, which collects other vertices.
    std::vector<Vertex> vertices = std::exchange(vertices_, {});
    Texture& texture = *std::exchange(texture_, nullptr);
    const RenderState& effects = effects_ ? *effects_ : plainEffects();
    effects_ = nullptr;
    // Load all textures before setting the state of this draw call. Loading or drawing a texture changes the OpenGL
    // state.
    const GLuint name = nameOf(texture);
    for (const auto& [uniform, further] : effects.textures)
        if (further) nameOf(*further);

    const GLuint program = programFor(effects.shader.get(), texture.source().isMask);
    glUseProgram(program);
    const Target& target = targets_.back();
    const float up = target.flipped ? -1.0f : 1.0f;
    const GLfloat matrix[] = {
        2 / target.size.width, 0, 0, 0, 0, 2 * up / target.size.height, 0, 0, 0, 0, 1, 0, -1, -up, 0, 1};
    glUniformMatrix4fv(glGetUniformLocation(program, "u_matrix"), 1, GL_FALSE, matrix);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, name);
    glUniform1i(glGetUniformLocation(program, "u_texture"), 0);
    useEffects(effects, program, isMultiplied(texture, effects));

    const Vertex* const first = vertices.data();
    glVertexAttribPointer(kPosition, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), &first->x);
    glVertexAttribPointer(kTexCoord, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), &first->u);
    glVertexAttribPointer(kColor, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), first->color);
    glDrawElements(GL_TRIANGLES, GLsizei(vertices.size() / 4 * 6), GL_UNSIGNED_SHORT, indices_.data());
    ++drawCalls_;
    if (!effects.writesColor || !effects.writesAlpha) glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    vertices.clear();
    vertices_ = std::move(vertices);  // reuses the allocated memory
}

void GlRenderer::useEffects(const RenderState& effects, GLuint program, bool multiplied) {
    const GLenum source = multiplied ? GL_ONE : factor(effects.blend.source);
    const GLenum destination = factor(effects.blend.destination);
    // Blend the alpha channel separately, so that a node drawn on a transparent background keeps its own opacity, and
    // the screen always stays opaque.
    if (effects.blend == Blend() || targets_.size() == 1)
        glBlendFuncSeparate(source, destination, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    else
        glBlendFunc(source, destination);
    const GLboolean color = effects.writesColor;
    glColorMask(color, color, color, effects.writesAlpha);
    int unit = 0;
    for (const auto& [uniform, texture] : effects.textures) {
        if (!texture) continue;
        const GLuint name = nameOf(*texture);
        glActiveTexture(GLenum(GL_TEXTURE0 + ++unit));
        glBindTexture(GL_TEXTURE_2D, name);
        glUniform1i(glGetUniformLocation(program, uniform.c_str()), unit);
    }
}

// --- Textures

GLuint GlRenderer::nameOf(Texture& texture) {
    Texture::Source& source = texture.source();
    const bool isNew = source.name == 0 || source.generation != generation_;
    if (!isNew && source.changedFrom == source.changedTo) return source.name;
    if (!isNew) {
        glBindTexture(GL_TEXTURE_2D, source.name);
        const std::size_t row = source.image.pixels.size() / std::size_t(source.image.height);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, source.changedFrom, source.image.width,
                        source.changedTo - source.changedFrom, source.isMask ? GL_ALPHA : GL_RGBA, GL_UNSIGNED_BYTE,
                        &source.image.pixels[row * std::size_t(source.changedFrom)]);
        source.changedFrom = source.changedTo = 0;
        return source.name;
    }
    glGenTextures(1, &source.name);
    source.generation = generation_;
    source.changedFrom = source.changedTo = 0;
    upload(texture);
    return source.name;
}

/// Uploads the pixels of a new texture.
void GlRenderer::upload(Texture& texture) {
    Texture::Source& source = texture.source();
    glBindTexture(GL_TEXTURE_2D, source.name);
    for (const GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    for (const GLenum way : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, way, GL_LINEAR);
    const auto fill = [format = GLenum(source.isMask ? GL_ALPHA : GL_RGBA)](int width, int height, const void* pixels) {
        glTexImage2D(GL_TEXTURE_2D, 0, GLint(format), width, height, 0, format, GL_UNSIGNED_BYTE, pixels);
    };
    if (source.repaint) {
        fill(texture.pixelWidth(), texture.pixelHeight(), nullptr);
        glGenFramebuffers(1, &source.frameBuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, source.frameBuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, source.name, 0);
        bindTarget();
        const auto repaint = source.repaint;
        return repaint();
    }
    if (source.path.empty()) return fill(source.image.width, source.image.height, source.image.pixels.data());
    const auto bytes = Files::instance().read(source.path);
    if (const auto image = bytes ? decodeImage(*bytes, TextureCache::instance().key()) : std::nullopt) {
        const std::vector<std::uint16_t> opaque = toRgb565(*image);
        if (opaque.empty()) return fill(image->width, image->height, image->pixels.data());
        return glTexImage2D(GL_TEXTURE_2D, 0, GL_RGB, image->width, image->height, 0, GL_RGB, GL_UNSIGNED_SHORT_5_6_5,
                            opaque.data());
    }
    writeSystemLog(LogLevel::kError, "texture", "cannot be read any more: " + source.path);
    const std::uint32_t nothing = 0;
    fill(1, 1, &nothing);
}

void GlRenderer::beginTarget(Texture& texture, const std::optional<std::array<float, 4>>& clear) {
    flush();
    nameOf(texture);
    targets_.push_back({texture.source().frameBuffer,
                        texture.pixelWidth(),
                        texture.pixelHeight(),
                        texture.contentSize(),
                        true,
                        {Look()},
                        {}});
    bindTarget();
    if (!clear) return;
    glClearColor((*clear)[0], (*clear)[1], (*clear)[2], (*clear)[3]);
    glClear(GL_COLOR_BUFFER_BIT);
}

void GlRenderer::endTarget() {
    flush();
    targets_.pop_back();
    bindTarget();
}

void GlRenderer::bindTarget() {
    const Target& target = targets_.back();
    glBindFramebuffer(GL_FRAMEBUFFER, target.frameBuffer);
    glViewport(0, 0, target.width, target.height);
    applyClip();
}

// --- Programs

GLuint GlRenderer::programFor(const Shader* shader, bool forMask) {
    const GLuint plain = forMask ? plainMaskProgram_ : plainProgram_;
    if (!shader) return plain;
    Shader::Program& program = forMask ? shader->maskProgram : shader->program;
    if (program.generation != generation_) {
        program.generation = generation_;
        program.failed = false;
        const std::string& vertex = shader->vertexSource();
        program.name = build(vertex.empty() ? kVertexSource : vertex,
                             (forMask ? kMaskReader : "") + shader->fragmentSource(), program.failed);
    }
    return program.failed ? plain : program.name;
}

GLuint GlRenderer::build(const std::string& vertexSource, const std::string& fragmentSource, bool& failed) {
    const GLuint program = glCreateProgram();
    const auto report = [&](const char* what, const char* log) {
        failed = true;
        writeSystemLog(LogLevel::kError, "shader", std::string(what) + log);
    };
    for (const auto& [kind, source] :
         {std::pair(GL_VERTEX_SHADER, &vertexSource), {GL_FRAGMENT_SHADER, &fragmentSource}}) {
        const GLuint shader = glCreateShader(GLenum(kind));
        const char* const text = source->c_str();
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        GLint compiled = 0;
        glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
        char log[1024] = "";
        if (!compiled) {
            glGetShaderInfoLog(shader, sizeof log, nullptr, log);
            report("does not compile: ", log);
        }
        glAttachShader(program, shader);
        glDeleteShader(shader);
    }
    glBindAttribLocation(program, kPosition, "a_position");
    glBindAttribLocation(program, kColor, "a_color");
    glBindAttribLocation(program, kTexCoord, "a_texCoord");
    if (!failed) glLinkProgram(program);
    GLint linked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &linked);
    if (!failed && !linked) {
        char log[1024] = "";
        glGetProgramInfoLog(program, sizeof log, nullptr, log);
        report("does not link: ", log);
    }
    if (const GLenum error = glGetError(); error != GL_NO_ERROR) {
        char line[256];
        std::snprintf(line, sizeof line, "OpenGL error 0x%04X in %s %s %d\n", error, __FILE__, __func__, __LINE__);
        writeSystemLog(LogLevel::kError, "shader", line);
    }
    return program;
}

}  // namespace engine
