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

constexpr float kLargestShared = 240;  // maximum width and height, in points, of a picture on a shared texture
constexpr int kPageSide = 2048;        // maximum width and height, in pixels, of a shared texture
constexpr int kSheetWidth = 1600;
constexpr int kGap = 2;  // pixels between neighbouring pictures

std::string pageName(std::size_t page) { return "textures/ui_" + std::to_string(page) + ".pvr.ccz"; }

bool isShared(const std::string& name, Vec size) {
    return name.find('/') == std::string::npos && size.x <= kLargestShared && size.y <= kLargestShared;
}

engine::TextureKey textureKey() { return qorv::build_settings::kTextureKeyParts; }

std::string packed(const engine::Image& image, const std::string& name) {
    std::string bytes = engine::packTexture(image, textureKey());
    if (bytes.empty()) report({name}, "encryption failed");
    return bytes;
}

/// Copies a picture into a shared texture and surrounds it with a copy of its border pixels. Otherwise, texture
/// filtering would mix in pixels from outside the picture when it is stretched.
void copyInto(engine::Image& page, const engine::Image& image, int left, int top) {
    for (int y = -1; y <= image.height; ++y)
        for (int x = -1; x <= image.width; ++x) {
            const int fromX = std::clamp(x, 0, image.width - 1), fromY = std::clamp(y, 0, image.height - 1);
            const int toX = left + x, toY = top + y;
            if (toX < 0 || toY < 0 || toX >= page.width || toY >= page.height) continue;
            std::memcpy(&page.pixels[4 * (std::size_t(toY) * page.width + toX)],
                        &image.pixels[4 * (std::size_t(fromY) * image.width + fromX)], 4);
        }
}

/// Arranges pictures in rows, starting at the upper left.
class Rows {
public:
    explicit Rows(int width) : width_(width) {}
    std::pair<int, int> place(const engine::Image& image) {
        if (x_ + image.width + kGap > width_) {
            x_ = kGap;
            y_ += rowHeight_ + kGap;
            rowHeight_ = 0;
        }
        const std::pair<int, int> at(x_, y_);
        x_ += image.width + kGap;
        rowHeight_ = std::max(rowHeight_, image.height);
        return at;
    }
    int height() const { return y_ + rowHeight_ + kGap; }
    bool fits(const engine::Image& image, int height) const {
        const bool newRow = x_ + image.width + kGap > width_;
        return (newRow ? y_ + rowHeight_ + kGap : y_) + image.height + kGap <= height;
    }

private:
    int width_;
    int x_ = kGap, y_ = kGap, rowHeight_ = 0;
};

engine::Image blank(int width, int height) {
    return {width, height, std::vector<std::uint8_t>(std::size_t(4) * width * height)};
}

}  // namespace

Pictures::Pictures(const Content& content, const StyleSheet& styles) : styles_(styles), artist_(styles) {
    std::vector<std::pair<SourceFile, std::vector<Line>>> files;
    std::set<std::string> symbols;
    for (const SourceFile& source : content.files("pictures")) {
        if (!source.name.ends_with(".txt")) continue;
        std::vector<Line> lines = readLines(source);
        for (Line& line : lines)
            if (line.words.front() == "symbol" && line.words.size() >= 2) {
                symbols.insert(line.words[1]);
                artist_.addSymbol(line.words[1],
                                  {line.properties, {line.words.begin() + 2, line.words.end()}, line.children});
            }
        std::erase_if(lines, [](const Line& line) { return line.words.front() == "symbol"; });
        files.emplace_back(source, std::move(lines));
    }
    for (const auto& [source, lines] : files) read(lines, source.path, symbols);
}

void Pictures::read(const std::vector<Line>& lines, const std::string& file, const std::set<std::string>& symbols) {
    for (const Line& line : lines)
        if (line.words.front() == "picture")
            add(line, file);
        else if (symbols.contains(line.words.front()))
            read(artist_.written({line}, file), file, {});  // the symbol expands to complete pictures
        else
            report({file, line.number}, "unknown symbol: " + line.words.front());
}

void Pictures::add(Line line, const std::string& file) {
    const auto size = line.words.size() == 3 ? sizeFrom(line.words[2]) : std::nullopt;
    if (!size || size->x < 1 || size->y < 1 || size->x > 1024 || size->y > 1024)
        return report({file, line.number}, "expected: picture NAME WIDTHxHEIGHT");
    Picture picture{line.words[1], file, *size, {}, {}};
    for (Line& child : line.children)
        (child.words.front() == "crop" ? picture.crops : picture.lines).push_back(std::move(child));
    picture.lines = artist_.written(picture.lines, file);
    if (!frames_.insert(picture.name).second) report({file, line.number}, "duplicate picture: " + picture.name);
    pictures_.push_back(std::move(picture));
}

std::vector<engine::Image> Pictures::draw(const std::vector<const Picture*>& pictures) const {
    std::vector<engine::Image> images(pictures.size());
    inParallel(pictures.size(), [&](std::size_t i) {
        images[i] = artist_.draw(pictures[i]->lines, pictures[i]->size, pictures[i]->file);
    });
    return images;
}

