// The screen: an off-screen surface that any frame can be saved from. The game runs without it too.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

class Graphics {
public:
    /// Width and height in pixels. From then on, frames are drawn. False when the device has no graphics.
    static bool start(int width = 960, int height = 640);
    static bool isRunning();
    /// What the device does to us when it likes: everything in the graphics memory is gone. The next `restore` makes a
    /// new context; textures, shaders and fonts load again as they are drawn.
    static void loseContext();
    static void restore(int width = 960, int height = 640);

    static int width();
    static int height();
    /// The last frame: RGBA, top row first.
    static std::vector<std::uint8_t> pixels();
    static bool savePng(const std::string& path);
    /// Draw calls of the last frame.
    static int drawCalls();
};

}  // namespace engine
