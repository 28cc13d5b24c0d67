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

/// Display and graphics context of the process. The display is never terminated, because the driver would then not free
/// all its memory, and leak checkers would report that.
struct Screen {
    EGLDisplay display = EGL_NO_DISPLAY;
    EGLConfig config = nullptr;
    EGLContext context = EGL_NO_CONTEXT;
    EGLSurface surface = EGL_NO_SURFACE;
    std::unique_ptr<GlRenderer> renderer;
    unsigned generation = 0;
    int width = 0, height = 0;
};

Screen& screen() {
    static auto* const only = new Screen;
    return *only;
}

bool openDisplay(Screen& s) {
    if (s.display != EGL_NO_DISPLAY) return true;
    const auto platformDisplay =
        reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
    if (!platformDisplay) return false;
    s.display = platformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    const EGLint wanted[] = {EGL_SURFACE_TYPE,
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
    EGLint count = 0;
    if (eglInitialize(s.display, nullptr, nullptr) && eglBindAPI(EGL_OPENGL_ES_API) &&
        eglChooseConfig(s.display, wanted, &s.config, 1, &count) && count == 1)
        return true;
    s.display = EGL_NO_DISPLAY;
    return false;
}

bool openContext(Screen& s, int width, int height) {
    const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 2, EGL_NONE};
    const EGLint size[] = {EGL_WIDTH, width, EGL_HEIGHT, height, EGL_NONE};
    s.context = eglCreateContext(s.display, s.config, EGL_NO_CONTEXT, version);
    s.surface = eglCreatePbufferSurface(s.display, s.config, size);
    if (!eglMakeCurrent(s.display, s.surface, s.surface, s.context)) return false;
    s.width = width;
    s.height = height;
    s.renderer = std::make_unique<GlRenderer>(++s.generation, width, height);
    return true;
}

}  // namespace

bool Graphics::start(int width, int height) {
    Screen& s = screen();
    if (s.renderer) return true;
    if (openDisplay(s) && openContext(s, width, height)) return true;
    writeSystemLog(LogLevel::kError, "graphics", "no OpenGL ES 2 on this device");
    return false;
}

bool Graphics::isRunning() { return screen().renderer != nullptr; }

void Graphics::loseContext() {
    Screen& s = screen();
    if (!s.renderer) return;
    s.renderer.reset();
    eglMakeCurrent(s.display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglDestroySurface(s.display, s.surface);
    eglDestroyContext(s.display, s.context);
}

void Graphics::restore(int width, int height) { start(width, height); }
int Graphics::width() { return screen().width; }
int Graphics::height() { return screen().height; }
int Graphics::drawCalls() { return screen().renderer ? screen().renderer->drawCalls() : 0; }

std::vector<std::uint8_t> Graphics::pixels() {
    const Screen& s = screen();
    if (!s.renderer) return {};
    const std::size_t row = std::size_t(s.width) * 4;
    std::vector<std::uint8_t> upward(row * std::size_t(s.height)), result(upward.size());
    glReadPixels(0, 0, s.width, s.height, GL_RGBA, GL_UNSIGNED_BYTE, upward.data());
    for (int y = 0; y < s.height; ++y)
        std::copy_n(upward.begin() + long(row) * (s.height - 1 - y), row, result.begin() + long(row) * y);
    return result;
}

bool Graphics::savePng(const std::string& path) {
    const std::vector<std::uint8_t> all = pixels();
    return !all.empty() && writeAtomically(path, encodePng({screen().width, screen().height, all}));
}

Renderer* Renderer::current() { return screen().renderer.get(); }

Shader* Shader::create(std::string vertexSource, std::string fragmentSource) {
    auto* const shader = new Shader(std::move(vertexSource), std::move(fragmentSource));
    shader->autorelease();
    return shader;
}

Shader::~Shader() {
    for (const Program& built : {program, maskProgram}) forgetProgram(built.name, built.generation);
}

void drawFrame(Scene* scene, float curtain) {
    GlRenderer* const renderer = screen().renderer.get();
    if (!renderer) return;
    renderer->beginFrame();
    if (scene) scene->visit(*renderer);
    renderer->endFrame(curtain);
}

namespace {
bool isCurrent(unsigned generation) {
    const Screen& s = screen();
    return s.renderer && generation == s.renderer->generation();
}
}  // namespace

void forgetTexture(unsigned name, unsigned frameBuffer, unsigned generation) {
    if (!isCurrent(generation)) return;
    if (frameBuffer) glDeleteFramebuffers(1, &frameBuffer);
    if (name) glDeleteTextures(1, &name);
}

void forgetProgram(unsigned name, unsigned generation) {
    if (name && isCurrent(generation)) glDeleteProgram(name);
}

}  // namespace engine
