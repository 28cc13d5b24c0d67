#include "engine/Image.h"

#include <png.h>
#include <zlib.h>

#include <cstring>

#include "engine/Encryption.h"

namespace engine {
namespace {

constexpr int kLargestSide = 4096;
constexpr std::string_view kPngMagic = "\x89PNG\r\n\x1a\n";
constexpr std::string_view kPackedMagic = "QTX1";

// Header of a packed texture. It is followed by the compressed pixels, which may be encrypted.
struct PackedHeader {
    char magic[4];
    std::uint32_t encrypted;
    std::uint32_t width;
    std::uint32_t height;
};

bool isReasonable(std::uint32_t width, std::uint32_t height) {
    return width > 0 && height > 0 && width <= std::uint32_t(kLargestSide) && height <= std::uint32_t(kLargestSide);
}

const unsigned char* raw(std::string_view bytes) { return reinterpret_cast<const unsigned char*>(bytes.data()); }

std::string_view bytesOf(const TextureKey& key) { return {reinterpret_cast<const char*>(key.data()), sizeof key}; }

/// Packed texture after decryption. Its pixels are still compressed.
struct Opened {
    ImageSize size;
    std::string plain;         // decrypted data; empty if the texture was not encrypted
    std::string_view inPlace;  // the original data if the texture was not encrypted
    std::string_view deflated() const { return inPlace.empty() ? std::string_view(plain) : inPlace; }
};

std::optional<Opened> openPacked(std::string_view bytes, const TextureKey& key) {
    PackedHeader header;
    if (bytes.size() <= sizeof header) return std::nullopt;
    std::memcpy(&header, bytes.data(), sizeof header);
    if (!isReasonable(header.width, header.height)) return std::nullopt;
    const std::string_view body = bytes.substr(sizeof header);
    const ImageSize size{int(header.width), int(header.height)};
    if (!header.encrypted) return Opened{size, {}, body};
    auto plain = decrypt(body, bytesOf(key), bytes.substr(0, sizeof header));
    return plain ? std::optional(Opened{size, std::move(*plain), {}}) : std::nullopt;
}

std::optional<Image> decodePacked(std::string_view bytes, const TextureKey& key) {
    const auto opened = openPacked(bytes, key);
    if (!opened) return std::nullopt;
    Image image{opened->size.width, opened->size.height, {}};
    image.pixels.resize(std::size_t(4) * image.width * image.height);
    const std::string_view deflated = opened->deflated();
    uLongf length = image.pixels.size();
    if (uncompress(image.pixels.data(), &length, raw(deflated), deflated.size()) != Z_OK ||
        length != image.pixels.size())
        return std::nullopt;
    return image;
}

std::optional<Image> decodePng(std::string_view bytes) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&png, bytes.data(), bytes.size())) return std::nullopt;
    png.format = PNG_FORMAT_RGBA;
    Image image{int(png.width), int(png.height), {}};
    if (!isReasonable(png.width, png.height)) {
        png_image_free(&png);
        return std::nullopt;
    }
    image.pixels.resize(PNG_IMAGE_SIZE(png));
    if (!png_image_finish_read(&png, nullptr, image.pixels.data(), 0, nullptr)) return std::nullopt;
    return image;
}

}  // namespace

std::string packTexture(const Image& image, const TextureKey& key) {
    PackedHeader header{
        {'Q', 'T', 'X', '1'}, key != TextureKey{}, std::uint32_t(image.width), std::uint32_t(image.height)};
    const std::string_view headerBytes(reinterpret_cast<const char*>(&header), sizeof header);
    uLongf length = compressBound(image.pixels.size());
    std::string body(length, '\0');
    compress2(reinterpret_cast<Bytef*>(body.data()), &length, image.pixels.data(), image.pixels.size(),
              Z_BEST_COMPRESSION);
    body.resize(length);
    if (header.encrypted) body = encrypt(body, bytesOf(key), headerBytes);
    return body.empty() ? body : std::string(headerBytes) + body;
}

std::string encodePng(const Image& image) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    png.width = png_uint_32(image.width);
    png.height = png_uint_32(image.height);
    png.format = PNG_FORMAT_RGBA;
    png_alloc_size_t length = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::string bytes(length, '\0');
    if (!png_image_write_to_memory(&png, bytes.data(), &length, 0, image.pixels.data(), 0, nullptr)) return {};
    bytes.resize(length);
    return bytes;
}

std::optional<Image> decodeImage(std::string_view bytes, const TextureKey& key) {
    if (bytes.starts_with(kPackedMagic)) return decodePacked(bytes, key);
    return bytes.starts_with(kPngMagic) ? decodePng(bytes) : std::nullopt;
}

std::optional<ImageSize> checkImage(std::string_view bytes, const TextureKey& key) {
    if (key != TextureKey{} && bytes.starts_with(kPackedMagic)) {
        const auto opened = openPacked(bytes, key);
        if (!opened) return std::nullopt;
        if (opened->inPlace.empty()) return opened->size;
    }
    const auto image = decodeImage(bytes, key);
    return image ? std::optional(ImageSize{image->width, image->height}) : std::nullopt;
}

namespace {

/// Returns lookup tables that reduce a byte to `Bits` bits. Ordered dithering hides the lost precision: there is one
/// table for each position in a block of 4 x 4 pixels, and the closer a byte is to the next higher value, the more of
/// these tables round it up.
template <int Bits>
constexpr auto roundedBytes() {
    constexpr int kMax = (1 << Bits) - 1;
    constexpr int kPlaces[16] = {0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5};
    std::array<std::array<std::uint8_t, 256>, 16> table{};
    for (std::size_t place = 0; place < 16; ++place)
        for (int byte = 0; byte < 256; ++byte)
            table[place][std::size_t(byte)] =
                std::uint8_t((byte * kMax * 32 + 255 * (2 * kPlaces[place] + 1)) / (255 * 32));
    return table;
}

}  // namespace

std::vector<std::uint16_t> toRgb565(const Image& image) {
    const std::uint8_t* pixel = image.pixels.data();
    for (std::size_t alpha = 3; alpha < image.pixels.size(); alpha += 4)
        if (pixel[alpha] != 255) return {};
    static constexpr auto kFive = roundedBytes<5>(), kSix = roundedBytes<6>();
    std::vector<std::uint16_t> result;
    result.reserve(image.pixels.size() / 4);
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x, pixel += 4) {
            const std::size_t place = std::size_t(y % 4 * 4 + x % 4);
            result.push_back(
                std::uint16_t(kFive[place][pixel[0]] << 11 | kSix[place][pixel[1]] << 5 | kFive[place][pixel[2]]));
        }
    return result;
}

}  // namespace engine
