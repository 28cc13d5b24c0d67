// The device's files: search paths, the package, and the application's own folder.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Finds and reads files. Reading is safe from any thread; no look-up is remembered, since a file that was just written
/// hides the packaged one at once.
class Files {
public:
    static Files& instance();

    /// Tried in order, then the packaged root. A relative one lies inside the package.
    void setSearchPaths(std::vector<std::string> paths);
    std::vector<std::string> searchPaths() const;

    /// Where a name is found: a path of the device, or one inside the package, which is no file of the device and which
    /// only this class can open. The name itself when it is found nowhere.
    std::string fullPath(const std::string& name) const;
    bool exists(const std::string& name) const;
    /// The whole file. Missing and empty are two results.
    std::optional<std::string> read(const std::string& name) const;
    /// All files of the package below a folder of it, by their names there.
    std::vector<std::string> packagedFiles(const std::string& folder) const;

    /// Some files have been replaced, as a content update does it: every cache forgets what it has read of them.
    void contentChanged();
    /// Main thread only. Told for as long as the process lives.
    void whenContentChanges(std::function<void()> forget);

    /// Ends in "/". The application's own, kept until it is removed from the device.
    std::string writableFolder() const;

    // Set by the host before the game starts, and by tests.
    void setPackageRoot(const std::string& folder);
    void setWritableFolder(const std::string& folder);

private:
    Files();
    ~Files() = delete;
    struct State;
    State* state_;
};

/// Puts a file in the place of an older one, whole or not at all: it is written beside it, brought to the disk, and
/// renamed.
bool replaceFile(const std::string& path, std::string_view bytes, bool ownerOnly = false);
/// The same, but the disk has it only after `syncDiskOf`: waiting for each of a thousand files takes seconds.
bool replaceOneOfMany(const std::string& path, std::string_view bytes);
/// Brings the name itself to the disk: without it, an empty battery may bring the older file back.
void syncFolderOf(const std::string& path);
/// Brings all that was written to the disk on which the path lies.
bool syncDiskOf(const std::string& path);

}  // namespace engine
