// File access: search paths, packaged files, and the application's writable folder.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Finds and reads files. Reading is thread-safe. Lookups are not cached, so that a newly written file immediately
/// overrides the packaged file of the same name.
class Files {
public:
    static Files& instance();

    /// Sets the folders that are searched, in this order, before the root of the package. A relative path is a folder
    /// in the package.
    void setSearchPaths(std::vector<std::string> paths);
    std::vector<std::string> searchPaths() const;

    /// Returns the path of a file, or `name` itself if the file doesn't exist. Packaged files have virtual paths, which
    /// only this class can open.
    std::string fullPath(const std::string& name) const;
    bool exists(const std::string& name) const;
    /// Returns the content of a file, or `nullopt` if the file doesn't exist.
    std::optional<std::string> read(const std::string& name) const;
    /// Returns all packaged files in a folder and its subfolders, as paths relative to that folder.
    std::vector<std::string> packagedFiles(const std::string& folder) const;

    /// Clears all caches of file contents. Call this after files have been replaced, for example by a content update.
    void invalidateContent();
    /// Registers a function that clears a cache when `invalidateContent` is called. It can't be unregistered. Main
    /// thread only.
    void onContentInvalidated(std::function<void()> clearCache);

    /// Returns the application's data folder, ending in "/". Its files are kept until the application is uninstalled.
    std::string writableFolder() const;

    // Called by the Java application before the game starts (java/Host.cpp), and by tests.
    void setPackageRoot(const std::string& folder);
    void setWritableFolder(const std::string& folder);

private:
    Files();
    ~Files() = delete;
    struct State;
    State* state_;
};

/// Writes a file atomically: writes a temporary file, syncs it to the disk, and renames it.
bool writeAtomically(const std::string& path, std::string_view bytes, bool ownerOnly = false);
/// Writes a file atomically, but doesn't sync it to the disk: syncing each of a thousand files would take seconds. Call
/// `syncDiskOf` after the last file.
bool writeAtomicallyUnsynced(const std::string& path, std::string_view bytes);
/// Syncs the folder that contains the file. Call this after renaming or replacing the file, so that a power failure
/// can't restore the old one.
void syncFolderOf(const std::string& path);
/// Syncs the whole file system that contains the path.
bool syncDiskOf(const std::string& path);

}  // namespace engine
