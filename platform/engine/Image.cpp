#include "engine/Image.h"

#include <png.h>
#include <zlib.h>

#include <cstring>

#include "engine/Encryption.h"

namespace engine {
namespace {

constexpr std::uint32_t kMaxSideLength = 4096;
constexpr std::string_view kPngMagic = "\x89PNG\r\n\x1a\n";
constexpr std::string_view kPackedMagic = "QTX1";

// Header of a packed texture. It is followed by the compressed pixels, which may be encrypted.
struct PackedHeader {
    char magic[4];
    std::uint32_t isEncrypted;
    std::uint32_t width;
    std::uint32_t height;
};

bool isValidSize(std::uint32_t width, std::uint32_t height) {
    return width > 0 && height > 0 && width <= kMaxSideLength && height <= kMaxSideLength;
}

const unsigned char* toBytes(std::string_view bytes) { return reinterpret_cast<const unsigned char*>(bytes.data()); }

std::string_view bytesOf(const TextureKey& key) { return {reinterpret_cast<const char*>(key.data()), sizeof key}; }

/// Packed texture after decryption. Its pixels are still compressed.
struct DecryptedTexture {
    ImageSize size;
    std::string decryptedData;         // empty if the texture was not encrypted
    std::string_view unencryptedData;  // the original data if the texture was not encrypted
    bool wasEncrypted() const { return unencryptedData.empty(); }
    std::string_view compressedPixels() const { return wasEncrypted() ? decryptedData : unencryptedData; }
};

std::optional<DecryptedTexture> decryptPackedTexture(std::string_view bytes, const TextureKey& key) {
    PackedHeader header;
    if (bytes.size() <= sizeof header) return std::nullopt;
    std::memcpy(&header, bytes.data(), sizeof header);
    if (!isValidSize(header.width, header.height)) return std::nullopt;
    const std::string_view headerBytes = bytes.substr(0, sizeof header), data = bytes.substr(sizeof header);
    const ImageSize size{int(header.width), int(header.height)};
    if (!header.isEncrypted) return DecryptedTexture{.size = size, .decryptedData = {}, .unencryptedData = data};
    auto decryptedData = decrypt(data, bytesOf(key), /*associatedData=*/headerBytes);
    if (!decryptedData) return std::nullopt;
    return DecryptedTexture{.size = size, .decryptedData = std::move(*decryptedData), .unencryptedData = {}};
}

std::optional<Image> decodePacked(std::string_view bytes, const TextureKey& key) {
    const auto decrypted = decryptPackedTexture(bytes, key);
    if (!decrypted) return std::nullopt;
    Image image{decrypted->size.width, decrypted->size.height, {}};
    image.pixels.resize(std::size_t(4) * image.width * image.height);
    const std::string_view compressedPixels = decrypted->compressedPixels();
    uLongf length = image.pixels.size();
    const int status = uncompress(image.pixels.data(), &length, toBytes(compressedPixels), compressedPixels.size());
    const bool isComplete = status == Z_OK && length == image.pixels.size();
    return isComplete ? std::optional(std::move(image)) : std::nullopt;
}

std::optional<Image> decodePng(std::string_view bytes) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    const bool hasHeader = png_image_begin_read_from_memory(&png, bytes.data(), bytes.size()) != 0;
    if (!hasHeader) return std::nullopt;
    png.format = PNG_FORMAT_RGBA;
    Image image{int(png.width), int(png.height), {}};
    if (!isValidSize(png.width, png.height)) {
        png_image_free(&png);
        return std::nullopt;
    }
    image.pixels.resize(PNG_IMAGE_SIZE(png));
    const bool isComplete = png_image_finish_read(&png, /*background=*/nullptr, image.pixels.data(), /*row_stride=*/0,
                                                  /*colormap=*/nullptr) != 0;
    return isComplete ? std::optional(std::move(image)) : std::nullopt;
}

}  // namespace

