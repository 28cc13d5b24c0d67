// Build cache for pictures and sounds, which take a long time to create: they are only created again if their source
// lines have changed. A file next to the package stores which files earlier runs created, and from which source lines.
#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace package {

class Package;

using Files = std::vector<std::pair<std::string, std::string>>;  // pairs of file name and content

class BuildCache {
public:
    /// `commonInput`: input that affects all files, such as an encryption key. If it or the packaging tool changes, all
    /// files are created again.
    BuildCache(Package& package, std::filesystem::path file, std::string_view commonInput);

    /// Returns a hash of everything that a file is created from: the given source lines, the common input and the
    /// packaging tool.
    std::string sourceHashOf(std::string_view lines) const;
    /// Marks the files that were created from this source as up to date. Returns false if the package no longer
    /// contains all of them, or if there were none.
    bool keepFilesFrom(const std::string& sourceHash);
    void write(const Files& files, const std::string& sourceHash);
    /// Writes the cache file. Must also be called before the first file is written to the package, to remove the
    /// entries of outdated files. Otherwise, a failed run could leave new files that the cache lists under their old
    /// source.
    void save() const;

private:
    using SourceHashes = std::map<std::string, std::string>;  // hash of each file's source, by file name
    Package& package_;
    const std::filesystem::path cacheFile_;
    std::string commonInputHash_;
    SourceHashes oldSourceHashes_, newSourceHashes_;
};

}  // namespace package
