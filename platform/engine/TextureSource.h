// Internal data of a texture: the source of its pixels, and its OpenGL objects.
#pragma once
#include <algorithm>
#include <functional>
#include <string>

#include "engine/Image.h"
#include "engine/Texture.h"

namespace engine {

struct Texture::Source {
    // The source of the pixels. Exactly one of these three is set.
    std::string path;               // image file; reloaded for each graphics context
    Image image;                    // pixels created by the program
    std::function<void()> repaint;  // redraws the content of a render texture

    bool isMask = false;  // whether `image` only stores the opacity, with one byte per pixel
    /// Whether the texture is aligned to whole screen pixels when it is drawn without rotation or scaling. Set for
    /// glyphs, so that text isn't blurred.
    bool snapsToPixels = false;

    // Range of rows in `image` that have changed since they were uploaded to graphics memory.
    int firstChangedRow = 0;
    int endOfChangedRows = 0;
    void markRowsChanged(int firstRow, int endOfRows) {
        const bool hasChangedRows = firstChangedRow != endOfChangedRows;
        firstChangedRow = hasChangedRows ? std::min(firstChangedRow, firstRow) : firstRow;
        endOfChangedRows = std::max(endOfChangedRows, endOfRows);
    }

    // OpenGL names of the texture and its frame buffer. Only the renderer uses them.
    unsigned name = 0;
    unsigned frameBuffer = 0;
    unsigned contextGeneration = 0;  // number of the graphics context in which these objects were created
};

/// These functions delete a texture or shader program from graphics memory. They do nothing if its graphics context no
/// longer exists.
void deleteTexture(unsigned name, unsigned frameBuffer, unsigned contextGeneration);
void deleteProgram(unsigned name, unsigned contextGeneration);

}  // namespace engine
