// Pixels of pictures: PNG, and the packed form in which the package holds most of them.
#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// RGBA, top row first, not premultiplied.
struct Image {
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t> pixels;
};
struct ImageSize {
    int width;
    int height;
};

/// Four 32-bit parts; all zero: no encryption.
using TextureKey = std::array<std::uint32_t, 4>;

/// Deflated, and with a key encrypted. Readable by `decodeImage` alone. Empty when it cannot be encrypted.
std::string packTexture(const Image& image, const TextureKey& key);
std::string encodePng(const Image& image);

/// Tells the kind by the content. Empty for damaged, foreign and unreasonably large pictures.
std::optional<Image> decodeImage(std::string_view bytes, const TextureKey& key);
/// The size of a picture that `decodeImage` can read. Of an encrypted one only the seal is checked, which is much
/// cheaper.
std::optional<ImageSize> checkImage(std::string_view bytes, const TextureKey& key);

/// The pixels of an opaque picture in 5, 6 and 5 bits, which look the same in half the memory. Empty for any other:
/// with four bits for each colour and the opacity, soft shades show as bands or as grain.
std::vector<std::uint16_t> withoutOpacity(const Image& image);

}  // namespace engine
