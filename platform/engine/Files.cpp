#include "engine/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <mutex>

#include "engine/SystemLog.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

/// Path prefix of packaged files. Paths on the device begin with "/" instead.
constexpr std::string_view kPackagePrefix = "package:";

std::string withTrailingSlash(std::string folder) {
    if (!folder.empty() && folder.back() != '/') folder += '/';
    return folder;
}

/// Returns the absolute path of a folder, ending in "/". A relative path would refer to a folder in the package.
std::string absoluteFolder(const std::string& folder) {
    std::error_code error;
    const fs::path path = fs::absolute(folder, error);
    return withTrailingSlash(error ? folder : path.lexically_normal().string());
}

/// Whether `path` is a path on the device or in the package, as returned by `Files::fullPath` for an existing file.
bool isFullPath(std::string_view path) { return path.starts_with('/') || path.starts_with(kPackagePrefix); }

/// Whether a name refers to a file inside the package. Names in layouts and tables must not point outside it.
bool isInsidePackage(const std::string& name) {
    const fs::path path(name);
    return path.is_relative() && std::find(path.begin(), path.end(), "..") == path.end();
}

std::optional<std::string> readDiskFile(const std::string& path) {
    std::error_code error;
    if (!fs::is_regular_file(path, error)) return std::nullopt;
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    if (!file) return std::nullopt;
    std::string bytes(std::size_t(std::max<std::streamoff>(file.tellg(), 0)), '\0');
    file.seekg(0);
    file.read(bytes.data(), std::streamsize(bytes.size()));
    if (file.bad()) return std::nullopt;
    bytes.resize(std::size_t(file.gcount()));  // the file may have shrunk since its size was read
    return bytes;
}

}  // namespace

struct Files::State {
    mutable std::mutex mutex;
    std::vector<std::string> searchPaths;
    std::string packageRoot = absoluteFolder(".");
    std::string writableFolder = absoluteFolder(".");
    std::vector<std::function<void()>> cacheClearers;  // called by `invalidateContent`

    /// Converts a path returned by `fullPath` to a path on disk. Only paths that begin with `kPackagePrefix` change.
    std::string diskPathOf(const std::string& path) const {
        if (!path.starts_with(kPackagePrefix)) return path;
        const std::string name = path.substr(kPackagePrefix.size());
        const std::lock_guard lock(mutex);
        return isInsidePackage(name) ? packageRoot + name : std::string();
    }
    bool exists(const std::string& path) const {
        std::error_code error;
        return fs::is_regular_file(diskPathOf(path), error);
    }
};

Files::Files() : state_(new State) {}

Files& Files::instance() {
    static auto* const files = new Files;
    return *files;
}

void Files::setSearchPaths(std::vector<std::string> paths) {
    for (std::string& path : paths) path = withTrailingSlash(path);
    const std::lock_guard lock(state_->mutex);
    state_->searchPaths = std::move(paths);
}

std::vector<std::string> Files::searchPaths() const {
    const std::lock_guard lock(state_->mutex);
    return state_->searchPaths;
}

std::string Files::fullPath(const std::string& name) const {
    if (name.empty() || isFullPath(name) || !isInsidePackage(name)) return name;
    std::vector<std::string> folders = searchPaths();
    folders.emplace_back();  // the root of the package
    for (const std::string& folder : folders) {
        const bool isPackaged = !folder.starts_with('/');
        const std::string path = (isPackaged ? std::string(kPackagePrefix) : std::string()) + folder + name;
        if (state_->exists(path)) return path;
    }
    return name;  // not found
}

bool Files::exists(const std::string& name) const {
    const std::string path = fullPath(name);
    return isFullPath(path) && state_->exists(path);
}

std::optional<std::string> Files::read(const std::string& name) const {
    const std::string path = fullPath(name);
    if (!isFullPath(path)) return std::nullopt;  // the file wasn't found
    return readDiskFile(state_->diskPathOf(path));
}

std::vector<std::string> Files::packagedFiles(const std::string& folder) const {
    std::vector<std::string> names;
    const fs::path root = state_->diskPathOf(std::string(kPackagePrefix) + folder);
    std::error_code error;
    for (fs::recursive_directory_iterator entry(root, error), end; !error && entry != end; entry.increment(error))
        if (entry->is_regular_file(error)) names.push_back(entry->path().lexically_relative(root).string());
    if (error) writeSystemLog(LogLevel::kError, "files", "cannot list " + folder + ": " + error.message());
    std::sort(names.begin(), names.end());
    return names;
}

void Files::invalidateContent() {
    const auto cacheClearers = state_->cacheClearers;  // a copy: one of the functions may register another
    for (const auto& clearCache : cacheClearers) clearCache();
}

void Files::onContentInvalidated(std::function<void()> clearCache) {
    state_->cacheClearers.push_back(std::move(clearCache));
}

std::string Files::writableFolder() const {
    const std::lock_guard lock(state_->mutex);
    return state_->writableFolder;
}

void Files::setPackageRoot(const std::string& folder) {
    const std::lock_guard lock(state_->mutex);
    state_->packageRoot = absoluteFolder(folder);
}

void Files::setWritableFolder(const std::string& folder) {
    const std::lock_guard lock(state_->mutex);
    state_->writableFolder = absoluteFolder(folder);
}

namespace {

bool writeAll(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t writtenBytes = write(file, bytes.data(), bytes.size());
        const bool isInterrupted = writtenBytes < 0 && errno == EINTR;
        if (isInterrupted) continue;
        if (writtenBytes <= 0) return false;
        bytes.remove_prefix(std::size_t(writtenBytes));
    }
    return true;
}

/// Writes a temporary file, then renames it to `path`. If `syncs` is true, syncs the file to the disk before renaming
/// it.
bool replaceFile(const std::string& path, std::string_view bytes, bool ownerOnly, bool syncs) {
    const std::string temporaryPath = path + ".new";
    const int file = open(temporaryPath.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, ownerOnly ? 0600 : 0644);
    if (file < 0) return false;
    // If an interrupted write has left a temporary file, `open` keeps its old permissions, so set them explicitly.
    const bool hasPermissions = !ownerOnly || fchmod(file, 0600) == 0;
    const bool isWritten = hasPermissions && writeAll(file, bytes) && (!syncs || fsync(file) == 0);
    const bool isClosed = close(file) == 0;
    const bool isReplaced = isWritten && isClosed && std::rename(temporaryPath.c_str(), path.c_str()) == 0;
    if (!isReplaced) unlink(temporaryPath.c_str());
    return isReplaced;
}

/// Calls `fsync` or `syncfs` on the folder that contains the file.
bool syncFolder(int (*sync)(int), const std::string& filePath) {
    const std::string folderPath = filePath.substr(0, filePath.rfind('/') + 1);
    const int folder = open(folderPath.empty() ? "." : folderPath.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0) return false;
    const bool isSynced = sync(folder) == 0;
    close(folder);
    return isSynced;
}

}  // namespace

bool writeAtomically(const std::string& path, std::string_view bytes, bool ownerOnly) {
    return replaceFile(path, bytes, ownerOnly, /*syncs=*/true);
}

bool writeAtomicallyUnsynced(const std::string& path, std::string_view bytes) {
    return replaceFile(path, bytes, /*ownerOnly=*/false, /*syncs=*/false);
}

void syncFolderOf(const std::string& path) { syncFolder(fsync, path); }

bool syncDiskOf(const std::string& path) { return syncFolder(syncfs, path); }

}  // namespace engine