void Pictures::pack(Package& package, const std::filesystem::path& recordFile) const {
    std::string key;
    for (const std::uint32_t part : textureKey()) key += std::to_string(part);
    BuildCache record(package, recordFile, key);

    std::vector<const Picture*> shared, changed;
    std::vector<std::string> changedSources;
    std::string sharedLines;
    for (const Picture& picture : pictures_) {
        std::string lines = picture.name + std::to_string(picture.size.x) + 'x' + std::to_string(picture.size.y) +
                            textOf(picture.lines) + textOf(picture.crops);
        lines += styles_.colorsIn(lines);
        if (isShared(picture.name, picture.size)) {
            shared.push_back(&picture);
            sharedLines += lines;
        } else if (const std::string source = record.sourceOf(lines); !record.holds(source)) {
            changed.push_back(&picture);
            changedSources.push_back(source);
        }
    }
    const std::string sharedSource = record.sourceOf(sharedLines);
    const bool sharedHolds = record.holds(sharedSource);
    record.save();
    if (!sharedHolds) record.write(sharedTextures(shared), sharedSource);
    std::vector<Files> files(changed.size());
    inParallel(changed.size(), [&](std::size_t i) { files[i] = ownFiles(*changed[i]); });
    for (std::size_t i = 0; i < changed.size(); ++i) record.write(files[i], changedSources[i]);
    if (!hasProblems()) record.save();
}

Files Pictures::sharedTextures(const std::vector<const Picture*>& pictures) const {
    const std::vector<engine::Image> images = draw(pictures);
    std::vector<std::size_t> order(images.size());
    std::iota(order.begin(), order.end(), 0u);
    std::stable_sort(order.begin(), order.end(),
                     [&](std::size_t a, std::size_t b) { return images[a].height > images[b].height; });

    std::vector<engine::Image> pages;
    std::vector<Rows> rows;
    std::string index;
    for (const std::size_t i : order) {
        const engine::Image& image = images[i];
        if (rows.empty() || !rows.back().fits(image, kPageSide)) {
            pages.push_back(blank(kPageSide, kPageSide));
            rows.emplace_back(kPageSide);
            index += "picture " + pageName(pages.size() - 1) + '\n';
        }
        const auto [x, y] = rows.back().place(image);
        copyInto(pages.back(), image, x, y);
        for (const std::string& part : {pictures[i]->name, std::to_string(x), std::to_string(y),
                                        std::to_string(image.width), std::to_string(image.height)})
            index += part + ' ';
        index.back() = '\n';
    }
    Files files = {{"textures/atlas.txt", index}};
    for (std::size_t page = 0; page < pages.size(); ++page) {
        pages[page].height = rows[page].height();
        pages[page].pixels.resize(std::size_t(4) * kPageSide * rows[page].height());
        files.emplace_back(pageName(page), packed(pages[page], pageName(page)));
    }
    return files;
}

Files Pictures::ownFiles(const Picture& picture) const {
    const std::string bytes = packed(artist_.draw(picture.lines, picture.size, picture.file), picture.name);
    if (!picture.name.starts_with("avatar/")) return {{picture.name, bytes}};

    // The client looks up artwork by language, so the package contains a copy for each. If the picture has named crops,
    // a ".bin" file next to each copy lists them.
    Files files;
    for (std::size_t language = 0; language < kLanguages.size(); ++language)
        files.emplace_back(localizedName(picture.name, language), bytes);
    if (picture.crops.empty()) return files;
    Json::Value framings(Json::objectValue);
    for (const Line& crop : picture.crops) {
        Line line = crop;
        const auto at = pointFrom(takeProperty(line, "at")), size = sizeFrom(takeProperty(line, "size"));
        const std::string scale = takeProperty(line, "scale");
        char* scaleEnd = nullptr;
        const double factor = std::strtod(scale.c_str(), &scaleEnd);
        if (!at || !size || *scaleEnd != '\0' || line.words.size() != 2 || !line.properties.empty()) {
            report({picture.file, crop.number}, "expected: crop NAME at=x,y size=WxH scale=n");
            continue;
        }
        const Vec corner = picture.size * 0.5f + Vec{at->x, -at->y} - *size * 0.5f;
        constexpr float kScale = engine::Director::kPixelsPerPoint;
        std::string rect;
        for (const float number : {corner.x, corner.y, size->x, size->y})
            rect += (rect.empty() ? "" : ",") + std::to_string(std::lround(number * kScale));
        framings[line.words[1]]["rect"] = rect;
        if (!scale.empty()) framings[line.words[1]]["scale"] = factor;
    }
    const std::string stem = picture.name.substr(0, picture.name.find('.'));
    for (std::size_t language = 0; language < kLanguages.size(); ++language)
        files.emplace_back(localizedName(stem + ".bin", language), framings.toStyledString());
    return files;
}

engine::Image Pictures::sheet(const std::string& pattern) const {
    std::vector<const Picture*> chosen;
    for (const Picture& picture : pictures_)
        if (picture.name.find(pattern) != std::string::npos) chosen.push_back(&picture);
    const std::vector<engine::Image> images = draw(chosen);
    engine::Image sheet = blank(kSheetWidth, kPageSide);
    for (std::size_t i = 0; i < sheet.pixels.size(); ++i) sheet.pixels[i] = i % 4 == 3 ? 255 : 96;
    Rows rows(kSheetWidth);
    for (const engine::Image& image : images) {
        if (!rows.fits(image, kPageSide)) break;
        const auto [left, top] = rows.place(image);
        for (int y = 0; y < image.height; ++y)
            for (int x = 0; x < image.width && left + x < sheet.width; ++x) {
                const std::uint8_t* const from = &image.pixels[4 * (std::size_t(y) * image.width + x)];
                std::uint8_t* const to = &sheet.pixels[4 * (std::size_t(top + y) * sheet.width + left + x)];
                for (int c = 0; c < 3; ++c) to[c] = std::uint8_t((from[c] * from[3] + to[c] * (255 - from[3])) / 255);
            }
    }
    sheet.height = rows.height();
    sheet.pixels.resize(std::size_t(4) * sheet.width * sheet.height);
    return sheet;
}

}  // namespace package
