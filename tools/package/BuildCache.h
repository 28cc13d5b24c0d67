// Build cache for pictures and sounds, which are slow to create. They are only recreated if their source lines have
// changed. The cache file, next to the package, stores a hash of the source lines for each created file.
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
    /// files are recreated.
    BuildCache(Package& package, std::filesystem::path file, std::string_view commonInput);

    /// Returns a hash of everything that a file is created from: the given source lines, the common input and the
    /// packaging tool.
    std::string sourceHashOf(std::string_view lines) const;
    /// Marks the files that were created from this source as up to date. Returns false if they must be created: the
    /// source is new, or the package no longer contains all of them.
    bool keepFilesFrom(const std::string& sourceHash);
    void write(const Files& files, const std::string& sourceHash);
    /// Writes the cache file, without the entries of outdated files. Call this before replacing these files, so that
    /// the cache stays correct even if packaging fails halfway. Call it again after writing all files.
    void save() const;

private:
    using SourceHashes = std::map<std::string, std::string>;  // maps each file name to the hash of its source
    Package& package_;
    const std::filesystem::path cacheFile_;
    std::string commonInputHash_;
    SourceHashes oldSourceHashes_, newSourceHashes_;
};

}  // namespace package
