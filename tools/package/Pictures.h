// Draws the game's pictures from "pictures/*.txt". Small pictures are packed into a few texture atlases, so that a
// screen needs few draw calls. Large pictures, and those with a folder in their name, have their own textures.
#pragma once
#include <set>
#include <string>
#include <vector>

#include "BuildCache.h"
#include "PictureRenderer.h"

namespace package {

class Pictures {
public:
    Pictures(const Content& content, const StyleSheet& styles);

    /// Returns the names of all pictures that layouts can show.
    const std::set<std::string>& pictureNames() const { return pictureNames_; }
    /// Writes the textures to the package. `cacheFile` records which pictures earlier runs have drawn, so that only
    /// changed pictures are redrawn. If a picture in a texture atlas has changed, all atlases are redrawn.
    void pack(Package& package, const std::filesystem::path& cacheFile) const;
    /// Returns a single image with all pictures whose name contains `pattern`.
    engine::Image overview(const std::string& pattern) const;

private:
    struct Picture {
        std::string name;
        std::string file;
        Vec size;
        std::vector<Line> lines;
        std::vector<Line> crops;
    };

    void readPictures(const std::vector<Line>& lines, const std::string& file,
                      const std::set<std::string>& symbolNames);
    void addPicture(Line line, const std::string& file);
    std::vector<engine::Image> drawPictures(const std::vector<const Picture*>& pictures) const;
    Files createSharedTextures(const std::vector<const Picture*>& pictures) const;
    static std::string describeCrops(const Picture& picture);
    Files createFilesOf(const Picture& picture) const;

    const StyleSheet& styles_;
    PictureRenderer renderer_;
    std::vector<Picture> pictures_;
    std::set<std::string> pictureNames_;
};

}  // namespace package
