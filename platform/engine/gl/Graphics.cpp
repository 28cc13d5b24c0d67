/*
 * Keeps the process's one OpenGL ES 2 context, which draws into an offscreen pbuffer, and gives
 * the engine access to its renderer, frame size, pixels and draw count. The renderer pointer
 * doubles as the running flag: `start` sets it last, `loseContext` clears it first, and drawing,
 * reading and deleting test it. Each new context gets the next generation number, which is handed
 * back when a texture or program is deleted, so that names from a lost context are left alone.
 */
#include "engine/Graphics.h"

#define EGL_NO_X11
#include <EGL/egl.h>
#include <EGL/eglext.h>

#include <memory>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Frame.h"
#include "engine/Image.h"
#include "engine/SystemLog.h"
#include "engine/TextureSource.h"
#include "engine/gl/GlRenderer.h"

namespace engine {
namespace {

/// Display and graphics context of the process. The display is never terminated, because the driver would then leak
/// memory, which leak checkers report.
struct GraphicsState {
    EGLDisplay display = EGL_NO_DISPLAY;
    EGLConfig config = nullptr;
    EGLContext context = EGL_NO_CONTEXT;
    EGLSurface surface = EGL_NO_SURFACE;
    std::unique_ptr<GlRenderer> renderer;
    unsigned contextGeneration = 0;  // number of graphics contexts created so far; identifies the current one
    int width = 0, height = 0;
};

GraphicsState& graphicsState() {
    // Never deleted, so that objects destroyed during process exit can still reach it through
    // `deleteTexture` or `deleteProgram`.
    static auto* const instance = new GraphicsState;
    return *instance;
}

bool openDisplay(GraphicsState& state) {
    // The display stays open across `loseContext`, so a restart reuses it together with its
    // config.
    if (state.display != EGL_NO_DISPLAY) return true;
    const auto getPlatformDisplay =
        reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
    if (!getPlatformDisplay) return false;
    state.display = getPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    const EGLint requiredAttributes[] = {EGL_SURFACE_TYPE,
                                         EGL_PBUFFER_BIT,
                                         EGL_RENDERABLE_TYPE,
                                         EGL_OPENGL_ES2_BIT,
                                         EGL_RED_SIZE,
                                         8,
                                         EGL_GREEN_SIZE,
                                         8,
                                         EGL_BLUE_SIZE,
                                         8,
                                         EGL_ALPHA_SIZE,
                                         8,
                                         EGL_NONE};
    EGLint configCount = 0;
    // The display must be initialized before a config can be chosen. `eglChooseConfig` also
    // succeeds when nothing matches, hence the check of the count.
    const bool isOpen =
        eglInitialize(state.display, /*major=*/nullptr, /*minor=*/nullptr) && eglBindAPI(EGL_OPENGL_ES_API) &&
        eglChooseConfig(state.display, requiredAttributes, &state.config, 1, &configCount) && configCount == 1;
    // Otherwise the next call would return early as if the display were ready.
    if (!isOpen) state.display = EGL_NO_DISPLAY;
    return isOpen;
}

bool openContext(GraphicsState& state, int width, int height) {
    const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 2, EGL_NONE};
    const EGLint size[] = {EGL_WIDTH, width, EGL_HEIGHT, height, EGL_NONE};
    state.context = eglCreateContext(state.display, state.config, EGL_NO_CONTEXT, version);
    state.surface = eglCreatePbufferSurface(state.display, state.config, size);
    if (!eglMakeCurrent(state.display, state.surface, state.surface, state.context)) return false;
    state.width = width;
    state.height = height;
    // Comes last because the renderer needs a current context. The first context gets generation
    // 1, the one after a loss 2, and so on; 0 belongs to none.
    state.renderer = std::make_unique<GlRenderer>(++state.contextGeneration, width, height);
    return true;
}

}  // namespace

bool Graphics::start(int width, int height) {
    GraphicsState& state = graphicsState();
    // While graphics are running, the requested size is ignored and the existing surface is kept.
    if (state.renderer) return true;
    if (openDisplay(state) && openContext(state, width, height)) return true;
    writeSystemLog(LogLevel::kError, "graphics", "no OpenGL ES 2 on this device");
    return false;
}

