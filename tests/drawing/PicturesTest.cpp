// Tests for image files and the texture cache.
#include <gmock/gmock.h>

#include <random>

#include "device/Device.h"
#include "engine/Image.h"
#include "engine/SystemLog.h"
#include "engine/Texture.h"

using namespace engine;

namespace {

constexpr TextureKey kKey = {1, 2, 3, 4};

// The generator has its default seed, so the same size gives the same picture in each run and a
// failure can be repeated.
Image createNoise(int width, int height) {
    std::minstd_rand random;
    Image image{width, height, std::vector<std::uint8_t>(std::size_t(4) * width * height)};
    for (std::uint8_t& byte : image.pixels) byte = std::uint8_t(random());
    return image;
}

// The cache is one shared object, so the key is set again for each test.
class Pictures : public Device {
protected:
    Pictures() { cache.setKey(kKey); }
    TextureCache& cache = TextureCache::instance();
};

TEST_F(Pictures, EncryptedPicturesRequireCorrectKey) {
    const Image image = createNoise(30, 20);
    const std::string unencryptedBytes = packTexture(image, {}), encryptedBytes = packTexture(image, kKey);
    // An empty key packs without encryption. Unencrypted files must also be readable while a key
    // is set, since both kinds can lie next to each other.
    for (const std::string& bytes : {unencryptedBytes, encryptedBytes, encodePng(image)}) {
        ASSERT_TRUE(decodeImage(bytes, kKey));
        EXPECT_EQ(decodeImage(bytes, kKey)->pixels, image.pixels);
    }
    EXPECT_NE(packTexture(image, kKey), encryptedBytes) << "the same nonce was used twice";
    // Neither a missing key nor one that differs in a single number may give a picture. Asking
    // just for the size must fail as well.
    EXPECT_FALSE(decodeImage(encryptedBytes, {}));
    EXPECT_FALSE(verifiedImageSize(encryptedBytes, {1, 2, 3, 5}));
}

/// Pictures that were downloaded by an earlier version of the game stay on the device, so they must remain readable.
TEST_F(Pictures, ReadsPicturesFromEarlierVersion) {
    // Two hexadecimal digits stand for one byte. The bytes are fixed on purpose: a file made here
    // with packTexture() would follow each change of the format, and the test could no longer
    // notice that old files have become unreadable.
    const std::string hexadecimalFile =
        "5154583101000000010000000100000001ac239d4060c65a045967a88464d54082b7dcd5076871a276ec4b8b73d82c76d7c07f8ccf7eba"
        "0d";
    std::string bytes;
    for (std::size_t i = 0; i < hexadecimalFile.size(); i += 2)
        bytes += char(std::stoi(hexadecimalFile.substr(i, 2), nullptr, 16));
    const auto image = decodeImage(bytes, kKey);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->pixels, (std::vector<std::uint8_t>{10, 20, 30, 40}));
}

/// Fuzz test that changes, removes and adds random bytes. The decoder may return a wrong picture or reject the file,
/// but must not crash.
TEST_F(Pictures, DamagedFilesDoNotCrashDecoder) {
    std::minstd_rand random;
    const Image image = createNoise(30, 20);
    const std::string validFiles[] = {packTexture(image, {}), packTexture(image, kKey), encodePng(image)};
    // The three files alternate by round % 3 and the two kinds of damage by round % 2, so within
    // six rounds each file meets both.
    for (int round = 0; round < 3000; ++round) {
        const std::string& validFile = validFiles[round % 3];
        std::string bytes = validFile;
        // The count starts at 0, 1 or 2 and the loop includes 0, so there are one to three
        // changes.
        for (int remainingChanges = int(random() % 3); remainingChanges >= 0; --remainingChanges) {
            const bool changesOnlyHeader = round % 2 == 0;
            const std::size_t changedOffset = random() % (changesOnlyHeader ? 40 : bytes.size());
            bytes[changedOffset] = char(random());
        }
        // In about one round of four, the file gets a new length from 0 to its old size plus 19.
        // It is either cut off or extended with zero bytes.
        if (random() % 4 == 0) bytes.resize(random() % (bytes.size() + 20));
        const auto decoded = decodeImage(bytes, kKey);
        // Both functions must agree on which files are valid, so that a size is never reported for
        // a picture that then can't be decoded.
        EXPECT_EQ(decoded.has_value(), verifiedImageSize(bytes, kKey).has_value());
        const bool isEncrypted = round % 3 == 1;
        if (isEncrypted) {
            // Any change to an encrypted file must be noticed. The comparison is needed because a
            // random byte can equal the one it replaces, and then the file must still be accepted.
            EXPECT_EQ(decoded.has_value(), bytes == validFile);
        }
    }
}

