/*
 * Reads and writes whole files, lists the source files of a content folder and keeps track of what
 * belongs in the package. `write` and `keepFile` register paths in `currentFiles_`, and
 * `removeOutdatedFiles` deletes every other file in the package folder. It must therefore run only
 * after all files of the package have been written or kept.
 */
#include "Folders.h"

#include <algorithm>
#include <fstream>
#include <iterator>

namespace package {
namespace fs = std::filesystem;

std::string readFile(const fs::path& path) {
    // A file that can't be opened gives an empty string, not an error.
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

void writeFile(const fs::path& path, std::string_view bytes) {
    std::error_code error;
    const bool hasSameSize = fs::file_size(path, error) == bytes.size() && !error;
    // Unchanged files aren't touched, so they keep their modification time. Comparing sizes first
    // avoids reading files that differ anyway.
    if (hasSameSize && readFile(path) == bytes) return;
    if (path.has_parent_path()) fs::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    file.write(bytes.data(), std::streamsize(bytes.size()));
    // Also catches a failure to open the file or write to it, because the stream stays in its
    // failed state.
    if (!file.flush()) throw fs::filesystem_error("cannot write", path, std::make_error_code(std::errc::io_error));
}

std::vector<SourceFile> Content::files(const std::string& folder) const {
    std::vector<SourceFile> sourceFiles;
    const fs::path startPath = root_ / folder;
    const auto addFile = [&](const fs::path& path) {
        const bool isHidden = path.filename().string().front() == '.';
        if (!isHidden) sourceFiles.push_back({path.lexically_relative(root_), path});
    };
    // `folder` may also name a single file. If it doesn't exist, the list is empty.
    if (fs::is_regular_file(startPath)) addFile(startPath);
    if (fs::is_directory(startPath))
        for (const auto& entry : fs::recursive_directory_iterator(startPath))
            if (entry.is_regular_file()) addFile(entry.path());
    // Directory iteration has no specified order, so sorting makes the result reproducible.
    std::sort(sourceFiles.begin(), sourceFiles.end(), [](const auto& a, const auto& b) { return a.name < b.name; });
    return sourceFiles;
}

void Package::write(const std::string& name, std::string_view bytes) {
    writeFile(root_ / name, bytes);
    currentFiles_.insert(root_ / name);
}

bool Package::keepFile(const std::string& name) {
    const bool exists = fs::is_regular_file(root_ / name);
    if (exists) currentFiles_.insert(root_ / name);
    return exists;
}

std::vector<std::pair<std::string, std::uintmax_t>> Package::files() const {
    std::vector<std::pair<std::string, std::uintmax_t>> namesAndSizes;
    for (const auto& path : currentFiles_)
        namesAndSizes.emplace_back(path.lexically_relative(root_).generic_string(), fs::file_size(path));
    return namesAndSizes;
}

void Package::removeOutdatedFiles() const {
    // Paths are collected first, because deleting files during the iteration could affect which
    // entries it visits. Emptied folders remain.
    std::vector<fs::path> outdatedFiles;
    for (const auto& entry : fs::recursive_directory_iterator(root_))
        if (entry.is_regular_file() && !currentFiles_.contains(entry.path())) outdatedFiles.push_back(entry.path());
    for (const fs::path& path : outdatedFiles) fs::remove(path);
}

}  // namespace package
