#include "Folders.h"

#include <algorithm>
#include <fstream>
#include <iterator>

namespace package {
namespace fs = std::filesystem;

std::string readFile(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

void writeFile(const fs::path& path, std::string_view bytes) {
    std::error_code error;
    if (fs::file_size(path, error) == bytes.size() && !error && readFile(path) == bytes) return;
    if (path.has_parent_path()) fs::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    file.write(bytes.data(), std::streamsize(bytes.size()));
    if (!file.flush()) throw fs::filesystem_error("cannot write", path, std::make_error_code(std::errc::io_error));
}

std::vector<SourceFile> Content::files(const std::string& folder) const {
    std::vector<SourceFile> found;
    const fs::path start = root_ / folder;
    const auto add = [&](const fs::path& path) {
        if (path.filename().string().front() != '.') found.push_back({path.lexically_relative(root_), path});
    };
    if (fs::is_regular_file(start)) add(start);
    if (fs::is_directory(start))
        for (const auto& entry : fs::recursive_directory_iterator(start))
            if (entry.is_regular_file()) add(entry.path());
    std::sort(found.begin(), found.end(), [](const auto& a, const auto& b) { return a.name < b.name; });
    return found;
}

void Package::write(const std::string& name, std::string_view bytes) {
    writeFile(root_ / name, bytes);
    current_.insert(root_ / name);
}

bool Package::keep(const std::string& name) {
    const bool there = fs::is_regular_file(root_ / name);
    if (there) current_.insert(root_ / name);
    return there;
}

std::vector<std::pair<std::string, std::uintmax_t>> Package::files() const {
    std::vector<std::pair<std::string, std::uintmax_t>> result;
    for (const auto& path : current_)
        result.emplace_back(path.lexically_relative(root_).generic_string(), std::filesystem::file_size(path));
    return result;
}

void Package::removeOthers() const {
    std::vector<fs::path> stale;
    for (const auto& entry : fs::recursive_directory_iterator(root_))
        if (entry.is_regular_file() && !current_.contains(entry.path())) stale.push_back(entry.path());
    for (const fs::path& path : stale) fs::remove(path);
}

}  // namespace package
