// The player's account and login data. The account is stored on the device.
#pragma once
#include <functional>
#include <string>

#include "Entity/Common/Token.pb.h"
#include "utility/Singleton.h"

namespace qorv::pb::entity::system::passport {
class UserAccount;
}
namespace third_party_platform {
struct ChannelUserInfo;
}

namespace qorv::global_data {

class AccountManager : public utility::Singleton<AccountManager> {
public:
    AccountManager() { load(); }
    virtual ~AccountManager() = default;

    void load();
    void save();
    void setUserAccount(const pb::entity::system::passport::UserAccount& account);
    /// Deletes the stored account. Keeps the token, the server and the push id.
    void clearLocalAccount();
    /// Returns the user id that was last loaded or saved. Thread-safe.
    static std::string storedUserId();
    bool isBound() const { return bound_; }
    /// Whether another user has logged in to the distribution channel since the account was stored.
    bool isOfAnotherChannelUser() const;
    /// Returns the name to display for the account.
    std::string userName() const;

    // Functions for the player's account at the distribution channel.
    void loginThirdPlatform(std::function<void(bool)> callback);
    void logoutThirdPlatform(std::function<void(bool)> callback);
    void registerThirdPlatform(std::function<void(bool)> callback);
    /// Returns whether the channel supports switching accounts. The result is passed to the title scene, not to
    /// `callback`.
    bool switchThirdPlatformAccount(std::function<void(bool)> callback);
    unsigned channelId() const;
    third_party_platform::ChannelUserInfo channelUserInfo() const;
    int lastErrorCode() const;
    std::string lastErrorMessage() const;

    // The id that the push notification service has assigned to this device. Kept until it has been sent to the server.
    void getui_setClientId(const std::string& id);
    const std::string& getui_getClientId() const { return getuiClientId_; }
    bool getui_hasNewClientId() const;
    void getui_setUploaded();

    // Return 0 if the text is valid, 1 if its length is invalid, and 2 if it contains an invalid character.
    static int checkUserName(const char* text);
    static int checkPassword(const char* text);

    std::uint32_t serverId_ = 0;  // game server that the player has entered
    pb::entity::common::Token token_;
    std::string userId_;
    std::string userName_;
    std::string password_;
    std::string email_;
    std::string phone_;
    std::string channelUserId_;  // channel user to whom the account belongs; empty if unknown
    bool bound_ = false;
    bool reloginRequired_ = false;

private:
    std::string getuiClientId_;
};

/// Removes the white space at the beginning and at the end.
std::string trimWhiteSpace(std::string text);

}  // namespace qorv::global_data