TEST_F(Pictures, DetectsFormatByContentAndReportsInvalidFiles) {
    const Image image = createNoise(30, 20);
    const std::string encryptedBytes = packTexture(image, kKey);
    std::string tooWide = packTexture(image, {});
    // The width is stored with its low byte first, at offset 8. That byte remains 30, so the new
    // width is 255 * 256 + 30.
    tooWide[9] = char(0xFF);  // sets the width to 65,310 pixels
    // The file names contradict the contents: the packed texture is called .png, and the PNG file
    // has the ending of another format.
    writeFile("package/packed.png", encryptedBytes);
    writeFile("package/plain.pvr.ccz", encodePng(image));
    for (const char* const name : {"packed.png", "plain.pvr.ccz"}) {
        Texture* const texture = cache.texture(name);
        ASSERT_TRUE(texture) << name;
        // 30 x 20 pixels are 15 x 10 points, because a point covers two pixels in each direction.
        EXPECT_EQ(texture->contentSize(), (Size{15, 10}));
    }
    writeFile("package/cut.png", encryptedBytes.substr(0, encryptedBytes.size() - 1));
    writeFile("package/huge.png", tooWide);
    writeFile("package/text.png", "GIF89a, or something else");
    writeFile("package/empty.png", "");
    // Each kind of invalid file must give no frame and exactly one log line, which ends with the
    // file name. The log is cleared in each round to make this visible.
    for (const std::string name : {"cut.png", "huge.png", "text.png", "empty.png", "missing.png"}) {
        clearSystemLog();
        EXPECT_FALSE(cache.frame(name));
        EXPECT_THAT(systemLogLines(), testing::ElementsAre(testing::EndsWith(": " + name)));
    }
}

TEST_F(Pictures, FramesShareTextureAndFollowContentUpdates) {
    writeFile("package/textures/shared.png", encodePng(createNoise(100, 40)));
    // A line of the atlas gives a name, then x, y, width and height in pixels. Frames use points,
    // so "blue 20 0 40 30" becomes the position {10, 0} and the size {20, 15}.
    writeFile("package/textures/atlas.txt", "picture textures/shared.png\nred 0 0 20 10\nblue 20 0 40 30\n");
    const Ref<SpriteFrame> blue = cache.frame("blue");
    ASSERT_TRUE(blue);
    EXPECT_EQ(blue->rect(), (Rect{{10, 0}, {20, 15}}));
    EXPECT_EQ(cache.frame("red")->texture(), blue->texture());
    EXPECT_EQ(cache.frame("blue"), blue.get());
    // The reference held by blue keeps the shared texture in use, so it must survive this call.
    cache.dropUnused();
    EXPECT_EQ(cache.count(), 1u);

    // After a content update, existing sprite frames must switch to the new version of their picture.
    const Ref<SpriteFrame> red = cache.frame("red");
    // Blue moves from x = 20 to x = 40 pixels and red disappears. The existing blue frame is
    // changed in place, so that sprites which hold it see the update.
    writeFile("package/textures/atlas.txt", "picture textures/shared.png\nblue 40 0 40 30\n");
    Files::instance().invalidateContent();
    EXPECT_EQ(blue->rect(), (Rect{{20, 0}, {20, 15}}));
    EXPECT_EQ(cache.frame("blue"), blue.get());
    EXPECT_NE(red->texture(), blue->texture())
        << "a frame that was removed from the atlas must not show part of the new picture";
}

// Red and blue have just 32 levels in this format. Shade 100 falls between level 12 (about 98.7)
// and level 13 (about 106.9), so neighbouring pixels must use different levels to come close to
// 100 on average.
TEST_F(Pictures, SixteenBitTexturesKeepAverageBrightness) {
    constexpr int kSide = 16;
    for (int shade = 0; shade < 256; ++shade) {
        Image image{kSide, kSide, std::vector<std::uint8_t>(4 * kSide * kSide, std::uint8_t(shade))};
        // The vector was filled with the shade, including the opacity bytes. They must be 255,
        // because toRgb565() returns nothing for a picture with transparent pixels.
        for (std::size_t i = 3; i < image.pixels.size(); i += 4) image.pixels[i] = 255;
        float red = 0, green = 0, blue = 0;  // sums over all pixels; each pixel adds 0 to 1
        for (const std::uint16_t pixel : toRgb565(image)) {
            // Red is in the upper 5 bits, green in the middle 6 and blue in the lower 5, so the
            // largest values are 31, 63 and 31.
            red += float(pixel >> 11) / 31;
            green += float(pixel >> 5 & 63) / 63;
            blue += float(pixel & 31) / 31;
        }
        for (const float totalBrightness : {red, green, blue})
            EXPECT_NEAR(totalBrightness / (kSide * kSide) * 255, shade, 0.3f);
        image.pixels[7] = 254;  // makes the second pixel slightly transparent, which 16-bit textures don't support
        EXPECT_TRUE(toRgb565(image).empty());
    }
}

}  // namespace
