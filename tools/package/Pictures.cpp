#include "Pictures.h"

#include <json/json.h>

#include <algorithm>
#include <cstring>
#include <map>
#include <numeric>

#include "BuildSettings.h"
#include "Parallel.h"
#include "StyleSheet.h"
#include "Texts.h"
#include "engine/Director.h"

namespace package {
namespace {

constexpr float kMaxSharedSize = 240;  // maximum width and height of a picture in a texture atlas, in points
constexpr int kMaxPageSize = 2048;     // maximum width and height of a texture atlas, in pixels
constexpr int kOverviewWidth = 1600;
constexpr int kGap = 2;  // pixels between neighbouring pictures

std::string pageName(std::size_t page) { return "textures/ui_" + std::to_string(page) + ".pvr.ccz"; }

/// Returns whether a picture is packed into a texture atlas. Large pictures, and those with a folder in their name,
/// have their own textures.
bool isShared(const std::string& name, Vec size) {
    return name.find('/') == std::string::npos && size.x <= kMaxSharedSize && size.y <= kMaxSharedSize;
}

engine::TextureKey textureKey() { return qorv::build_settings::kTextureKeyParts; }

std::string encodeTexture(const engine::Image& image, const std::string& name) {
    std::string bytes = engine::packTexture(image, textureKey());
    if (bytes.empty()) reportError({name}, "encryption failed");
    return bytes;
}

/// Copies a picture into a texture atlas. Repeats its border pixels around it, so that texture filtering doesn't mix in
/// pixels of neighbouring pictures when the picture is scaled.
void copyIntoPage(engine::Image& page, const engine::Image& image, int left, int top) {
    for (int y = -1; y <= image.height; ++y)
        for (int x = -1; x <= image.width; ++x) {
            const int imageX = std::clamp(x, 0, image.width - 1), imageY = std::clamp(y, 0, image.height - 1);
            const int pageX = left + x, pageY = top + y;
            if (pageX < 0 || pageY < 0 || pageX >= page.width || pageY >= page.height) continue;
            std::memcpy(&page.pixels[4 * (std::size_t(pageY) * page.width + pageX)],
                        &image.pixels[4 * (std::size_t(imageY) * image.width + imageX)], 4);
        }
}

/// Arranges pictures in rows, starting at the upper left.
class RowLayout {
public:
    explicit RowLayout(int width) : width_(width) {}
    /// Adds a picture and returns its position.
    std::pair<int, int> add(const engine::Image& image) {
        if (needsNewRow(image)) {
            x_ = kGap;
            y_ += rowHeight_ + kGap;
            rowHeight_ = 0;
        }
        const std::pair<int, int> position(x_, y_);
        x_ += image.width + kGap;
        rowHeight_ = std::max(rowHeight_, image.height);
        return position;
    }
    int height() const { return y_ + rowHeight_ + kGap; }
    bool hasSpaceFor(const engine::Image& image, int maxHeight) const {
        const int y = needsNewRow(image) ? y_ + rowHeight_ + kGap : y_;
        return y + image.height + kGap <= maxHeight;
    }

private:
    bool needsNewRow(const engine::Image& image) const { return x_ + image.width + kGap > width_; }

