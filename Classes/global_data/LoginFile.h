// A message kept on the device in a file of its own for each login.
#pragma once
#include <cstdint>
#include <string>

namespace google::protobuf {
class MessageLite;
}

namespace qorv::global_data {

/// Whose data it is.
struct Login {
    std::uint32_t serverId = 0;
    std::uint32_t playerId = 0;

    /// The player on the game server that he has entered.
    static Login current();
    /// False until he has entered one.
    bool isPlayer() const { return serverId != 0 && playerId != 0; }
    bool operator==(const Login&) const = default;
};

/// The base of the stores that follow the login: each names its file after the game server, some also after the player.
/// What they hold may be worth money. So what the device does not take stays in memory, also while others play, and a
/// file that cannot be read for a moment is read later, and never written over.
class LoginFile {
protected:
    /// What a file that is read late does to what has been done since.
    enum class LateFile {
        kIsAdded,   // lists stand behind the newer entries; single values are the file's
        kReplaces,  // the server will tell again what was newer
    };
    explicit LoginFile(google::protobuf::MessageLite& content, LateFile lateFile = LateFile::kIsAdded)
        : content_(&content), lateFile_(lateFile) {}
    LoginFile(const LoginFile&) = delete;
    LoginFile& operator=(const LoginFile&) = delete;
    ~LoginFile() = default;

    static std::string nameForServer(const char* prefix, const Login& login, const char* suffix);
    static std::string nameForPlayer(const Login& login, const char* suffix);

    /// Asked before each use: does nothing while the file stays the same.
    void openFile(const std::string& fileName);
    bool saveFile();
    /// Tries again what was not saved, of all logins.
    void saveAgain();
    bool isSaved() const { return isSaved_; }
    /// Whether the content is all that the file holds.
    bool isRead() const { return isRead_; }
    /// Before the object goes: what is not saved outlives it.
    void leaveFile();
    bool removeFile();

private:
    struct Unsaved;
    /// The login is another. Whatever else belonged to the last one is forgotten here.
    virtual void loginChanged() {}
    /// The content is another. It is empty when there is no file.
    virtual void contentChanged() {}

    std::string path() const;
    bool readFile();
    void takeUnsaved();

    google::protobuf::MessageLite* content_;
    LateFile lateFile_;
    std::string fileName_;
    bool isRead_ = false;
    bool isSaved_ = true;
};

}  // namespace qorv::global_data
