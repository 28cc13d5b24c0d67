// Access to the two folders of the packaging tool: the content folder that it reads, and the package that it writes.
#pragma once
#include <filesystem>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace package {

struct SourceFile {
    std::string name;  // relative to the content folder
    std::string path;  // for opening the file and for error messages; includes the content folder
};

std::string readFile(const std::filesystem::path& path);
/// Writes a file. Leaves it untouched if it already has this content, so that its modification time doesn't change.
void writeFile(const std::filesystem::path& path, std::string_view bytes);

class Content {
public:
    explicit Content(std::filesystem::path root) : root_(std::move(root)) {}
    /// Returns all files below `folder`, sorted by name. `folder` can also name a single file. Skips hidden files.
    std::vector<SourceFile> files(const std::string& folder) const;

private:
    std::filesystem::path root_;
};

class Package {
public:
    explicit Package(std::filesystem::path root) : root_(std::move(root)) {}
    void write(const std::string& name, std::string_view bytes);
    /// Marks a file from an earlier run as up to date, so that `removeOutdatedFiles` keeps it. Returns false if the
    /// file doesn't exist.
    bool keepFile(const std::string& name);
    /// Returns the names and sizes of all files that this run has written or kept.
    std::vector<std::pair<std::string, std::uintmax_t>> files() const;
    /// Deletes all files that this run has neither written nor kept.
    void removeOutdatedFiles() const;

private:
    std::filesystem::path root_;
    std::set<std::filesystem::path> currentFiles_;
};

}  // namespace package
