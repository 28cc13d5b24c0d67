#include "engine/gl/GlRenderer.h"

#include <algorithm>
#include <cmath>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/SystemLog.h"

namespace engine {
namespace {

constexpr std::size_t kMaxQuads = 4096;  // maximum per draw call
constexpr GLuint kScreen = 0;            // OpenGL name of the default frame buffer
constexpr GLuint kPositionAttribute = 0, kColorAttribute = 1, kTexCoordAttribute = 2;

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

/// Prepended to a fragment shader to draw a texture that only stores the opacity. The shader then reads white pixels
/// with this opacity.
constexpr const char* kMaskReaderSource = R"(
lowp vec4 readMask(sampler2D mask, mediump vec2 place) { return vec4(1.0, 1.0, 1.0, texture2D(mask, place).a); }
#define texture2D readMask
)";

GLenum toGlBlendFactor(BlendFactor factor) {
    switch (factor) {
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

const RenderState& defaultRenderState() {
    static const RenderState state;
    return state;
}

/// Compares the values, not only the pointers, so that nodes with equal render states, such as all glows in a scene,
/// can be drawn in one call.
bool isSameRenderState(const RenderState* a, const RenderState* b) {
    return a == b || (a ? *a : defaultRenderState()) == (b ? *b : defaultRenderState());
}

/// Whether to premultiply the node's colour by alpha, to match the pixels of a render texture. The client's own shaders
/// and blend modes receive the colour unchanged.
bool usesPremultipliedColor(const Texture& texture, const RenderState& renderState) {
    return texture.source().repaint && !renderState.shader && renderState.blend == Blend();
}

std::uint8_t toByte(float value) { return std::uint8_t(value + 0.5f); }

}  // namespace

GlRenderer::GlRenderer(unsigned contextGeneration, int width, int height)
    : contextGeneration_(contextGeneration), whiteTexture_(Texture::createFromPixels(1, 1, {255, 255, 255, 255})) {
    targets_.push_back({.frameBuffer = kScreen,
                        .width = width,
                        .height = height,
                        .size = Director::kStageSize,
                        .isFlipped = false,
                        .appearanceStack = {NodeAppearance()},
                        .clipAreaStack = {}});
    bool failed = false;  // ignored: `buildProgram` logs errors
    defaultProgram_ = buildProgram(kVertexSource, kFragmentSource, failed);
    defaultMaskProgram_ = buildProgram(kVertexSource, std::string(kMaskReaderSource) + kFragmentSource, failed);
    indices_.reserve(kMaxQuads * 6);
    constexpr int kTwoTriangles[] = {0, 1, 2, 2, 1, 3};  // indices of the corners in `Quad`
    for (std::uint16_t i = 0; i < kMaxQuads; ++i)
        for (const int corner : kTwoTriangles) indices_.push_back(std::uint16_t(i * 4 + corner));
    glEnableVertexAttribArray(kPositionAttribute);
    glEnableVertexAttribArray(kColorAttribute);
    glEnableVertexAttribArray(kTexCoordAttribute);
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
        const Size stage = Director::kStageSize;
        constexpr Color kBlack{0, 0, 0};
        const auto opacity = std::uint8_t(std::lround(std::min(curtain, 1.0f) * 255));
        const Quad quad{
            {{{0, 0}, {}}, {{stage.width, 0}, {}}, {{0, stage.height}, {}}, {{stage.width, stage.height}, {}}},
            kBlack,
            opacity};
        draw(/*texture=*/nullptr, {&quad, 1});
    }
    drawCollectedQuads();
    glFlush();
}

// --- State of the current node

void GlRenderer::push(const Node& node) {
    NodeAppearance appearance = targets_.back().appearanceStack.back();
    appearance.transform = appearance.transform * node.transformToParent();
    appearance.opacity *= float(node.opacity()) / 255;
    const Color color = node.color();
    appearance.color[0] *= float(color.r) / 255;
    appearance.color[1] *= float(color.g) / 255;
    appearance.color[2] *= float(color.b) / 255;
    if (node.findRenderState()) appearance.renderState = node.findRenderState();
    targets_.back().appearanceStack.push_back(appearance);
}

void GlRenderer::pop() { targets_.back().appearanceStack.pop_back(); }

void GlRenderer::beginClip(const Rect& rect) {
    drawCollectedQuads();
    Target& target = targets_.back();
    const Transform& transform = target.appearanceStack.back().transform;
    const Point corner = transform.apply(rect.origin), oppositeCorner = transform.apply({rect.right(), rect.top()});
    const auto toPixelX = [&](float x) { return int(std::lround(x * float(target.width) / target.size.width)); };
    const auto toPixelY = [&](float y) { return int(std::lround(y * float(target.height) / target.size.height)); };
    int left = toPixelX(std::min(corner.x, oppositeCorner.x));
    int right = toPixelX(std::max(corner.x, oppositeCorner.x));
    int bottom = toPixelY(std::min(corner.y, oppositeCorner.y));
    int top = toPixelY(std::max(corner.y, oppositeCorner.y));
    if (target.isFlipped) {  // a render texture, which stores its top row first
        std::swap(bottom, top);
        bottom = target.height - bottom;
        top = target.height - top;
    }
    if (!target.clipAreaStack.empty()) {
        const ClipArea& outerArea = target.clipAreaStack.back();
        left = std::max(left, outerArea.x);
        bottom = std::max(bottom, outerArea.y);
        right = std::min(right, outerArea.x + outerArea.width);
        top = std::min(top, outerArea.y + outerArea.height);
    }
    target.clipAreaStack.push_back({left, bottom, std::max(right - left, 0), std::max(top - bottom, 0)});
    applyClip();
}

void GlRenderer::endClip() {
    drawCollectedQuads();
    targets_.back().clipAreaStack.pop_back();
    applyClip();
}

void GlRenderer::applyClip() {
    const std::vector<ClipArea>& clipAreaStack = targets_.back().clipAreaStack;
    if (clipAreaStack.empty()) return glDisable(GL_SCISSOR_TEST);
    glEnable(GL_SCISSOR_TEST);
    glScissor(clipAreaStack.back().x, clipAreaStack.back().y, clipAreaStack.back().width, clipAreaStack.back().height);
}

// --- Quads

void GlRenderer::draw(Texture* texture, std::span<const Quad> quads) {
    if (!texture) texture = whiteTexture_.get();
    const NodeAppearance& appearance = targets_.back().appearanceStack.back();
    if (appearance.opacity <= 0 || quads.empty()) return;
    const auto startDrawCall = [&] {
        drawCollectedQuads();
        texture_ = texture;
        renderState_ = appearance.renderState;
    };
    if (texture != texture_ || !isSameRenderState(appearance.renderState, renderState_)) startDrawCall();
    const Transform transform = alignedTransform(*texture);
    const bool isPremultiplied = usesPremultipliedColor(*texture, renderState_ ? *renderState_ : defaultRenderState());
    for (const Quad& quad : quads) {
        if (vertices_.size() == kMaxQuads * 4) startDrawCall();
        const float alpha = float(quad.opacity) * appearance.opacity;
        const std::uint8_t opacity = toByte(alpha);
        const float colorFactor = isPremultiplied ? alpha / 255 : 1;
        const std::uint8_t red = toByte(float(quad.color.r) * appearance.color[0] * colorFactor);
        const std::uint8_t green = toByte(float(quad.color.g) * appearance.color[1] * colorFactor);
        const std::uint8_t blue = toByte(float(quad.color.b) * appearance.color[2] * colorFactor);
        for (const Corner& corner : quad.corners) {
            const Point position = transform.apply(corner.position);
            vertices_.push_back(
                {position.x, position.y, corner.texture.x, corner.texture.y, {red, green, blue, opacity}});
        }
    }
}

Transform GlRenderer::alignedTransform(const Texture& texture) const {
    Transform transform = targets_.back().appearanceStack.back().transform;
    const bool isTranslation = transform.a == 1 && transform.b == 0 && transform.c == 0 && transform.d == 1;
    if (!texture.source().snapsToPixels || !isTranslation) return transform;
    transform.tx = std::round(transform.tx * Director::kPixelsPerPoint) / Director::kPixelsPerPoint;
    transform.ty = std::round(transform.ty * Director::kPixelsPerPoint) / Director::kPixelsPerPoint;
    return transform;
}

void GlRenderer::drawCollectedQuads() {
    if (vertices_.empty()) return;
    // Take the vertices out of `vertices_` before calling `uploadIfNeeded`: when a render texture is used for the first
    // time, that function draws the texture's content, which adds new vertices to `vertices_`.
    std::vector<Vertex> vertices = std::exchange(vertices_, {});
    Texture& texture = *std::exchange(texture_, nullptr);
    const RenderState& renderState = renderState_ ? *renderState_ : defaultRenderState();
    renderState_ = nullptr;
    // Upload all textures before setting the state of this draw call, because uploading a texture changes the OpenGL
    // state.
    const GLuint textureName = uploadIfNeeded(texture);
    for (const auto& [uniform, additionalTexture] : renderState.textures)
        if (additionalTexture) uploadIfNeeded(*additionalTexture);

    const GLuint program = programOf(renderState.shader.get(), texture.source().isMask);
    glUseProgram(program);
    const Target& target = targets_.back();
    const float directionY = target.isFlipped ? -1.0f : 1.0f;
    // Converts points to OpenGL's clip coordinates, which range from -1 to 1.
    const GLfloat matrix[] = {
        2 / target.size.width, 0, 0, 0, 0, 2 * directionY / target.size.height, 0, 0, 0, 0, 1, 0, -1,
        -directionY,           0, 1};
    glUniformMatrix4fv(glGetUniformLocation(program, "u_matrix"), 1, GL_FALSE, matrix);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, textureName);
    glUniform1i(glGetUniformLocation(program, "u_texture"), 0);
    applyBlending(renderState, usesPremultipliedColor(texture, renderState));
    bindAdditionalTextures(renderState, program);

