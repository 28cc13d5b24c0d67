// Every picture of the game is drawn from "pictures/*.txt". Small ones share a few textures, so that a screen goes out
// in few draw calls; large ones and those with a folder in their name are files of their own.
#pragma once
#include <set>
#include <string>
#include <vector>

#include "Artist.h"
#include "Record.h"

namespace package {

class Pictures {
public:
    Pictures(const Content& content, const Look& look);

    /// The names that a layout can show.
    const std::set<std::string>& frames() const { return frames_; }
    /// `record`: a file that tells the next run what this one has drawn; only what has changed is drawn again.
    void pack(Package& package, const std::filesystem::path& record) const;
    /// All pictures whose name holds the text, side by side, to look at.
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

    Artist artist_;
    std::vector<Picture> pictures_;
    std::set<std::string> frames_;
};

}  // namespace package
