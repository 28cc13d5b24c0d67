/*
 * Compares source hashes from the previous run with those of the current one. The constructor
 * loads the old hashes. For each source, a caller gets its hash, tries to keep the files recorded
 * under it, and writes new files if that fails. Both ways collect entries in `newSourceHashes_`,
 * the only map that is saved, so a source that is no longer used drops out of the cache.
 */
#include "BuildCache.h"

#include <cstdint>
#include <sstream>

#include "Folders.h"

namespace package {
namespace {

std::string hashOf(const std::string& bytes) {
    std::uint64_t hash = 14695981039346656037u;  // 64-bit FNV-1a
    for (const char c : bytes) hash = (hash ^ std::uint8_t(c)) * 1099511628211u;
    return std::to_string(hash);
}

}  // namespace

BuildCache::BuildCache(Package& package, std::filesystem::path file, std::string_view commonInput)
    : package_(package),
      cacheFile_(std::move(file)),
      // Also hash this program, because a new version may create different files from the same source.
      commonInputHash_(hashOf(readFile("/proc/self/exe").append(commonInput))) {
    // A missing cache file reads as empty text, so everything is created anew. Names must not
    // contain whitespace, because it separates the fields.
    std::istringstream lines(readFile(cacheFile_));
    for (std::string name, sourceHash; lines >> name >> sourceHash;) oldSourceHashes_[name] = sourceHash;
}

std::string BuildCache::sourceHashOf(std::string_view lines) const {
    return hashOf(std::string(commonInputHash_).append(lines));
}

bool BuildCache::keepFilesFrom(const std::string& sourceHash) {
    SourceHashes keptFiles;
    for (const auto& [file, oldSourceHash] : oldSourceHashes_) {
        if (oldSourceHash != sourceHash) continue;
        const bool stillExists = package_.keepFile(file);
        // `keptFiles` is merged only after the loop, so an incomplete set of files leaves no
        // entries behind.
        if (!stillExists) return false;
        keptFiles[file] = sourceHash;
    }
    newSourceHashes_.insert(keptFiles.begin(), keptFiles.end());
    return !keptFiles.empty();
}

void BuildCache::write(const Files& files, const std::string& sourceHash) {
    for (const auto& [file, bytes] : files) {
        package_.write(file, bytes);
        newSourceHashes_[file] = sourceHash;
    }
}

void BuildCache::save() const {
    std::string text;
    for (const auto& [file, sourceHash] : newSourceHashes_) text += file + ' ' + sourceHash + '\n';
    writeFile(cacheFile_, text);
}

}  // namespace package