    const Vertex& firstVertex = vertices.front();
    glVertexAttribPointer(kPositionAttribute, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), &firstVertex.x);
    glVertexAttribPointer(kTexCoordAttribute, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), &firstVertex.u);
    glVertexAttribPointer(kColorAttribute, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), firstVertex.color);
    glDrawElements(GL_TRIANGLES, GLsizei(vertices.size() / 4 * 6), GL_UNSIGNED_SHORT, indices_.data());
    ++drawCalls_;
    // Reset the colour mask, because it also affects `glClear`.
    if (!renderState.writesColor || !renderState.writesAlpha) glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    vertices.clear();
    vertices_ = std::move(vertices);  // reuses the allocated memory
}

void GlRenderer::applyBlending(const RenderState& renderState, bool isPremultiplied) {
    const GLenum source = isPremultiplied ? GL_ONE : toGlBlendFactor(renderState.blend.source);
    const GLenum destination = toGlBlendFactor(renderState.blend.destination);
    // Blend the alpha channel separately, so that a node drawn on a transparent background keeps its own opacity, and
    // the screen always stays opaque. In a render texture, a non-default blend mode also applies to the alpha channel,
    // so that a node can cut a hole in the texture.
    const bool isDrawingToScreen = targets_.size() == 1;
    const bool blendsAlphaSeparately = renderState.blend == Blend() || isDrawingToScreen;
    if (blendsAlphaSeparately)
        glBlendFuncSeparate(source, destination, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    else
        glBlendFunc(source, destination);
    const GLboolean writesColor = renderState.writesColor;
    glColorMask(writesColor, writesColor, writesColor, renderState.writesAlpha);
}

void GlRenderer::bindAdditionalTextures(const RenderState& renderState, GLuint program) {
    int unit = 0;  // texture unit; 0 is used for the quads' own texture
    for (const auto& [uniform, texture] : renderState.textures) {
        if (!texture) continue;
        // Only returns the texture's name, because `drawCollectedQuads` has already uploaded the texture.
        const GLuint textureName = uploadIfNeeded(*texture);
        ++unit;
        glActiveTexture(GLenum(GL_TEXTURE0 + unit));
        glBindTexture(GL_TEXTURE_2D, textureName);
        glUniform1i(glGetUniformLocation(program, uniform.c_str()), unit);
    }
}

// --- Textures

namespace {

void uploadChangedRows(const Texture::Source& source) {
    const Image& image = source.image;
    const std::size_t bytesPerRow = image.pixels.size() / std::size_t(image.height);
    constexpr GLint kMipmapLevel = 0, kX = 0;
    glBindTexture(GL_TEXTURE_2D, source.name);
    glTexSubImage2D(GL_TEXTURE_2D, kMipmapLevel, kX, source.firstChangedRow, image.width,
                    source.endOfChangedRows - source.firstChangedRow, source.isMask ? GL_ALPHA : GL_RGBA,
                    GL_UNSIGNED_BYTE, &image.pixels[bytesPerRow * std::size_t(source.firstChangedRow)]);
}

/// Sets the size and the pixels of the texture that is currently bound.
void setPixels(int width, int height, GLenum format, GLenum type, const void* pixels) {
    constexpr GLint kMipmapLevel = 0, kNoBorder = 0;
    glTexImage2D(GL_TEXTURE_2D, kMipmapLevel, GLint(format), width, height, kNoBorder, format, type, pixels);
}

/// Uploads an image file to the texture that is currently bound.
void uploadFile(const std::string& path) {
    const auto bytes = Files::instance().read(path);
    const auto image = bytes ? decodeImage(*bytes, TextureCache::instance().key()) : std::nullopt;
    if (!image) {
        writeSystemLog(LogLevel::kError, "texture", "cannot be read any more: " + path);
        const std::uint32_t transparentPixel = 0;
        return setPixels(1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &transparentPixel);
    }
    const std::vector<std::uint16_t> rgb565Pixels = toRgb565(*image);
    const bool hasTransparency = rgb565Pixels.empty();
    if (hasTransparency)
        setPixels(image->width, image->height, GL_RGBA, GL_UNSIGNED_BYTE, image->pixels.data());
    else
        setPixels(image->width, image->height, GL_RGB, GL_UNSIGNED_SHORT_5_6_5, rgb565Pixels.data());
}

}  // namespace

GLuint GlRenderer::uploadIfNeeded(Texture& texture) {
    Texture::Source& source = texture.source();
    const bool isNew = source.name == 0 || source.contextGeneration != contextGeneration_;
    const bool hasChanged = source.firstChangedRow != source.endOfChangedRows;
    if (isNew) {
        // Update `source` before calling `uploadPixels`. To draw the content of a render texture, `uploadPixels` calls
        // this function again. If the texture were still new then, the recursion would never end.
        glGenTextures(1, &source.name);
        source.contextGeneration = contextGeneration_;
        source.firstChangedRow = source.endOfChangedRows = 0;
        uploadPixels(texture);
    } else if (hasChanged) {
        uploadChangedRows(source);
        source.firstChangedRow = source.endOfChangedRows = 0;
    }
    return source.name;
}

/// Uploads the pixels of a new texture.
void GlRenderer::uploadPixels(Texture& texture) {
    Texture::Source& source = texture.source();
    glBindTexture(GL_TEXTURE_2D, source.name);
    for (const GLenum wrapParameter : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, wrapParameter, GL_CLAMP_TO_EDGE);
    for (const GLenum filterParameter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, filterParameter, GL_LINEAR);
    if (source.repaint) {  // a render texture
        setPixels(texture.pixelWidth(), texture.pixelHeight(), GL_RGBA, GL_UNSIGNED_BYTE, /*pixels=*/nullptr);
        glGenFramebuffers(1, &source.frameBuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, source.frameBuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, source.name, 0);
        bindTarget();  // restores the framebuffer binding changed above
        return source.repaint();
    }
    if (!source.path.empty()) return uploadFile(source.path);
    const Image& image = source.image;
    setPixels(image.width, image.height, source.isMask ? GL_ALPHA : GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
}

void GlRenderer::beginTarget(Texture& texture, const std::optional<std::array<float, 4>>& clear) {
    drawCollectedQuads();
    uploadIfNeeded(texture);
    targets_.push_back({.frameBuffer = texture.source().frameBuffer,
                        .width = texture.pixelWidth(),
                        .height = texture.pixelHeight(),
                        .size = texture.contentSize(),
                        .isFlipped = true,
                        .appearanceStack = {NodeAppearance()},
                        .clipAreaStack = {}});
    bindTarget();
    if (!clear) return;
    glClearColor((*clear)[0], (*clear)[1], (*clear)[2], (*clear)[3]);
    glClear(GL_COLOR_BUFFER_BIT);
}

void GlRenderer::endTarget() {
    drawCollectedQuads();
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

GLuint GlRenderer::programOf(const Shader* shader, bool forMask) {
    const GLuint defaultProgram = forMask ? defaultMaskProgram_ : defaultProgram_;
    if (!shader) return defaultProgram;
    Shader::Program& program = forMask ? shader->maskProgram : shader->program;
    const bool isBuilt = program.contextGeneration == contextGeneration_;
    if (!isBuilt) {
        program.contextGeneration = contextGeneration_;
        program.failed = false;
        const std::string vertexSource = shader->vertexSource().empty() ? kVertexSource : shader->vertexSource();
        const std::string fragmentSource = (forMask ? kMaskReaderSource : "") + shader->fragmentSource();
        program.name = buildProgram(vertexSource, fragmentSource, program.failed);
    }
    return program.failed ? defaultProgram : program.name;
}

/// Compiles and links a program. Errors are logged, and set `failed` to true.
GLuint GlRenderer::buildProgram(const std::string& vertexSource, const std::string& fragmentSource, bool& failed) {
    const GLuint program = glCreateProgram();
    const auto fail = [&](const char* problem, const char* log) {
        failed = true;
        writeSystemLog(LogLevel::kError, "shader", std::string(problem) + log);
    };
    for (const auto& [shaderType, source] :
         {std::pair(GL_VERTEX_SHADER, &vertexSource), {GL_FRAGMENT_SHADER, &fragmentSource}}) {
        const GLuint shader = glCreateShader(GLenum(shaderType));
        const char* const text = source->c_str();
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        GLint isCompiled = 0;
        glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
        if (!isCompiled) {
            char log[1024] = "";
            glGetShaderInfoLog(shader, sizeof log, nullptr, log);
            fail("does not compile: ", log);
        }
        glAttachShader(program, shader);
        glDeleteShader(shader);
    }
    glBindAttribLocation(program, kPositionAttribute, "a_position");
    glBindAttribLocation(program, kColorAttribute, "a_color");
    glBindAttribLocation(program, kTexCoordAttribute, "a_texCoord");
    if (!failed) glLinkProgram(program);
    GLint isLinked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
    if (!failed && !isLinked) {
        char log[1024] = "";
        glGetProgramInfoLog(program, sizeof log, nullptr, log);
        fail("does not link: ", log);
    }
    if (const GLenum error = glGetError(); error != GL_NO_ERROR) {
        char line[256];
        std::snprintf(line, sizeof line, "OpenGL error 0x%04X in %s %s %d\n", error, __FILE__, __func__, __LINE__);
        writeSystemLog(LogLevel::kError, "shader", line);
    }
    return program;
}

}  // namespace engine
