// Where a texture's pixels come from, and where they are in the graphics memory. The drawing side's view of a texture.
#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "engine/Image.h"
#include "engine/Texture.h"

namespace engine {

struct Texture::Source {
    std::string path;               // read again after a lost context; empty for the two below
    Image image;                    // pixels made by the program
    std::function<void()> repaint;  // draws a render texture's picture anew
    unsigned version = 1;           // of `image`
    bool premultiplied = false;

    // The drawing side's.
    unsigned name = 0;
    unsigned frameBuffer = 0;
    unsigned generation = 0;  // of the graphics context that the names belong to
    unsigned uploaded = 0;    // version
};

/// The key that packed textures are read with.
const TextureKey& textureKey();

/// Gives back what a texture holds in the graphics memory, if that context still lives.
void forgetTexture(unsigned name, unsigned frameBuffer, unsigned generation);

}  // namespace engine
