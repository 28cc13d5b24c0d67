// Image files: PNG, and the packed texture format that most packaged images use.
#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Uncompressed image: RGBA, top row first. The colours are not premultiplied by alpha.
struct Image {
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t> pixels;
};
struct ImageSize {
    int width;
    int height;
};

/// Encryption key of packed textures, as four 32-bit numbers. All zeros means no encryption.
using TextureKey = std::array<std::uint32_t, 4>;

/// Encodes an image as a packed texture. It is compressed and, unless the key is all zeros, encrypted. Returns an empty
/// string if the encryption fails.
std::string packTexture(const Image& image, const TextureKey& key);
std::string encodePng(const Image& image);

/// Decodes a PNG file or packed texture. The format is detected from the content. Returns `nullopt` for damaged data,
/// other formats and very large images.
std::optional<Image> decodeImage(std::string_view bytes, const TextureKey& key);
/// Returns the size of an image if `decodeImage` can read it. For an encrypted texture, only the authentication tag is
/// verified, which is much faster than decoding the pixels.
std::optional<ImageSize> verifiedImageSize(std::string_view bytes, const TextureKey& key);

/// Converts an opaque image to 16-bit colours (RGB565). It looks the same, but needs only half the memory. Returns an
/// empty vector for an image with transparency: it would need an alpha channel, which leaves only 4 bits per channel,
/// and gradients would show banding or noise.
std::vector<std::uint16_t> toRgb565(const Image& image);

}  // namespace engine
