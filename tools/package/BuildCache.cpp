#include "BuildCache.h"

#include <cstdint>
#include <sstream>

#include "Folders.h"

namespace package {
namespace {

std::string hashOf(const std::string& bytes) {
    std::uint64_t hash = 14695981039346656037u;
    for (const char c : bytes) hash = (hash ^ std::uint8_t(c)) * 1099511628211u;
    return std::to_string(hash);
}

}  // namespace

BuildCache::BuildCache(Package& package, std::filesystem::path file, std::string_view common)
    : package_(package), file_(std::move(file)), common_(hashOf(readFile("/proc/self/exe").append(common))) {
    std::istringstream lines(readFile(file_));
    for (std::string name, source; lines >> name >> source;) before_[name] = source;
}

std::string BuildCache::sourceOf(std::string_view lines) const { return hashOf(std::string(common_).append(lines)); }

bool BuildCache::holds(const std::string& source) {
    Sources files;
    for (const auto& [file, from] : before_) {
        if (from != source) continue;
        if (!package_.keep(file)) return false;
        files[file] = source;
    }
    now_.insert(files.begin(), files.end());
    return !files.empty();
}

void BuildCache::write(const Files& files, const std::string& source) {
    for (const auto& [file, bytes] : files) {
        package_.write(file, bytes);
        now_[file] = source;
    }
}

void BuildCache::save() const {
    std::string text;
    for (const auto& [file, source] : now_) text += file + ' ' + source + '\n';
    writeFile(file_, text);
}

}  // namespace package
