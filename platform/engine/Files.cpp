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

/// Prefix of the paths of packaged files. It distinguishes them from paths on the device, which begin with "/".
constexpr std::string_view kPackage = "package:";

std::string withSlash(std::string folder) {
    if (!folder.empty() && folder.back() != '/') folder += '/';
    return folder;
}

/// Returns the absolute path of a folder, ending in "/". Relative paths are reserved for packaged files.
std::string wholePath(const std::string& folder) {
    std::error_code error;
    const fs::path path = fs::absolute(folder, error);
    return withSlash(error ? folder : path.lexically_normal().string());
}

/// Whether a name refers to a file inside the package. Names in layouts and tables must not point outside it.
bool staysInside(const std::string& name) {
    const fs::path path(name);
    return path.is_relative() && std::find(path.begin(), path.end(), "..") == path.end();
}

std::optional<std::string> readWhole(const std::string& path) {
    std::error_code error;
    if (!fs::is_regular_file(path, error)) return std::nullopt;
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    if (!file) return std::nullopt;
    std::string bytes(std::size_t(std::max<std::streamoff>(file.tellg(), 0)), '\0');
    file.seekg(0);
    file.read(bytes.data(), std::streamsize(bytes.size()));
    if (file.bad()) return std::nullopt;
    bytes.resize(std::size_t(file.gcount()));  // the file may have been truncated in the meantime
    return bytes;
}

}  // namespace

struct Files::State {
    mutable std::mutex mutex;
    std::vector<std::string> searchPaths;
    std::string packageRoot = wholePath(".");
    std::string writableFolder = wholePath(".");
    std::vector<std::function<void()>> caches;  // functions that clear one cache each

    /// Returns the path of a file on disk. `path` is either already such a path, or the path of a packaged file, which
    /// begins with `kPackage`.
    std::string onDisk(const std::string& path) const {
        if (!path.starts_with(kPackage)) return path;
        const std::string name = path.substr(kPackage.size());
        const std::lock_guard lock(mutex);
        return staysInside(name) ? packageRoot + name : std::string();
    }
    bool exists(const std::string& path) const {
        std::error_code error;
        return fs::is_regular_file(onDisk(path), error);
    }
};

Files::Files() : state_(new State) {}

Files& Files::instance() {
    static auto* const files = new Files;
    return *files;
}

void Files::setSearchPaths(std::vector<std::string> paths) {
    for (std::string& path : paths) path = withSlash(path);
    const std::lock_guard lock(state_->mutex);
    state_->searchPaths = std::move(paths);
}

std::vector<std::string> Files::searchPaths() const {
    const std::lock_guard lock(state_->mutex);
    return state_->searchPaths;
}

std::string Files::fullPath(const std::string& name) const {
    if (name.empty() || name.front() == '/' || name.starts_with(kPackage)) return name;
    if (staysInside(name)) {
        std::vector<std::string> folders = searchPaths();
        folders.emplace_back();  // the root of the package
        for (const std::string& folder : folders) {
            const std::string path = folder.starts_with('/') ? folder + name : std::string(kPackage) + folder + name;
            if (state_->exists(path)) return path;
        }
    }
    return name;
}

bool Files::exists(const std::string& name) const {
    const std::string path = fullPath(name);
    return (path.starts_with('/') || path.starts_with(kPackage)) && state_->exists(path);
}

std::optional<std::string> Files::read(const std::string& name) const {
    const std::string path = fullPath(name);
    if (!path.starts_with('/') && !path.starts_with(kPackage)) return std::nullopt;
    return readWhole(state_->onDisk(path));
}

std::vector<std::string> Files::packagedFiles(const std::string& folder) const {
    std::vector<std::string> names;
    const fs::path root = state_->onDisk(std::string(kPackage) + folder);
    std::error_code error;
    for (fs::recursive_directory_iterator entry(root, error), end; !error && entry != end; entry.increment(error))
        if (entry->is_regular_file(error)) names.push_back(entry->path().lexically_relative(root).string());
    if (error) writeSystemLog(LogLevel::kError, "files", "cannot list " + folder + ": " + error.message());
    std::sort(names.begin(), names.end());
    return names;
}

void Files::invalidateContent() {
    const auto told = state_->caches;  // a copy: one of the functions may register another
    for (const auto& forget : told) forget();
}

void Files::onContentInvalidated(std::function<void()> forget) { state_->caches.push_back(std::move(forget)); }

std::string Files::writableFolder() const {
    const std::lock_guard lock(state_->mutex);
    return state_->writableFolder;
}

void Files::setPackageRoot(const std::string& folder) {
    const std::lock_guard lock(state_->mutex);
    state_->packageRoot = wholePath(folder);
}

void Files::setWritableFolder(const std::string& folder) {
    const std::lock_guard lock(state_->mutex);
    state_->writableFolder = wholePath(folder);
}

namespace {

bool replace(const std::string& path, std::string_view bytes, bool ownerOnly, bool isSynced) {
    const std::string fresh = path + ".new";
    const int file = open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, ownerOnly ? 0600 : 0644);
    if (file < 0) return false;
    // `open` doesn't change the permissions of a temporary file that is left over from an interrupted write.
    bool written = !ownerOnly || fchmod(file, 0600) == 0;
    while (written && !bytes.empty()) {
        const ssize_t count = write(file, bytes.data(), bytes.size());
        if (count > 0)
            bytes.remove_prefix(std::size_t(count));
        else
            written = count < 0 && errno == EINTR;
    }
    written = written && (!isSynced || fsync(file) == 0);
    written = close(file) == 0 && written;
    if (written && std::rename(fresh.c_str(), path.c_str()) == 0) return true;
    unlink(fresh.c_str());
    return false;
}

bool syncWith(int (*sync)(int), const std::string& path) {
    const std::string folder = path.substr(0, path.rfind('/') + 1);
    const int opened = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (opened < 0) return false;
    const bool isDone = sync(opened) == 0;
    close(opened);
    return isDone;
}

}  // namespace

bool writeAtomically(const std::string& path, std::string_view bytes, bool ownerOnly) {
    return replace(path, bytes, ownerOnly, true);
}

bool writeAtomicallyUnsynced(const std::string& path, std::string_view bytes) {
    return replace(path, bytes, false, false);
}

void syncFolderOf(const std::string& path) { syncWith(fsync, path); }

bool syncDiskOf(const std::string& path) { return syncWith(syncfs, path); }

}  // namespace engine