bool Graphics::isRunning() { return graphicsState().renderer != nullptr; }

void Graphics::loseContext() {
    GraphicsState& state = graphicsState();
    if (!state.renderer) return;
    // `reset` clears the pointer before it destroys the renderer, so `isCurrent` is already false
    // for anything released along with it. Those OpenGL objects go with the context.
    state.renderer.reset();
    // EGL would put off destroying a surface or context that is still current.
    eglMakeCurrent(state.display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglDestroySurface(state.display, state.surface);
    eglDestroyContext(state.display, state.context);
}

void Graphics::restore(int width, int height) { start(width, height); }
int Graphics::width() { return graphicsState().width; }
int Graphics::height() { return graphicsState().height; }
int Graphics::drawCalls() { return graphicsState().renderer ? graphicsState().renderer->drawCalls() : 0; }

std::vector<std::uint8_t> Graphics::pixels() {
    const GraphicsState& state = graphicsState();
    if (!state.renderer) return {};
    const std::size_t bytesPerRow = std::size_t(state.width) * 4;
    std::vector<std::uint8_t> bottomUpPixels(bytesPerRow * std::size_t(state.height));
    // Rows of four-byte pixels always meet OpenGL's default pack alignment of four, so they arrive
    // without padding.
    glReadPixels(0, 0, state.width, state.height, GL_RGBA, GL_UNSIGNED_BYTE, bottomUpPixels.data());
    std::vector<std::uint8_t> pixels(bottomUpPixels.size());
    for (int y = 0; y < state.height; ++y) {
        // OpenGL returns the bottom row first. With a height of 3, rows 0, 1 and 2 of the result
        // come from rows 2, 1 and 0.
        const int sourceRow = state.height - 1 - y;
        std::copy_n(bottomUpPixels.begin() + long(bytesPerRow) * sourceRow, bytesPerRow,
                    pixels.begin() + long(bytesPerRow) * y);
    }
    return pixels;
}

bool Graphics::savePng(const std::string& path) {
    const std::vector<std::uint8_t> framePixels = pixels();
    if (framePixels.empty()) return false;
    return writeAtomically(path, encodePng({graphicsState().width, graphicsState().height, framePixels}));
}

Renderer* Renderer::current() { return graphicsState().renderer.get(); }

Shader* Shader::create(std::string vertexSource, std::string fragmentSource) {
    auto* const shader = new Shader(std::move(vertexSource), std::move(fragmentSource));
    shader->autorelease();
    return shader;
}

Shader::~Shader() {
    // The two programs may stem from different contexts, so each is checked against its own
    // generation.
    for (const Program& compiledProgram : {program, maskProgram})
        deleteProgram(compiledProgram.name, compiledProgram.contextGeneration);
}

void drawFrame(Scene* scene, float curtain) {
    GlRenderer* const renderer = graphicsState().renderer.get();
    if (!renderer) return;
    renderer->beginFrame();
    if (scene) scene->visit(*renderer);
    renderer->endFrame(curtain);
}

namespace {
/// Whether this graphics context still exists. Objects of a lost context must not be deleted: the current context may
/// use their names for other objects.
bool isCurrent(unsigned contextGeneration) {
    const GraphicsState& state = graphicsState();
    // After a loss and a restore, an object of generation 1 meets a renderer of generation 2 and
    // is left alone.
    return state.renderer && contextGeneration == state.renderer->contextGeneration();
}
}  // namespace

void deleteTexture(unsigned name, unsigned frameBuffer, unsigned contextGeneration) {
    if (!isCurrent(contextGeneration)) return;
    if (frameBuffer) glDeleteFramebuffers(1, &frameBuffer);
    if (name) glDeleteTextures(1, &name);
}

void deleteProgram(unsigned name, unsigned contextGeneration) {
    if (name && isCurrent(contextGeneration)) glDeleteProgram(name);
}

}  // namespace engine
