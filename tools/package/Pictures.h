// Draws the game's pictures from "pictures/*.txt". Small pictures share a few textures, so that a screen needs few draw
// calls. Large pictures, and pictures with a folder in their name, get textures of their own.
#pragma once
#include <set>
#include <string>
#include <vector>

#include "Artist.h"
#include "BuildCache.h"

namespace package {

class Pictures {
public:
    Pictures(const Content& content, const StyleSheet& styles);

    /// Returns the names of all pictures that layouts can show.
    const std::set<std::string>& frames() const { return frames_; }
    /// Writes the textures to the package. The file `record` stores which pictures earlier runs have drawn, so that
    /// unchanged pictures aren't drawn again.
    void pack(Package& package, const std::filesystem::path& record) const;
    /// Returns one image that shows all pictures whose name contains `pattern`.
    engine::Image sheet(const std::string& pattern) const;

private:
    struct Picture {
        std::string name;
        std::string file;
        Vec size;
        std::vector<Line> lines;
        std::vector<Line> crops;
    };

    void read(const std::vector<Line>& lines, const std::string& file, const std::set<std::string>& symbols);
    void add(Line line, const std::string& file);
    std::vector<engine::Image> draw(const std::vector<const Picture*>& pictures) const;
    Files sharedTextures(const std::vector<const Picture*>& pictures) const;
    Files ownFiles(const Picture& picture) const;

    const StyleSheet& styles_;
    Artist artist_;
    std::vector<Picture> pictures_;
    std::set<std::string> frames_;
};

}  // namespace package
