// The two ends of packaging: the content as it is written, and the package as the device reads it.
#pragma once
#include <filesystem>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace package {

struct SourceFile {
    std::string name;  // below the content folder
    std::string path;  // as it is reported
};

std::string readFile(const std::filesystem::path& path);
/// Leaves a file alone that already holds the bytes, so that nothing after it is made anew.
void writeFile(const std::filesystem::path& path, std::string_view bytes);

class Content {
public:
    explicit Content(std::filesystem::path root) : root_(std::move(root)) {}
    /// All files below a folder, or the one file of that name, sorted.
    std::vector<SourceFile> files(const std::string& folder) const;

private:
    std::filesystem::path root_;
};

class Package {
public:
    explicit Package(std::filesystem::path root) : root_(std::move(root)) {}
    void write(const std::string& name, std::string_view bytes);
    /// A file of an earlier run that still holds good. False when it is not there.
    bool keep(const std::string& name);
    /// All that it holds now, by name and size.
    std::vector<std::pair<std::string, std::uintmax_t>> files() const;
    /// What this run has neither written nor kept goes.
    void removeOthers() const;

private:
    std::filesystem::path root_;
    std::set<std::filesystem::path> current_;
};

}  // namespace package
