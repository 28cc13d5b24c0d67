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
    bool operator==(const Login&) const = default;
};

/// The base of the stores that follow the login: each names its file after the game server, some also after the player.
class LoginFile {
protected:
    explicit LoginFile(google::protobuf::MessageLite& content) : content_(&content) {}
    LoginFile(const LoginFile&) = delete;
    LoginFile& operator=(const LoginFile&) = delete;
    ~LoginFile() = default;

    static std::string nameForServer(const char* prefix, const Login& login, const char* suffix);
    static std::string nameForPlayer(const Login& login, const char* suffix);
    /// Whether the login has changed. The content is empty then, and waits to be read.
    bool follow(std::string fileName);
    /// False, with an empty content, when there is none. A file that cannot be read stays on the device under another
    /// name: what it holds may be worth money.
    bool readFile();
    bool writeFile() const;
    bool removeFile() const;

private:
    std::string path() const;
    google::protobuf::MessageLite* content_;
    std::string fileName_;
};

}  // namespace qorv::global_data
