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

/// Base class for data that is stored in a separate file for each game server or for each player, depending on the
/// subclass. The data can include paid orders, so it must not be lost. Failed reads and writes are therefore retried:
/// unsaved data stays in memory, even after the next login, and an existing file isn't overwritten before it has been
/// read.
class PerLoginFile {
protected:
    /// How to handle a file that could only be read after the data in memory had changed.
    enum class ConflictPolicy {
        // Merges the file into the data in memory: the file's list entries are appended to those in memory, and its
        // other values replace those in memory.
        kMerge,
        // Replaces all data in memory with the file. The server will resend any newer data that is lost this way.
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
    /// Saves unsaved changes. If that fails, keeps a copy of the data in memory for a later retry. Must be called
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
