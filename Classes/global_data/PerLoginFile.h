#pragma once
#include <cstdint>
#include <string>

namespace google::protobuf {
class MessageLite;
}

namespace qorv::global_data {

/// A player on a game server.
struct Login {
    std::uint32_t serverId = 0;
    std::uint32_t playerId = 0;

    /// Returns the current player and game server.
    static Login current();
    /// Whether both IDs are set. They are 0 until the player has entered a game server.
    bool isValid() const { return serverId != 0 && playerId != 0; }
    bool operator==(const Login&) const = default;
};

/// Base class for data that is stored in one file per login. Depending on the subclass, the file belongs to a game
/// server or to a player. The data can include paid orders, so it must not be lost. If a file can't be written, its
/// data stays in memory, even after the next login, and is written later. If a file temporarily can't be read, it is
/// read later, and isn't overwritten until then.
class PerLoginFile {
protected:
    /// How to handle a file that could only be read after the data in memory had changed.
    enum class ConflictPolicy {
        // Merges the file into the data in memory: list entries are appended to the newer ones, and other values
        // replace those in memory.
        kMerge,
        // Replaces all data in memory with the file. The server will send the newer data again.
        kReplace,
    };
    explicit PerLoginFile(google::protobuf::MessageLite& content,
                          ConflictPolicy conflictPolicy = ConflictPolicy::kMerge)
        : content_(&content), conflictPolicy_(conflictPolicy) {}
    PerLoginFile(const PerLoginFile&) = delete;
    PerLoginFile& operator=(const PerLoginFile&) = delete;
    ~PerLoginFile() = default;

    static std::string nameForServer(const char* prefix, const Login& login, const char* suffix);
    static std::string nameForPlayer(const Login& login, const char* suffix);

    /// Loads the file, unless it is already open. Must be called before each use of the data, because the login may
    /// have changed.
    void openFile(const std::string& fileName);
    bool saveFile();
    /// Saves all data that couldn't be written earlier, including data from previous logins.
    void saveAllUnsavedData();
    bool isSaved() const { return isSaved_; }
    /// Whether the file's data has been loaded.
    bool isLoaded() const { return isLoaded_; }
    /// Saves unsaved changes. If that fails, keeps a copy of the data in memory, to save it later. Must be called
    /// before the object is destroyed.
    void closeFile();
    bool removeFile();

private:
    struct UnsavedData;
    /// Called after the file for a different login has been opened. Subclasses reset all data that isn't stored in the
    /// file.
    virtual void onLoginChanged() {}
    /// Called after the content has been loaded. If there is no file, the content is empty.
    virtual void onContentChanged() {}

    std::string path() const;
    bool readFile();
    void restoreUnsavedData();

    google::protobuf::MessageLite* content_;
    ConflictPolicy conflictPolicy_;
    std::string fileName_;
    bool isLoaded_ = false;
    bool isSaved_ = true;
};

}  // namespace qorv::global_data