std::string packTexture(const Image& image, const TextureKey& key) {
    PackedHeader header{
        {'Q', 'T', 'X', '1'}, key != TextureKey{}, std::uint32_t(image.width), std::uint32_t(image.height)};
    const std::string_view headerBytes(reinterpret_cast<const char*>(&header), sizeof header);
    uLongf length = compressBound(image.pixels.size());
    std::string data(length, '\0');
    compress2(reinterpret_cast<Bytef*>(data.data()), &length, image.pixels.data(), image.pixels.size(),
              Z_BEST_COMPRESSION);
    data.resize(length);
    if (header.isEncrypted) data = encrypt(data, bytesOf(key), /*associatedData=*/headerBytes);
    const bool hasFailed = data.empty();
    return hasFailed ? std::string() : std::string(headerBytes) + data;
}

std::string encodePng(const Image& image) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    png.width = png_uint_32(image.width);
    png.height = png_uint_32(image.height);
    png.format = PNG_FORMAT_RGBA;
    png_alloc_size_t length = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::string bytes(length, '\0');
    const bool isEncoded = png_image_write_to_memory(&png, bytes.data(), &length, /*convert_to_8_bit=*/0,
                                                     image.pixels.data(), /*row_stride=*/0, /*colormap=*/nullptr) != 0;
    if (!isEncoded) return {};
    bytes.resize(length);
    return bytes;
}

std::optional<Image> decodeImage(std::string_view bytes, const TextureKey& key) {
    if (bytes.starts_with(kPackedMagic)) return decodePacked(bytes, key);
    return bytes.starts_with(kPngMagic) ? decodePng(bytes) : std::nullopt;
}

std::optional<ImageSize> verifiedImageSize(std::string_view bytes, const TextureKey& key) {
    const bool hasKey = key != TextureKey{};
    if (hasKey && bytes.starts_with(kPackedMagic)) {
        const auto decrypted = decryptPackedTexture(bytes, key);
        if (!decrypted) return std::nullopt;
        // The authentication tag proves that an encrypted texture is intact, so there is no need to decode it.
        if (decrypted->wasEncrypted()) return decrypted->size;
    }
    const auto image = decodeImage(bytes, key);
    return image ? std::optional(ImageSize{image->width, image->height}) : std::nullopt;
}

namespace {

/// Returns lookup tables that reduce a byte to `Bits` bits with ordered dithering: each position in a block of 4 x 4
/// pixels has its own table, with its own rounding threshold.
template <int Bits>
constexpr auto createDitherTables() {
    constexpr int kMaxValue = (1 << Bits) - 1;
    // Bayer matrix: the order in which the 16 positions are rounded up.
    constexpr int kBayerMatrix[16] = {0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5};
    std::array<std::array<std::uint8_t, 256>, 16> tables{};
    for (std::size_t position = 0; position < 16; ++position)
        for (int byte = 0; byte < 256; ++byte) {
            // Calculates byte * kMaxValue / 255 + offset in integer arithmetic. The offset, from 1/32 to 31/32,
            // determines whether the result is rounded up.
            const int offsetIn32nds = 2 * kBayerMatrix[position] + 1;
            const int value = (byte * kMaxValue * 32 + 255 * offsetIn32nds) / (255 * 32);
            tables[position][std::size_t(byte)] = std::uint8_t(value);
        }
    return tables;
}

}  // namespace

std::vector<std::uint16_t> toRgb565(const Image& image) {
    for (std::size_t alphaIndex = 3; alphaIndex < image.pixels.size(); alphaIndex += 4)
        if (image.pixels[alphaIndex] != 255) return {};
    static constexpr auto kTo5Bits = createDitherTables<5>(), kTo6Bits = createDitherTables<6>();
    std::vector<std::uint16_t> result;
    result.reserve(image.pixels.size() / 4);
    const std::uint8_t* pixel = image.pixels.data();
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x, pixel += 4) {
            const auto position = std::size_t(y % 4 * 4 + x % 4);  // in a block of 4 x 4 pixels
            const int red = kTo5Bits[position][pixel[0]];
            const int green = kTo6Bits[position][pixel[1]];
            const int blue = kTo5Bits[position][pixel[2]];
            result.push_back(std::uint16_t(red << 11 | green << 5 | blue));
        }
    return result;
}

}  // namespace engine