    int width_;
    int x_ = kGap, y_ = kGap, rowHeight_ = 0;
};

engine::Image createTransparentImage(int width, int height) {
    return {width, height, std::vector<std::uint8_t>(std::size_t(4) * width * height)};
}

}  // namespace

Pictures::Pictures(const Content& content, const StyleSheet& styles) : styles_(styles), renderer_(styles) {
    std::vector<std::pair<SourceFile, std::vector<Line>>> files;
    std::set<std::string> symbolNames;
    for (const SourceFile& source : content.files("pictures")) {
        if (!source.name.ends_with(".txt")) continue;
        std::vector<Line> lines = readLines(source);
        for (Line& line : lines)
            if (line.words.front() == "symbol" && line.words.size() >= 2) {
                const std::string& name = line.words[1];
                const std::vector<std::string> parameters(line.words.begin() + 2, line.words.end());
                symbolNames.insert(name);
                renderer_.addSymbol(name, {line.properties, parameters, line.children});
            }
        std::erase_if(lines, [](const Line& line) { return line.words.front() == "symbol"; });
        files.emplace_back(source, std::move(lines));
    }
    // Read the pictures last, because they can use the symbols of all files.
    for (const auto& [source, lines] : files) readPictures(lines, source.path, symbolNames);
}

void Pictures::readPictures(const std::vector<Line>& lines, const std::string& file,
                            const std::set<std::string>& symbolNames) {
    for (const Line& line : lines) {
        const std::string& name = line.words.front();
        if (name == "picture") {
            addPicture(line, file);
        } else if (symbolNames.contains(name)) {
            // The symbol must expand to "picture" lines. Pass no symbol names, so that any other line is reported as an
            // error.
            const std::set<std::string> noSymbols;
            readPictures(renderer_.expandSymbols({line}, file), file, noSymbols);
        } else {
            reportError({file, line.number}, "unknown symbol: " + name);
        }
    }
}

void Pictures::addPicture(Line line, const std::string& file) {
    const auto size = line.words.size() == 3 ? sizeFrom(line.words[2]) : std::nullopt;
    if (!size || size->x < 1 || size->y < 1 || size->x > 1024 || size->y > 1024)
        return reportError({file, line.number}, "expected: picture NAME WIDTHxHEIGHT");
    Picture picture{line.words[1], file, *size, {}, {}};
    for (Line& child : line.children) {
        std::vector<Line>& target = child.words.front() == "crop" ? picture.crops : picture.lines;
        target.push_back(std::move(child));
    }
    picture.lines = renderer_.expandSymbols(picture.lines, file);
    const bool isNewName = pictureNames_.insert(picture.name).second;
    if (!isNewName) reportError({file, line.number}, "duplicate picture: " + picture.name);
    pictures_.push_back(std::move(picture));
}

std::vector<engine::Image> Pictures::drawPictures(const std::vector<const Picture*>& pictures) const {
    std::vector<engine::Image> images(pictures.size());
    runInParallel(pictures.size(), [&](std::size_t i) {
        images[i] = renderer_.draw(pictures[i]->lines, pictures[i]->size, pictures[i]->file);
    });
    return images;
}

void Pictures::pack(Package& package, const std::filesystem::path& cacheFile) const {
    std::string key;
    for (const std::uint32_t keyPart : textureKey()) key += std::to_string(keyPart);
    BuildCache cache(package, cacheFile, key);

    std::vector<const Picture*> sharedPictures, changedPictures;
    std::vector<std::string> changedSourceHashes;
    std::string sharedLines;
    for (const Picture& picture : pictures_) {
        std::string lines = picture.name + std::to_string(picture.size.x) + 'x' + std::to_string(picture.size.y) +
                            textOf(picture.lines) + textOf(picture.crops);
        lines += styles_.colorsUsedIn(lines);
        if (isShared(picture.name, picture.size)) {
            sharedPictures.push_back(&picture);
            sharedLines += lines;
            continue;
        }
        const std::string sourceHash = cache.sourceHashOf(lines);
        const bool isUnchanged = cache.keepFilesFrom(sourceHash);
        if (isUnchanged) continue;
        changedPictures.push_back(&picture);
        changedSourceHashes.push_back(sourceHash);
    }
    const std::string sharedSourceHash = cache.sourceHashOf(sharedLines);
    const bool areSharedUnchanged = cache.keepFilesFrom(sharedSourceHash);
    // Remove the entries of changed pictures before replacing their files. Otherwise, if packaging failed halfway, the
    // cache would still assign the new files to their old source lines.
    cache.save();
    if (!areSharedUnchanged) cache.write(createSharedTextures(sharedPictures), sharedSourceHash);
    std::vector<Files> files(changedPictures.size());
    runInParallel(changedPictures.size(), [&](std::size_t i) { files[i] = createFilesOf(*changedPictures[i]); });
    for (std::size_t i = 0; i < changedPictures.size(); ++i) cache.write(files[i], changedSourceHashes[i]);
    if (!hasErrors()) cache.save();
}

Files Pictures::createSharedTextures(const std::vector<const Picture*>& pictures) const {
    const std::vector<engine::Image> images = drawPictures(pictures);
    std::vector<std::size_t> indexesByHeight(images.size());
    std::iota(indexesByHeight.begin(), indexesByHeight.end(), 0u);
    std::stable_sort(indexesByHeight.begin(), indexesByHeight.end(),
                     [&](std::size_t a, std::size_t b) { return images[a].height > images[b].height; });

    std::vector<engine::Image> pages;
    std::vector<RowLayout> pageLayouts;
    std::string atlas;  // lists the pictures in each texture, with their positions and sizes
    for (const std::size_t i : indexesByHeight) {
        const engine::Image& image = images[i];
        if (pageLayouts.empty() || !pageLayouts.back().hasSpaceFor(image, kMaxPageSize)) {
            pages.push_back(createTransparentImage(kMaxPageSize, kMaxPageSize));
            pageLayouts.emplace_back(kMaxPageSize);
            atlas += "picture " + pageName(pages.size() - 1) + '\n';
        }
        const auto [x, y] = pageLayouts.back().add(image);
        copyIntoPage(pages.back(), image, x, y);
        atlas += pictures[i]->name;
        for (const int number : {x, y, image.width, image.height}) atlas += ' ' + std::to_string(number);
        atlas += '\n';
    }
    Files files = {{"textures/atlas.txt", atlas}};
    for (std::size_t page = 0; page < pages.size(); ++page) {
        const int usedHeight = pageLayouts[page].height();
        pages[page].height = usedHeight;
        pages[page].pixels.resize(std::size_t(4) * kMaxPageSize * usedHeight);
        files.emplace_back(pageName(page), encodeTexture(pages[page], pageName(page)));
    }
    return files;
}

/// Returns a JSON document that lists the crops of a picture: the parts that the client shows as separate pictures.
/// Each crop has a name, a rectangle in pixels, and the scale at which it is shown.
std::string Pictures::describeCrops(const Picture& picture) {
    Json::Value crops(Json::objectValue);
    for (const Line& crop : picture.crops) {
        Line line = crop;
        const auto center = pointFrom(takeProperty(line, "at")), size = sizeFrom(takeProperty(line, "size"));
        const std::string scaleText = takeProperty(line, "scale");
        char* scaleEnd = nullptr;
        const double scale = std::strtod(scaleText.c_str(), &scaleEnd);
        const bool hasOnlyKnownParts = line.words.size() == 2 && line.properties.empty();
        if (!center || !size || *scaleEnd != '\0' || !hasOnlyKnownParts) {
            reportError({picture.file, crop.number}, "expected: crop NAME at=x,y size=WxH scale=n");
            continue;
        }
        const Vec upperLeft = picture.size * 0.5f + Vec{center->x, -center->y} - *size * 0.5f;
        std::string rect;
        for (const float points : {upperLeft.x, upperLeft.y, size->x, size->y}) {
            const long pixels = std::lround(points * engine::Director::kPixelsPerPoint);
            rect += (rect.empty() ? "" : ",") + std::to_string(pixels);
        }
        const std::string& cropName = line.words[1];
        crops[cropName]["rect"] = rect;
        if (!scaleText.empty()) crops[cropName]["scale"] = scale;
    }
    return crops.toStyledString();
}

Files Pictures::createFilesOf(const Picture& picture) const {
    const std::string bytes = encodeTexture(renderer_.draw(picture.lines, picture.size, picture.file), picture.name);
    if (!picture.name.starts_with("avatar/")) return {{picture.name, bytes}};

    // The client looks up artwork by language, so the package contains a copy for each. If the picture has named crops,
    // a ".bin" file next to each copy lists them.
    Files files;
    for (std::size_t language = 0; language < kLanguages.size(); ++language)
        files.emplace_back(localizedName(picture.name, language), bytes);
    if (picture.crops.empty()) return files;
    const std::string crops = describeCrops(picture);
    const std::string nameWithoutExtension = picture.name.substr(0, picture.name.find('.'));
    for (std::size_t language = 0; language < kLanguages.size(); ++language)
        files.emplace_back(localizedName(nameWithoutExtension + ".bin", language), crops);
    return files;
}

engine::Image Pictures::overview(const std::string& pattern) const {
    std::vector<const Picture*> matchingPictures;
    for (const Picture& picture : pictures_)
        if (picture.name.find(pattern) != std::string::npos) matchingPictures.push_back(&picture);
    const std::vector<engine::Image> images = drawPictures(matchingPictures);
    engine::Image overview = createTransparentImage(kOverviewWidth, kMaxPageSize);
    constexpr std::uint8_t kOpaque = 255, kGrey = 96;
    for (std::size_t i = 0; i < overview.pixels.size(); ++i) {
        const bool isAlpha = i % 4 == 3;
        overview.pixels[i] = isAlpha ? kOpaque : kGrey;
    }
    RowLayout layout(kOverviewWidth);
    for (const engine::Image& image : images) {
        if (!layout.hasSpaceFor(image, kMaxPageSize)) break;
        const auto [left, top] = layout.add(image);
        for (int y = 0; y < image.height; ++y)
            for (int x = 0; x < image.width && left + x < overview.width; ++x) {
                const std::uint8_t* const source = &image.pixels[4 * (std::size_t(y) * image.width + x)];
                std::uint8_t* const target = &overview.pixels[4 * (std::size_t(top + y) * overview.width + left + x)];
                const int alpha = source[3];
                for (int channel = 0; channel < 3; ++channel)
                    target[channel] = std::uint8_t((source[channel] * alpha + target[channel] * (255 - alpha)) / 255);
            }
    }
    overview.height = layout.height();
    overview.pixels.resize(std::size_t(4) * overview.width * overview.height);
    return overview;
}

}  // namespace package
