// Where a texture's pixels come from, and where they are in the graphics memory. The drawing side's view of a texture.
#pragma once
#include <algorithm>
#include <functional>
#include <string>

#include "engine/Image.h"
#include "engine/Texture.h"

namespace engine {

struct Texture::Source {
    // One of three.
    std::string path;               // read for each graphics context
    Image image;                    // made by the program
    std::function<void()> repaint;  // draws a render texture's picture anew

    bool isMask = false;  // the image has one byte a pixel
    /// Glyphs: where they are neither turned nor stretched, their pixels fall on those of the screen.
    bool isSharp = false;

    // Rows of `image` that the graphics memory lacks.
    int changedFrom = 0;
    int changedTo = 0;
    void changeRows(int from, int to) {
        changedFrom = changedFrom == changedTo ? from : std::min(changedFrom, from);
        changedTo = std::max(changedTo, to);
    }

    // The drawing side's.
    unsigned name = 0;
    unsigned frameBuffer = 0;
    unsigned generation = 0;  // of the graphics context that the names belong to
};

/// Give back what is held in the graphics memory, if that context still lives.
void forgetTexture(unsigned name, unsigned frameBuffer, unsigned generation);
void forgetProgram(unsigned name, unsigned generation);

}  // namespace engine
