// Graphics output to an off-screen surface. Each frame can be saved as a PNG file. The game also runs without graphics.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

class Graphics {
public:
    /// Creates a surface of this size in pixels and starts drawing frames. Returns false if the device doesn't support
    /// OpenGL ES 2.
    static bool start(int width = 960, int height = 640);
    static bool isRunning();
    /// Destroys the graphics context and everything in graphics memory, as a device may do at any time. `restore`
    /// creates a new context; textures, shaders and fonts are reloaded on next use.
    static void loseContext();
    static void restore(int width = 960, int height = 640);

    static int width();
    static int height();
    /// Returns the pixels of the last frame as RGBA, top row first.
    static std::vector<std::uint8_t> pixels();
    static bool savePng(const std::string& path);
    /// Returns the number of draw calls in the last frame.
    static int drawCalls();
};

}  // namespace engine
